#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// A scene in which the child paints a page that is blank at each visit. Its smart objects store the page for
/// later scenes. A finished page replaces the stored one, an unfinished page never replaces a finished one,
/// and an untouched page never replaces another.
class PageScene : public TemplatePlay
{
public:
    using TemplatePlay::TemplatePlay;

    void Update(double dt) override;
    void KeepWork() override;
    void GenerateSmartObj() override;

protected:
    /// Returns true if paint shows on the page that wasn't there when this visit began.
    virtual bool IsPainted() const = 0;
    /// A scene that also paints under its controls calls this for each new touch. `control` is the button,
    /// the colour, the list or the tool in its place that took the touch, or null.
    void NoteTouch(const Runtime::Ref<InputPoint>& touch,
                   const Runtime::Ref<Runtime::DisplayObject>& control);

private:
    struct Press
    {
        Runtime::Ref<InputPoint> touch;
        Runtime::Ref<Runtime::DisplayObject> control;
        bool HasLeft() const; // true while the finger is beside the control
    };

    bool HasWork() const;
    std::string UnfinishedKey() const; // in `SavedData`, 1 while the stored page is unfinished or blank

    /// The touches on controls since which there is no work. What they paint is work only once one of the
    /// fingers has left its control, even if it returns.
    std::vector<Press> presses;
};

} // namespace Velm::Kivoro
