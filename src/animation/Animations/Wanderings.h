#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Animations that move their object to random places or toward the finger.
namespace Velm::Kivoro
{

/// Hops around randomly near its base position, rotating as it goes.
class Animation_random_fly : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetStartValues() override;
    void SetCycleValues() override { PlanHop(); }
    void PlayFrame(double dt) override;

private:
    void PlanHop();

    Runtime::Point from, to;
    double old_angle = 0, turn = 0;
    bool has_hopped = false;
};

/// Moves an eye so that it looks around at random.
class Animation_random_eyes : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetInitValues() override;
    void SetCycleValues() override;
    void PlayFrame(double dt) override;

private:
    Runtime::Point base, way;
};

/// Moves an eye so that it follows the finger.
class Animation_interact_eyes : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetInitValues() override;
    void PlayFrame(double dt) override;

private:
    Runtime::Point Target(AnimatedObject& eye) const;

    Runtime::Point start;
    double distance = 0, distance_left = 0;
};

} // namespace Velm::Kivoro
