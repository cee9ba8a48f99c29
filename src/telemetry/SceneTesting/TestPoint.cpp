/*
 * Replays one recorded touch by the view's clock and paints it. Update takes the touch from
 * waiting through active to fading, and tells the subclass through Press, Move and Lift.
 * LivePreviewPoint only draws there, while PlayerPreviewPoint also feeds a finger to the input
 * system. DrawTo and the constructor collect pieces, which PaintContent paints in the order of
 * their addition.
 */
#include "telemetry/SceneTesting/TestPoint.h"

#include "core/Input/MultitouchInput.h"
#include "telemetry/SceneTesting/PreviewControl.h"

#include "runtime/picture/MeshBrush.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

namespace
{

constexpr double DOT_OUTLINE = 2;
constexpr double STRAIGHT = 0.98; // the cosine of the largest turn that needs no round corner

/// Returns the progress of `time` from `start` to `end`, 0 to 1. An empty span gives 1.
double Share(double time, double start, double end)
{
    const double share = (time - start) / (end - start);
    // From 2 to 4, time 3 gives 0.5, time 1 gives 0 and time 5 gives 1. With an empty span the
    // division above has no usable result, so the span is tested too.
    return end > start && share <= 1 ? std::max(share, 0.0) : 1;
}

Point Whole(Point point)
{
    return {std::trunc(point.x), std::trunc(point.y)};
}

bool Turns(Point before, Point after)
{
    // Compares the dot product with the lengths, which needs no division; 0.98 is a turn of about
    // 11 degrees.
    return before.x * after.x + before.y * after.y < STRAIGHT * before.Length() * after.Length();
}

} // namespace

TestPoint::TestPoint(TouchRecord given, bool may_draw_dot)
    : record(std::move(given))
    , state(record.points.size() < 2 ? STAT_COMPLETED : STAT_WAITING)
{
    if (may_draw_dot && record.distance < TouchRecord::TAP_DISTANCE) {
        AddPiece({{}, {}, point_size + DOT_OUTLINE, 0x000000, true});
        AddPiece({{}, {}, point_size, COLOR_GREEN, true});
    }
}

void TestPoint::Update(double time, double dt)
{
    switch (state) {
    case STAT_WAITING:
        if (time < record.points[0].time)
            break;
        Press(record.points[0].Position());
        if (record.IsMovement())
            Move(PositionAt(time), time);
        activated = true;
        // Set after the first Move, which PlayerPreviewPoint recognises by the waiting state.
        state = STAT_ACTIVE;
        break;
    case STAT_ACTIVE:
        return Advance(time);
    case STAT_FADE_OUT:
        fade -= dt;
        if (fade > 0)
            return SetAlpha(fade);
        SetVisible(false);
        state = STAT_COMPLETED;
        deactivated = true;
    }
}

void TestPoint::Advance(double time)
{
    // A call passes one sample at most. With samples at 0, 0.25 and 0.5 seconds, a call at 0.6 in
    // the first segment moves to the end of the second, and the next call lifts the finger. A tap
    // has no path to follow and is lifted at its second sample.
    const bool is_segment_over = time >= record.points[segment + 1].time;
    if (is_segment_over && (!record.IsMovement() || segment + 2 == record.points.size())) {
        if (record.IsMovement())
            Move(record.points.back().Position(), time);
        Lift();
        state = STAT_FADE_OUT;
    } else if (record.IsMovement()) {
        segment += is_segment_over;
        Move(PositionAt(time), time);
    }
}

Point TestPoint::PositionAt(double time) const
{
    const TestPointData &from = record.points[segment], &to = record.points[segment + 1];
    return from.Position() + (to.Position() - from.Position()) * Share(time, from.time, to.time);
}

// Drawing

void TestPoint::Begin(Point at)
{
    // A trail's pieces hold its coordinates, but a dot's lie around its own origin, so the dot
    // itself is moved.
    if (record.IsMovement())
        pen = at;
    else
        SetPosition(at);
}

void TestPoint::DrawTo(Point to, double time)
{
    if (to == pen)
        return;
    // Halfway through the record the colour is 0x7F007F.
    const double share = Share(time, record.points.front().time, record.points.back().time);
    const uint32_t rgb = uint32_t(255 * share) << 16 | uint32_t(255 * (1 - share));
    // After SkipTo the pen is away from the last piece's end, and the trail starts anew with a
    // round end.
    const bool is_corner =
        pieces.empty() || pieces.back().to != pen || Turns(pen - pieces.back().from, to - pen);
    AddPiece({pen, to, point_size / 2, rgb, is_corner});
    pen = to;
}

void TestPoint::AddPiece(const Piece& piece)
{
    pieces.push_back(piece);
    for (const Point end : {piece.from, piece.to})
        covered =
            covered.Union({end.x - piece.radius, end.y - piece.radius, 2 * piece.radius, 2 * piece.radius});
    SizeChanged();
}

void TestPoint::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    MeshBrush brush(painter, colour);
    for (const Piece& piece : pieces) {
        const Point from = matrix.Apply(piece.from), to = matrix.Apply(piece.to);
        const double length = (to - from).Length(), radius = piece.radius * matrix.ScaleX();
        // A dot has no direction, so it gets one along x; its two round ends then make the disc.
        const Point along = length > 0 ? (to - from) * (radius / length) : Point{radius, 0};
        const Point across = {-along.y, along.x};
        brush.SetColour(piece.rgb);
        brush.Box(from - across, to - from, across * 2, true, true);
        if (piece.is_corner)
            brush.RoundEnd(from, along * -1, across);
        if (length == 0 || &piece == &pieces.back())
            brush.RoundEnd(to, along, across);
    }
    brush.Flush();
}

LivePreviewPoint::LivePreviewPoint(TouchRecord record)
    : TestPoint(std::move(record), true)
{
}

void LivePreviewPoint::Press(Point at)
{
    Begin(Whole(at));
}

void LivePreviewPoint::Move(Point to, double time)
{
    DrawTo(Whole(to), time);
}

PlayerPreviewPoint::PlayerPreviewPoint(TouchRecord record)
    : TestPoint(std::move(record), !PreviewControl::hidden)
{
}

PlayerPreviewPoint::~PlayerPreviewPoint()
{
    PlayerPreviewPoint::Lift();
}

void PlayerPreviewPoint::Press(Point at)
{
    Begin(at);
    SetVisible(!PreviewControl::hidden);
    // Recording took the scroll off the x, so it is added again here: 250 at a scroll of 100
    // becomes 350. The dot needs no shift, as the preview around it moves with the scroll.
    if (!record.IsMovement())
        at.x += bg_x;
    input_point = Make<InputPoint>(at, InputPoint::FAKE_TOUCH_ID);
    MultitouchInput::AddPoint(input_point);
}

/// The input system works out the touch's movement at the start of the next frame, as for a real finger, so
/// every object of the scene sees each step exactly once.
void PlayerPreviewPoint::Move(Point to, double time)
{
    SetVisible(!PreviewControl::hidden);
    if (PreviewControl::hidden)
        SkipTo(to);
    else
        DrawTo(to, time);
    if (input_point && state != STAT_WAITING) // the scene first gets it exactly where it came down
        input_point->SetPosition(to);
}

void PlayerPreviewPoint::Lift()
{
    // The exchange lets a repeated call, such as the destructor's after Hide, do nothing.
    if (const Ref<InputPoint> touch = std::exchange(input_point, nullptr))
        touch->up_event = true;
}

} // namespace Velm::Kivoro::SceneTesting
