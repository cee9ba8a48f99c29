#pragma once

#include "runtime/display/DisplayObject.h"

namespace Velm::Kivoro
{

/// The way of a reward from where it was earned to where it is counted: evenly sideways, ever faster up.
struct Flight
{
    void TakeOff(Runtime::DisplayObject& thing, Runtime::Point start, Runtime::Point end);
    void Fly(Runtime::DisplayObject& thing, double dt);

    Runtime::Point start_pos; // in the thing's parent
    Runtime::Point end_pos;
    double phase = 0; // set to 1, it lands in the next frame
    double speed = 0; // phase a second
    bool completed = false;
};

} // namespace Velm::Kivoro
