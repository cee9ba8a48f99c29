#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

/// How far an animation has come, and the pose that its kind has drawn last.
struct AnimationData
{
    enum Mode
    {
        MODE_TIMELINE, // runs by time
        MODE_FOLLOW    // moves toward `follow_to`
    };

    /// The progress that kinds draw with: `completed`, read backwards when inverted.
    double Real() const { return anim_inverted ? 1 - completed : completed; }
    void AnimateTo(double point);
    void Update(double dt);

    Mode animation_mode = MODE_TIMELINE;
    double completed = 0; // of the current cycle, up to `limit`
    double repeat = 0;    // cycles to come after this one
    double timeout = 0;   // seconds of wait left
    bool bounce = false;  // on the way back
    double limit = 1;     // below 1 when the last cycle is played in part
    double speed = 0;
    double follow_to = Runtime::Numbers::NONE;
    double speed_modifier = 1;
    bool anim_inverted = false;
    bool anim_bouncing = false;

    // The pose, as offsets from where the object belongs
    Runtime::Point position;
    Runtime::Point scale;
    double rotation = 0; // degrees
    double alpha = 1;    // a factor
    int frame = 0;
};

} // namespace Velm::Kivoro
