#pragma once

#include "core/Input/InputPoint.h"

namespace Velm
{

/// The one finger that a whole scene follows, such as the one that paints. The last one that came down takes
/// over: at once from one that rests, and otherwise by moving, so a palm that comes to lie on the glass ends
/// no stroke. One that was taken over from gets its turn again when it moves while the other rests.
///
///     finger.Offer(touch);         // for every new touch that may play
///     if (finger.touch)            // every frame
///         PaintTo(*finger.touch);
///     if (finger.EndsStroke())
///         StopPainting();
class PlayingFinger
{
public:
    void Offer(const Runtime::Ref<InputPoint>& touch);
    /// Returns true if the finger was lifted or another takes over. `touch` is then the next finger, or null.
    bool EndsStroke();
    void Drop(); // forgets all fingers

    Runtime::Ref<InputPoint> touch;

private:
    bool IsNextDue() const;

    Runtime::Ref<InputPoint> next;
    bool next_came_last = false; // after `touch`
    bool touch_rested = false;   // when `next` came down
};

} // namespace Velm
