#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// Shows all photos that were taken in the branch, as a strip that scrolls. The scene has no end of its own;
/// the player leaves by a linked object or the exit button.
class Template53Play : public TemplatePlay
{
public:
    using TemplatePlay::TemplatePlay;

    void Init(const Runtime::Ref<TemplateData>& data) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
};

} // namespace Velm::Kivoro
