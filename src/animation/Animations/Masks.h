#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Animations that show a part of their object through a mask, which the controller puts on the object.
namespace Velm::Kivoro
{

/// Reveals the object from the bottom up, or hides it, depending on the preset.
class Animation_fill : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetInitValues() override;
    void SetStartValues() override;
    void PlayFrame(double dt) override;

private:
    Runtime::Rect image; // the object's unscaled bounds
};

/// Slides the object out of a stationary mask.
class Animation_slide_masked : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetStartValues() override;
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
