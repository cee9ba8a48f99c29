#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

/// An animation's progress, and the pose that it computed last.
struct AnimationData
{
    enum Mode
    {
        MODE_TIMELINE, // advances with time
        MODE_FOLLOW    // moves toward `follow_to`
    };

    /// Returns the progress that poses are computed from: `completed`, or 1 minus that when inverted.
    double Real() const { return anim_inverted ? 1 - completed : completed; }
    void AnimateTo(double point);
    void Update(double dt);

    Mode animation_mode = MODE_TIMELINE;
    double completed = 0; // progress of the current cycle, from 0 to `limit`
    double repeat = 0;    // cycles left after this one
    double timeout = 0;   // seconds left to wait
    bool bounce = false;  // true on the way back
    double limit = 1;     // below 1 if the last cycle is partial
    double speed = 0;
    double follow_to = Runtime::Numbers::NONE;
    double speed_modifier = 1;
    bool anim_inverted = false;
    bool anim_bouncing = false;

    // The pose, as offsets from the object's base transform
    Runtime::Point position;
    Runtime::Point scale;
    double rotation = 0; // degrees
    double alpha = 1;    // a factor
    int frame = 0;
};

} // namespace Velm::Kivoro
