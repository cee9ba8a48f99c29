#pragma once

#include "runtime/base/Geometry.h"

namespace Velm::Kivoro
{

/// The most stamps that a stroke makes in one frame. No finger needs so many; a layer with an absurd scale or
/// a tool with an absurd tip does, and its stroke then jumps.
constexpr int MOST_STAMPS = 2048;

/// Moves `at` towards `target` in `count` steps of that length, and calls `stamp` at each new place.
template <class Stamp>
void StepTowards(Runtime::Point& at, Runtime::Point target, double step, double count, Stamp stamp)
{
    if (count > MOST_STAMPS) {
        stamp(at = target);
        return;
    }
    const Runtime::Point start = at, way = target - at;
    for (int i = 1; i <= count; i++)
        stamp(at = start + way * (i * step / way.Length()));
}

} // namespace Velm::Kivoro
