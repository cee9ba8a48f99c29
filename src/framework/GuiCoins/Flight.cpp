/*
 * Moves an object along a curved path by a phase that its owner advances each frame.
 */
#include "framework/GuiCoins/Flight.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double SPEED = 700; // units per second
}

void Flight::TakeOff(DisplayObject& thing, Point start, Point end)
{
    start_pos = start;
    end_pos = end;
    // A way of 1400 units gives 0.5 phases per second, so two seconds; the lower bound avoids
    // division by zero.
    speed = SPEED / std::max(1.0, (end - start).Length());
    phase = 0;
    completed = false;
    thing.SetPosition(start);
    thing.SetVisible(true);
}

void Flight::Fly(DisplayObject& thing, double dt)
{
    if (completed)
        return;
    phase += dt * speed;
    completed = phase >= 1;
    if (completed)
        return;
    const Point way = end_pos - start_pos;
    // At phase 0.5 the object is halfway in x but a quarter of the way in y.
    thing.SetPosition(start_pos.x + way.x * phase, start_pos.y + way.y * phase * phase);
}

} // namespace Velm::Kivoro
