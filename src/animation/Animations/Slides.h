#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Animations that move their object from one place to another.
namespace Velm::Kivoro
{

/// Slides in an arc, or in a straight line if `amount` is 50.
class Animation_slide_curved : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Slides along a wavy line.
class Animation_slide_wavy : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Slides across the scene repeatedly. Every pass starts at the base position and takes the same time: the
/// first runs at double speed, and the later ones use only the second half of their cycle.
class Animation_slide_scene : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetStartValues() override { first_cycle = true; }
    void PlayFrame(double dt) override;
    void SetCycleEndValues() override { first_cycle = false; }

private:
    bool first_cycle = false;
};

/// Slides past the target and settles on it with a damped wobble.
class Animation_slide_float : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetStartValues() override;
    void PlayFrame(double dt) override;

private:
    Runtime::Point overshoot;
};

/// Slides to the target on one start, and back on the next.
class Animation_slideCycle : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetInitValues() override { invert = true; }
    void SetStartValues() override;
    void PlayFrame(double dt) override;

private:
    double last_completed = 1;
};

/// Moves back and forth along `direction`.
class Animation_wave : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
