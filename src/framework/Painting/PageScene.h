#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// A scene in which the child paints a page that is blank at each visit. Its smart objects store the page for
/// later scenes. A finished page replaces the stored one, an unfinished page is stored only if there is none
/// yet, and an untouched page never replaces another.
class PageScene : public TemplatePlay
{
public:
    using TemplatePlay::TemplatePlay;

    void KeepWork() override;
    void GenerateSmartObj() override;

protected:
    /// Returns true if the child has painted on the page in this visit.
    virtual bool IsPainted() const = 0;

private:
    bool has_stored_page = false; // in this visit
};

} // namespace Velm::Kivoro
