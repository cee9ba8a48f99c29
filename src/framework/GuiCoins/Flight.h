#pragma once

#include "runtime/display/DisplayObject.h"

namespace Velm::Kivoro
{

/// The path of a reward from where it was earned to its counter: at constant speed in x, accelerating in y.
struct Flight
{
    void TakeOff(Runtime::DisplayObject& thing, Runtime::Point start, Runtime::Point end);
    void Fly(Runtime::DisplayObject& thing, double dt);

    Runtime::Point start_pos; // in the coordinates of the flying object's parent
    Runtime::Point end_pos;
    double phase = 0; // from 0 to 1; setting it to 1 lands the object in the next frame
    double speed = 0; // phase per second
    bool completed = false;
};

} // namespace Velm::Kivoro
