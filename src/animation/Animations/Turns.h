#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Kinds that turn their object. With a direction they also carry it around a circle.
namespace Velm::Kivoro
{

class Animation_rotate : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// From one side to the other.
class Animation_swing : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// The same about an anchor, unless there is a direction.
class Animation_swing_around : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// To both sides about an anchor, tilted toward the direction.
class Animation_swing_around_axis : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
