#pragma once

#include "hub/MapTemplate/IconRow.h"

#include "runtime/base/Signal.h"

namespace Velm::Bumbleglen
{

/// How the row of icons goes on when the finger has let go: it glides, slows down, and comes to rest with one
/// icon exactly at the snap point. Speeds are pixels a frame.
class Snapping
{
public:
    enum State
    {
        SNAPPING_STATE_NONE,
        SNAPPING_STATE_SWIPE_LEFT,
        SNAPPING_STATE_SWIPE_RIGHT,
        SNAPPING_STATE_NEAREST_RIGHT, // the target is just right of the snap point
        SNAPPING_STATE_NEAREST_LEFT,
        SNAPPING_STATE_NEXT_SLOT,
        SNAPPING_STATE_PREVIOUS_SLOT
    };

    /// `scroll` moves the row, and all that goes with it, by a step.
    Snapping(const IconRow& row, const Runtime::Callback<double>& scroll);

    /// A finger lets go at a speed, having dragged the row so far.
    void Start(double release_velocity, double dragged);
    void ToNextSlot();
    void ToPreviousSlot();
    void Stop() { state = SNAPPING_STATE_NONE; }
    void Update(); // one frame

    State state = SNAPPING_STATE_NONE;

private:
    void Aim(const IconRow::Slot& slot, State next);
    void Swipe(int direction);
    void Approach(int direction);

    const IconRow& row;
    const Runtime::Callback<double> scroll;
    IconRow::Slot target;
    double velocity = 0;
    double distance = 0;          // the target's offset when it was last looked at; 0 while a swipe has none
    bool swipe_finishing = false; // the swipe has picked its last target
};

} // namespace Velm::Bumbleglen
