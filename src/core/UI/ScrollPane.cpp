/*
 * Moves content inside a pane by finger, wheel and glide. Init sets the geometry and Show enables
 * scrolling; CheckTouch then starts a drag, and Update applies the wheel before it runs the drag
 * or the glide that `state` selects. These change the shared target `pos`, and CheckPosition
 * limits it and moves the content. Drags and the wheel also feed `inertion`, the speed at which
 * the content glides on.
 */
#include "core/UI/ScrollPane.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Input/Input.h"

#include "runtime/display/Container.h"

#include <cmath>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr double WHEEL_STEP = 72;    // pixels per notch
constexpr double KEPT_SPEED = 0.8;   // the weight of the previous speed when smoothing
constexpr double GLIDE_DECAY = 0.92; // per frame, regardless of its duration
constexpr double SLOWEST = 1;        // pixels per second

// Pointers to members let one loop body serve both directions, pairing a coordinate with the flag
// that says whether it scrolls.
struct Axis
{
    double Point::*of;
    bool ScrollPane::*scrolls;
};
constexpr Axis AXES[] = {{&Point::x, &ScrollPane::scroll_x}, {&Point::y, &ScrollPane::scroll_y}};

// Smooths out uneven frames: a speed of 100 and a measured 200 give 0.8 * 100 + 0.2 * 200 = 120.
void Measure(double& speed, double measured)
{
    speed = KEPT_SPEED * speed + (1 - KEPT_SPEED) * measured;
}

} // namespace

void ScrollPane::Init(const Ref<DisplayObject>& content, double width, double height, double border_x,
                      double border_y)
{
    cont = content;
    pane_pos = content->Position();
    pane_size = {width, height};
    pane_border = {border_x, border_y};
}

void ScrollPane::Show()
{
    state = STAT_ENABLED;
    pos = pane_pos + pane_border;
    inertion = {};
    Resized();
}

void ScrollPane::Hide()
{
    state = STAT_DISABLED;
}

void ScrollPane::Resized()
{
    if (cont_size_auto && cont)
        cont_size = {cont->Width(), cont->Height()};
    for (const auto& [of, scrolls] : AXES) {
        // With a pane of 768 and borders of 10, content scrolls once it is longer than 748.
        // Shorter content is put back at the start below.
        this->*scrolls = cont_size.*of > pane_size.*of - 2 * pane_border.*of;
        if (!(this->*scrolls))
            pos.*of = pane_pos.*of + pane_border.*of;
    }
    CheckPosition();
}

// Scrolling to a position

void ScrollPane::GoTo(Point target)
{
    for (const auto& [of, scrolls] : AXES)
        if (this->*scrolls)
            pos.*of = target.*of;
}

void ScrollPane::SetPosition(double x, double y)
{
    GoTo({x, y});
    CheckPosition();
}

void ScrollPane::ScrollToStart()
{
    ScrollToPos(pane_pos);
}

void ScrollPane::ScrollToPos(Point point)
{
    GoTo(point + pane_border);
    cont->SetPosition(pos);
}

void ScrollPane::ScrollToEnd()
{
    GoTo(pane_pos + pane_size - cont_size - pane_border);
    cont->SetPosition(pos);
}

void ScrollPane::StopScroll()
{
    // A hidden pane stays disabled.
    if (state == STAT_SCROLLING || state == STAT_INERTION)
        state = STAT_ENABLED;
    inertion = {};
    touch = nullptr;
}

void ScrollPane::StartButtonScroll(Point speed)
{
    inertion_enabled = true;
    inertion = speed;
    state = STAT_INERTION;
}

void ScrollPane::AddInertion(double x, double y)
{
    // During a drag the state is left alone, and the added speed goes into the smoothed one.
    if (state == STAT_ENABLED)
        state = STAT_INERTION;
    inertion = inertion + Point{x, y};
}

double ScrollPane::ScrollPercentY() const
{
    return std::abs(cont->Y()) / (cont_size.y - pane_size.y);
}

void ScrollPane::CheckPosition()
{
    if (!cont) {
        ErrorLog::Trace("ScrollPane.CheckPosition cont is null");
        return;
    }
    const Rect bounds = cont->Bounds();
    // Content may draw to the left of or above its origin. If its bounds begin at -20, both limits
    // shift by 20 so that its visible edge meets the border.
    const Point offset = {std::min(bounds.x, 0.0), std::min(bounds.y, 0.0)};
    const Point first = pane_pos + pane_border - offset;
    // A pane of 768 at 0, content of 2000 and a border of 10 give -1242, which puts the content's
    // end at 758, 10 short of the pane's end.
    const Point last = pane_pos + pane_size - cont_size - pane_border - offset;
    for (const auto& [of, scrolls] : AXES) {
        if (!(this->*scrolls))
            continue;
        // The limits can't cross: an axis scrolls only if the content is longer than the pane
        // without its borders, which puts `last` before `first`.
        if (pos.*of > first.*of)
            pos.*of = first.*of;
        else if (pos.*of < last.*of)
            pos.*of = last.*of;
    }
    cont->SetPosition(pos);
}

// Fingers and the wheel

bool ScrollPane::TestPoint(Point stage_point) const
{
    const Ref<Container> parent = cont->Parent();
    // The pane is stored in the coordinates of the content's parent, so the point must be
    // converted to them.
    const Point point = parent ? parent->FromStage(stage_point) : stage_point;
    const Point from = pane_pos - scroll_area_extension;
    const Point to = pane_pos + pane_size + scroll_area_extension;
    return point.x > from.x && point.x < to.x && point.y > from.y && point.y < to.y;
}

bool ScrollPane::CheckTouch(const Ref<InputPoint>& point)
{
    if (state == STAT_DISABLED || !(scroll_x || scroll_y) || !TestPoint(*point))
        return false;
    state = STAT_SCROLLING;
    touch = point;
    // Keeps the content from jumping to the finger: with `pos` at 10 and the finger at 200 this is
    // -190, so a finger at 150 gives -40.
    scroll_diff = pos - point->Position();
    inertion = {};
    Resized();
    return true;
}

void ScrollPane::Update(double dt)
{
    UpdateWheel(dt);
    if (state == STAT_SCROLLING)
        UpdateScrolling(dt);
    else if (state == STAT_INERTION)
        UpdateInertion(dt);
}

void ScrollPane::UpdateWheel(double dt)
{
    mouse_scrolling = state != STAT_DISABLED && Input::mouse_wheel != 0 && (scroll_x || scroll_y) &&
                      TestPoint(Input::mouse_pos);
    if (!mouse_scrolling)
        return;
    // The wheel prefers the vertical direction and moves sideways only when y doesn't scroll.
    const auto of = scroll_y ? &Point::y : &Point::x;
    pos.*of += Input::mouse_wheel * WHEEL_STEP;
    if (inertion_enabled)
        Measure(inertion.*of, Input::mouse_wheel * 2 / dt);
    // This also takes over from a drag, and the glide already runs in the same update.
    state = STAT_INERTION;
    CheckPosition();
}

void ScrollPane::UpdateScrolling(double dt)
{
    const Point moved = {touch->dx, touch->dy};
    const Point target = touch->Position() + scroll_diff;
    for (const auto& [of, scrolls] : AXES) {
        if (!(this->*scrolls))
            continue;
        pos.*of = target.*of;
        if (inertion_enabled)
            Measure(inertion.*of, moved.*of / dt);
    }
    // Handled after the move, so the finger's last position still counts.
    if (touch->deleted) {
        state = inertion_enabled ? STAT_INERTION : STAT_ENABLED;
        touch = nullptr;
    }
    CheckPosition();
}

void ScrollPane::UpdateInertion(double dt)
{
    inertion = inertion * GLIDE_DECAY;
    for (const auto& [of, scrolls] : AXES)
        if (this->*scrolls)
            pos.*of += inertion.*of * dt;
    // Both directions must be slow. From 100 pixels per second the glide ends after 56 frames.
    if (std::abs(inertion.x) < SLOWEST && std::abs(inertion.y) < SLOWEST)
        state = STAT_ENABLED;
    CheckPosition();
}

} // namespace Velm
