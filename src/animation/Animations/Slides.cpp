/*
 * Each frame, these methods turn the progress of the cycle into an offset along `direction`, some
 * with a sideways part from `Paths::Along`. Those that must remember a pass or a turning point set
 * that up when they start, before the first frame reads it.
 */
#include "animation/Animations/Slides.h"

#include "animation/Animations/Paths.h"

using namespace Runtime;

namespace Velm::Kivoro
{

void Animation_slide_curved::PlayFrame(double)
{
    const double r = progress.Real();
    // An amount of 30 bends the path by 100 units at the middle, and 70 bends it as far to the
    // other side.
    progress.position = Paths::Along(direction, r, std::sin(r * PI) * (50 - amount) * 5);
}

void Animation_slide_wavy::PlayFrame(double)
{
    const double r = progress.Real();
    progress.position = Paths::Along(direction, r, std::sin(r * PI * amount / 5) * speed_modifier);
}

void Animation_slide_scene::PlayFrame(double)
{
    progress.speed = first_cycle ? speed * 2 : speed;
    if (!first_cycle)
        progress.completed = std::max(progress.completed, 0.5);
    const double r = progress.Real();
    const double travel = first_cycle ? r : (r - 0.5) * 2;
    progress.position = Paths::Along(direction, travel, std::sin(travel * PI * amount / 10) * speed_modifier);
}

void Animation_slide_float::SetStartValues()
{
    // A faster slide overshoots less: a speed of 0.5 adds half of `direction`, and 1 adds a
    // quarter. The speed must not be 0.
    overshoot = direction * (1 / (4 * speed));
}

void Animation_slide_float::PlayFrame(double)
{
    // The wobble starts at 1, so the second half begins with the full overshoot that the first
    // half ends with.
    const double r = progress.Real();
    if (r == 0)
        progress.position = {};
    else if (progress.completed <= 0.5)
        progress.position = direction * ((invert ? r - 0.5 : r) * 2) + overshoot;
    else
        progress.position =
            direction * (invert ? 0 : 1) + overshoot * Paths::Wobble((progress.completed - 0.5) * 2, amount);
}

/// Begins at the mirrored point of the timeline, so that an interrupted slide turns round where it is.
void Animation_slideCycle::SetStartValues()
{
    // The first start gives 0 and clears `invert`, so it goes outward. After a stop at 0.3, the
    // next one begins at 0.7.
    progress.completed = 1 - last_completed;
    invert = !invert;
}

void Animation_slideCycle::PlayFrame(double)
{
    const double r = progress.Real();
    progress.position = direction * (invert ? 1 - (r - 1) * (r - 1) : r * r);
    if (IsPlaying() && !std::isnan(progress.completed)) // a preheated one has not moved yet
        last_completed = progress.completed;
}

void Animation_wave::PlayFrame(double)
{
    // An amount of 10 gives one full wave, which ends at the base position.
    progress.position = direction * std::sin((1 + std::abs(amount / 10)) * progress.Real() * PI);
}

} // namespace Velm::Kivoro
