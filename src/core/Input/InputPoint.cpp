/*
 * Tracks one touch's position, its movement per frame and whether it rests. `SetPosition` may run
 * several times between frames, and `Prepare` turns the result into a single step from `last_x`
 * and `last_y`. It doesn't advance these two, so the caller must do that before the next
 * `Prepare`.
 */
#include "core/Input/InputPoint.h"

#include "runtime/picture/Drawing.h"

#include <algorithm>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr double TREMBLE = 10; // a finger that stays within this distance of its place rests

Ref<Shape> NewMark()
{
    auto mark = Make<Shape>();
    Drawing& drawing = mark->GetDrawing();
    drawing.LineStyle(0.5, 0xE6E6E6);
    drawing.BeginFill(0xFFFFFF, 0.4);
    drawing.Circle(0, 0, InputPoint::radius);
    drawing.EndFill();
    drawing.MoveTo(-InputPoint::crossSize, 0);
    drawing.LineTo(InputPoint::crossSize, 0);
    drawing.MoveTo(0, -InputPoint::crossSize);
    drawing.LineTo(0, InputPoint::crossSize);
    mark->SetTouchable(false);
    return mark;
}

} // namespace

InputPoint::InputPoint(Point position, int id)
    : id(id)
    , x(position.x)
    , y(position.y)
    , last_x(x)
    , last_y(y)
    , shape(debug ? NewMark() : nullptr)
    , place(position)
{
    SetPosition(position);
}

void InputPoint::EndManually()
{
    // Only the first call may conclude this from the state, because after it the point also
    // becomes up without a release.
    if (!manually_ended && (IsUp() || IsDeleted())) // its release has already arrived
        up_event = true;
    state = STATE_FORCE_END;
    manually_ended = true;
}

void InputPoint::SetPosition(double new_x, double new_y)
{
    x = new_x;
    y = new_y;
    if (shape)
        shape->SetPosition(x, y);
}

void InputPoint::Prepare()
{
    dx = x - last_x;
    dy = y - last_y;
    delta_distance = Point{dx, dy}.Length();
    const double from_place = (Position() - place).Length();
    // Adds the change in distance from `place`, which is negative on the way back: going out 6
    // units and returning to 2 adds 6 and then -4, which leaves 2.
    distance += from_place - (Point{last_x, last_y} - place).Length();
    if (from_place < TREMBLE) {
        still_frames = std::min(still_frames + 1, REST_FRAMES);
    } else {
        place = Position();
        still_frames = 0;
    }
}

} // namespace Velm
