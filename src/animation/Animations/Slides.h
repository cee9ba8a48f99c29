#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Kinds that move their object from one place to another.
namespace Velm::Kivoro
{

/// In an arc, or straight at an amount of 50.
class Animation_slide_curved : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// In small waves.
class Animation_slide_wavy : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

/// Across the scene, over and over. The first pass begins where the object stands, each later one too, but in
/// the second half of its cycle: all take as long.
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

/// A little too far, and back in a dying wobble.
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

/// There with one start, back with the next.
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

/// To and fro.
class Animation_wave : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
