#include "hub/MapTemplate/Snapping.h"

#include <cmath>

namespace Velm::Bumbleglen
{

namespace
{

constexpr int LEFT = -1, RIGHT = 1; // directions of the row

constexpr double CRUISING_SPEED = 20; // a faster release is a swipe
constexpr double NEAR = IconRow::SNAPPING_MIN_DISTANCE;
constexpr double BRAKING_FRAMES = 5; // each frame covers the remaining distance divided by this
constexpr double CREEPING_DISTANCE = 10, CREEPING_SPEED = 2.5;
constexpr double LAST_STEP = 2;

/// Returns the factor by which one frame of gliding reduces this speed.
double Damping(double speed)
{
    return speed < 35 ? 0.98 : speed < 60 ? 0.95 : speed < 100 ? 0.9 : 0.8;
}

} // namespace

Snapping::Snapping(const IconRow& row, const Runtime::Callback<double>& scroll)
    : row(row)
    , scroll(scroll)
{
}

void Snapping::Start(double release_velocity, double dragged)
{
    if (std::abs(release_velocity) > CRUISING_SPEED) {
        velocity = release_velocity;
        distance = 0;
        state = velocity > 0 ? SNAPPING_STATE_SWIPE_RIGHT : SNAPPING_STATE_SWIPE_LEFT;
    } else if (const IconRow::Slot near = row.GetNearBySlot()) {
        Aim(near, IconRow::Offset(near) > 0 ? SNAPPING_STATE_NEAREST_LEFT : SNAPPING_STATE_NEAREST_RIGHT);
    } else if (dragged > 0) {
        ToPreviousSlot();
    } else {
        ToNextSlot();
    }
}

void Snapping::ToNextSlot()
{
    Aim(row.NearestSlotFromRight(), SNAPPING_STATE_NEXT_SLOT);
}

void Snapping::ToPreviousSlot()
{
    Aim(row.NearestSlotFromLeft(), SNAPPING_STATE_PREVIOUS_SLOT);
}

void Snapping::Aim(const IconRow::Slot& slot, State next)
{
    target = slot;
    state = slot ? next : SNAPPING_STATE_NONE;
}

void Snapping::Update()
{
    switch (state) {
    case SNAPPING_STATE_NONE:
        break;
    case SNAPPING_STATE_SWIPE_LEFT:
        return Swipe(LEFT);
    case SNAPPING_STATE_SWIPE_RIGHT:
        return Swipe(RIGHT);
    case SNAPPING_STATE_NEAREST_RIGHT:
    case SNAPPING_STATE_NEXT_SLOT:
        return Approach(LEFT);
    case SNAPPING_STATE_NEAREST_LEFT:
    case SNAPPING_STATE_PREVIOUS_SLOT:
        return Approach(RIGHT);
    }
}

void Snapping::Swipe(int direction)
{
    if (std::abs(velocity) > CRUISING_SPEED) {
        velocity *= Damping(std::abs(velocity));
        scroll(velocity);
        return;
    }
    const auto aim = [&] {
        Aim(direction == LEFT ? row.NearestSlotFromRight() : row.NearestSlotFromLeft(), state);
    };
    if (distance == 0) {
        aim();
        if (!target)
            return;
        distance = IconRow::Offset(target);
        swipe_finishing = false;
    }
    // It takes one more step and checks again, but only once. Moving left, it does so close to the target,
    // and goes on to the next slot if that step passed it. Moving right, it does so only while the target is
    // far.
    if (swipe_finishing || distance <= direction * NEAR)
        return Approach(direction);
    distance = IconRow::Offset(target);
    scroll(velocity);
    aim();
    swipe_finishing = true;
}

void Snapping::Approach(int direction)
{
    distance = IconRow::Offset(target);
    const double ahead = distance * direction;
    if (ahead < LAST_STEP) {
        scroll(distance);
        scroll(IconRow::Offset(target)); // the rounding remainder; usually 0, which makes the character stand
        Stop();
        return;
    }
    if (ahead < CREEPING_DISTANCE)
        velocity = direction * CREEPING_SPEED;
    else if (ahead < NEAR)
        velocity = distance / BRAKING_FRAMES;
    else if (state != SNAPPING_STATE_SWIPE_LEFT)
        velocity = direction * CRUISING_SPEED;
    scroll(velocity);
}

} // namespace Velm::Bumbleglen
