#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Kinds that make their object larger and smaller.
namespace Velm::Kivoro
{

/// Grows, or shrinks, ever faster.
class Animation_scale : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// A short swell, as buttons give when they are pressed.
class Animation__pulsate : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Settles in ever smaller bounces.
class Animation_bounce : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Crouches, pushes off and leaps.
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
