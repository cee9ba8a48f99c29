#pragma once

#include "hub/MapTemplate/IconRow.h"

#include "runtime/base/Signal.h"

namespace Velm::Bumbleglen
{

/// Moves the row of icons after the finger has let go: it glides, slows down, and stops with one icon exactly
/// at the snap point. Speeds are in pixels per frame.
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

    /// `scroll` must move the row, and everything that scrolls with it, by the given distance.
    Snapping(const IconRow& row, const Runtime::Callback<double>& scroll);

    /// Starts the glide when the finger is released, given its speed and the distance that it dragged.
    void Start(double release_velocity, double dragged);
    void ToNextSlot();
    void ToPreviousSlot();
    void Stop() { state = SNAPPING_STATE_NONE; }
    void Update(); // advances one frame

    State state = SNAPPING_STATE_NONE;

private:
    void Aim(const IconRow::Slot& slot, State next);
    void Swipe(int direction);
    void Approach(int direction);

    const IconRow& row;
    const Runtime::Callback<double> scroll;
    IconRow::Slot target;
    double velocity = 0;
    double distance = 0;          // the target's offset at the last check; 0 while a swipe has no target
    bool swipe_finishing = false; // the swipe has picked its last target
};

} // namespace Velm::Bumbleglen
