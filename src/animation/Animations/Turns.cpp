/*
 * Each frame, these methods set a rotation from the progress of the cycle, then the offset that
 * goes with it. A pivot about `anchor` is computed from the rotation, so the rotation has to be
 * set first.
 */
#include "animation/Animations/Turns.h"

#include "animation/Animations/Paths.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr double SWING = 1.8; // degrees to each side for each unit of the amount: 100 is half a turn

} // namespace

void Animation_rotate::PlayFrame(double)
{
    const double r = progress.Real();
    progress.rotation = amount / 100 * 360 * r;
    // A zero `direction` makes a circle without radius, so the object turns on the spot.
    progress.position = Paths::Circle(direction, r);
}

void Animation_swing::PlayFrame(double)
{
    const double r = progress.Real();
    // An amount of 50 swings from -90 to 90 degrees.
    progress.rotation = -SWING * amount * std::cos(r * PI);
    progress.position = Paths::Circle(direction, r);
}

void Animation_swing_around::PlayFrame(double)
{
    const double r = progress.Real();
    progress.rotation = -SWING * amount * std::cos(r * PI);
    progress.position =
        direction == Point() ? Paths::Around(anchor, progress.rotation) : Paths::Circle(direction, r);
}

void Animation_swing_around_axis::PlayFrame(double)
{
    // Here `direction` gives only the resting angle, at which each cycle starts and ends.
    const double tilt = ToDegrees(std::atan2(direction.y, direction.x));
    progress.rotation = tilt + SWING * amount * std::sin(progress.Real() * 2 * PI);
    progress.position = Paths::Around(anchor, progress.rotation);
}

} // namespace Velm::Kivoro
