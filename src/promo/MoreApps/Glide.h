#pragma once

#include "runtime/display/DisplayObject.h"

namespace Velm::Quibbo::MoreApps
{

/// Moves an object to a point in 30 equal steps, one a frame.
class Glide
{
public:
    static constexpr int FRAMES = 30;

    void Start(const Runtime::DisplayObject& object, Runtime::Point to)
    {
        from = object.Position();
        target = to;
        frames_left = FRAMES;
    }

    /// Returns true when the object has arrived.
    bool Step(Runtime::DisplayObject& object)
    {
        const double rest = double(--frames_left) / FRAMES;
        object.SetPosition(target.x + (from.x - target.x) * rest, target.y + (from.y - target.y) * rest);
        return frames_left == 0;
    }

    void Finish(Runtime::DisplayObject& object) const { object.SetPosition(target); }

private:
    Runtime::Point from, target;
    int frames_left = 0;
};

} // namespace Velm::Quibbo::MoreApps
