#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Animations that scale their object.
namespace Velm::Kivoro
{

/// Grows or shrinks the object at an increasing rate.
class Animation_scale : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// A short swell, used for pressed buttons.
class Animation__pulsate : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Bounces with decreasing height.
class Animation_bounce : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Squashes the object into a crouch, then leaps.
class Animation_jump : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Rises, grows and fades like a puff of smoke.
class Animation_smoke : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
