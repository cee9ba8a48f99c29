#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Animations that rotate their object. With a `direction`, most also move it around a circle.
namespace Velm::Kivoro
{

class Animation_rotate : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Swings from one side to the other.
class Animation_swing : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Like `Animation_swing`, but pivots about `anchor` if there is no `direction`.
class Animation_swing_around : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Swings to both sides about `anchor`, around the angle of `direction`.
class Animation_swing_around_axis : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
