/*
 * Moves an animation's progress by a time step, either along its timeline with an optional way
 * back or toward a target, and keeps it between 0 and `limit`.
 */
#include "animation/Animations/AnimationData.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

void AnimationData::AnimateTo(double point)
{
    follow_to = point;
    animation_mode = MODE_FOLLOW;
}

void AnimationData::Update(double dt)
{
    // At speed 2 and a `speed_modifier` of 6, 0.3 seconds add 0.1.
    const double step = speed / speed_modifier * dt;
    if (animation_mode == MODE_FOLLOW) {
        if (std::isnan(follow_to) || follow_to == completed)
            return;
        completed = completed < follow_to ? std::min(completed + step, follow_to)
                                          : std::max(completed - step, follow_to);
    } else {
        completed += bounce ? -step : step;
    }

    if (completed >= limit) {
        completed = limit;
        bounce = bounce || anim_bouncing;
    } else if (completed <= 0) {
        completed = 0;
    }
}

} // namespace Velm::Kivoro
