/*
 * Follows a stroke over the object as a small state machine that each sample moves on by at most
 * one step, recording the entry and then the exit.
 */
#include "framework/Strokes/CuttableObj.h"

namespace Velm::Kivoro
{

using namespace Runtime;

bool CuttableObj::HitPoint(Point point)
{
    const bool is_hit = GetPixel(point);
    switch (touch_state) {
    case STAT_WAITING:
        touch_state = is_hit ? STAT_INSIDE_TOUCH : STAT_OUTSIDE_TOUCH;
        StopSound();
        break;
    case STAT_INSIDE_TOUCH:
        // The sample that leaves only returns to waiting; another one off the object is needed
        // before an entry can count.
        if (!is_hit)
            touch_state = STAT_WAITING;
        break;
    case STAT_OUTSIDE_TOUCH:
        if (!is_hit)
            break;
        first_point = point;
        touch_state = STAT_FIRST_POINT;
        return true;
    case STAT_FIRST_POINT:
        // With a shortest cut of 10, a sample off the object exactly 10 from the entry is passed
        // over.
        if (is_hit || (shortest_cut && (point - first_point.value_or(point)).Length() <= *shortest_cut))
            break;
        second_point = point;
        touch_state = STAT_SECOND_POINT;
        return true;
    }
    return false;
}

void CuttableObj::ClearPoints()
{
    first_point = second_point = std::nullopt;
    touch_state = STAT_WAITING;
}

} // namespace Velm::Kivoro
