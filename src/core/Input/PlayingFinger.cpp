#include "core/Input/PlayingFinger.h"

namespace Velm
{

using namespace Runtime;

namespace
{
constexpr int STANDS_STILL = 3; // frames; a screen may report a moving finger less often than every frame
}

void PlayingFinger::Offer(const Ref<InputPoint>& point)
{
    if (!touch) {
        touch = point;
        return;
    }
    next = point;
    next_came_last = true;
    touch_rested = touch->IsResting();
}

bool PlayingFinger::IsNextDue() const
{
    if (!next)
        return false;
    const bool is_free = !touch || touch->HasEnded();
    if (next_came_last && (is_free || touch_rested))
        return true;
    const bool may_move_in =
        is_free || touch->IsResting() || (next_came_last && still_frames >= STANDS_STILL);
    return may_move_in && !next->IsResting();
}

bool PlayingFinger::EndsStroke()
{
    if (next && next->HasEnded())
        next = nullptr;
    still_frames = touch && touch->delta_distance == 0 ? still_frames + 1 : 0;
    const bool has_ended = touch && touch->HasEnded(), had_touch = bool(touch);
    if (!IsNextDue()) {
        if (has_ended)
            touch = nullptr;
        return has_ended;
    }
    std::swap(touch, next);
    if (has_ended)
        next = nullptr;
    next_came_last = false;
    return had_touch;
}

void PlayingFinger::Drop()
{
    touch = next = nullptr;
}

} // namespace Velm
