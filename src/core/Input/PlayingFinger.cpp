/*
 * Keeps up to two fingers, the one that plays and one that waits, and lets them trade places.
 * `Offer` only notes a newcomer; the change itself happens in `EndsStroke`, so `touch` stays the
 * same while a frame uses it.
 */
#include "core/Input/PlayingFinger.h"

namespace Velm
{

using namespace Runtime;

void PlayingFinger::Offer(const Ref<InputPoint>& point)
{
    if (!touch) {
        touch = point;
        return;
    }
    next = point;
    next_came_last = true;
    // Noted now, because the playing finger may start to move before `EndsStroke` decides.
    touch_rested = touch->IsResting();
}

bool PlayingFinger::IsNextDue() const
{
    if (!next)
        return false;
    const bool is_free = !touch || touch->HasEnded();
    if (next_came_last && (is_free || touch_rested))
        return true;
    // From here on the waiting finger must move to get its turn. One that has already lost its
    // turn must also find the other at rest or lifted.
    return (is_free || next_came_last || touch->IsResting()) && !next->IsResting();
}

bool PlayingFinger::EndsStroke()
{
    if (next && next->HasEnded())
        next = nullptr;
    const bool has_ended = touch && touch->HasEnded(), had_touch = bool(touch);
    if (!IsNextDue()) {
        if (has_ended)
            touch = nullptr;
        return has_ended;
    }
    std::swap(touch, next);
    // After the swap, `next` is the finger that played before. It waits for another turn unless it
    // was lifted.
    if (has_ended)
        next = nullptr;
    next_came_last = false;
    // False if no finger was playing, because then there is no stroke to end.
    return had_touch;
}

void PlayingFinger::Drop()
{
    touch = next = nullptr;
}

} // namespace Velm
