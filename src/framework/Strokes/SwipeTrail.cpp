/*
 * Keeps the finger's latest positions in a ring and redraws the whole line from them every frame.
 * DrawTrail writes one entry, a position or a gap, and Redraw walks the ring from oldest to
 * newest.
 */
#include "framework/Strokes/SwipeTrail.h"

#include "runtime/picture/Drawing.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double FULL_WIDTH = 15;
constexpr uint32_t WHITE = 0xFFFFFF;
} // namespace

SwipeTrail::SwipeTrail(double first_width, double width_after_gap)
    : first_width(first_width)
    , width_after_gap(width_after_gap)
{
    SetTouchable(false);
}

void SwipeTrail::CheckTouch(const Ref<InputPoint>& touch)
{
    finger.Offer(touch);
}

void SwipeTrail::DrawTrail(std::optional<Point> point)
{
    if (finger.touch && finger.touch->IsGone()) // it was lifted while a pop-up covered the scene
        finger.EndsStroke();
    // The ring grows by one entry a frame until it is full; from then on the oldest entry is
    // overwritten.
    if (trail_points.size() < TRAIL_LENGTH)
        trail_points.emplace_back();
    trail_points[frame_num].reset();
    if (finger.touch)
        trail_points[frame_num] = point.value_or(FromStage(finger.touch->Position()));
    frame_num = (frame_num + 1) % TRAIL_LENGTH;

    // This follows the recording so that the position at which the finger was lifted still joins
    // the line.
    finger.EndsStroke();
    draw_effect = bool(finger.touch);
    Redraw();
}

void SwipeTrail::RemoveTrail()
{
    trail_points.clear();
    frame_num = 0;
    finger.Drop();
    draw_effect = false;
    Redraw();
}

Point SwipeTrail::DirectionBoost() const
{
    const Ref<InputPoint>& touch = finger.touch;
    return touch ? touch->Position() - Point{touch->last_x, touch->last_y} : Point{};
}

void SwipeTrail::Redraw()
{
    Drawing& drawing = GetDrawing();
    if (!drawing.IsEmpty()) // clearing makes the screen draw again
        drawing.Clear();
    const size_t count = trail_points.size();
    double width = first_width;
    // The next entry to write is also the oldest. After 3 frames frame_num is 3 and count is 3, so
    // the walk starts at 3 % 3 = 0.
    for (size_t i = 0; i + 1 < count; i++) {
        const std::optional<Point>& from = trail_points[(frame_num + i) % count];
        const std::optional<Point>& to = trail_points[(frame_num + i + 1) % count];
        // A gap at either end leaves the segment out, so separate strokes are not joined.
        if (!from || !to) {
            width = width_after_gap;
            continue;
        }
        drawing.LineStyle(width, WHITE);
        drawing.MoveTo(from->x, from->y);
        drawing.LineTo(to->x, to->y);
        if (width < FULL_WIDTH)
            width++;
    }
}

} // namespace Velm::Kivoro
