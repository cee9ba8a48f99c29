#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Kinds that show a part of their object through a mask, which the controller puts on it.
namespace Velm::Kivoro
{

/// Fills it up from below or empties it, as the preset says.
class Animation_fill : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetInitValues() override;
    void SetStartValues() override;
    void PlayFrame(double dt) override;

private:
    Runtime::Rect image; // of the object, unscaled
};

/// Slides it out of a window that stays where it stands.
class Animation_slide_masked : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetStartValues() override;
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
