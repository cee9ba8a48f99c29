/*
 * Replaces the base pane's glide with a controlled run to a step boundary. Once
 * `ScrollPane::Update` leaves the pane in inertia, `CalcStepPosition` picks the target, and
 * `UpdateSnapping` steers towards it on the following frames.
 */
#include "promo/IAPShop/ScrollPaneStepped.h"

#include "promo/Common.h"

#include <cmath>

namespace Velm::Kivoro
{

namespace
{

constexpr double SNAP_TIME = 0.3;   // the wanted speed would cover the distance in this many seconds
constexpr double LEAST_SPEED = 4;   // units a second
constexpr double SPEED_CHANGE = 30; // at most, in one frame
constexpr double CLOSE_ENOUGH = 1;

} // namespace

void ScrollPaneStepped::Update(double dt)
{
    ScrollPane::Update(dt);
    if (state == STAT_INERTION)
        CalcStepPosition();
    else if (state == STAT_STEP)
        UpdateSnapping(dt);
}

void ScrollPaneStepped::UpdateScrolling(double dt)
{
    if (touch->distance >= Promo::TAP_DISTANCE)
        ScrollPane::UpdateScrolling(dt);
    else if (touch->deleted)
        StopScroll();
}

void ScrollPaneStepped::CalcStepPosition()
{
    if (!scroll_x)
        return;
    state = STAT_STEP;
    const double start = pane_pos.x + pane_border.x;
    // Truncation drops the part step, and leftward motion adds one. With a step of 100 and the
    // pane 250 left of `start`, it settles at 300 if still moving left, otherwise at 200.
    const double steps = std::trunc((start - pos.x) / step) + (inertion.x < 0 ? 1 : 0);
    snap_pos = start - steps * step;
}

void ScrollPaneStepped::UpdateSnapping(double dt)
{
    const double distance = snap_pos - pos.x;
    if (std::fabs(distance) <= CLOSE_ENOUGH) {
        pos.x = snap_pos;
        state = STAT_ENABLED;
    } else {
        // A distance of 30 asks for 30 / 0.3 + 4 = 104 units a second. The added term keeps the
        // speed from fading out near the target.
        const double wanted = distance / SNAP_TIME + std::copysign(LEAST_SPEED, distance);
        inertion.x += std::clamp(wanted - inertion.x, -SPEED_CHANGE, SPEED_CHANGE);
        pos.x += inertion.x * dt;
        // Opposite signs mean that this frame overshot, so the pane lands on the target instead of
        // swinging about it.
        if ((snap_pos - pos.x) * distance < 0)
            pos.x = snap_pos;
    }
    CheckPosition();
}

} // namespace Velm::Kivoro
