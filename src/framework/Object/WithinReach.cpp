/*
 * Clamps a resting position to the screen's borders and uses a trial touch to decide whether the
 * object must move.
 */
#include "framework/Object/WithinReach.h"

#include "core/Storage/Data.h"
#include "framework/Object/PlayObj.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double FINGER_MARGIN = 20; // from the edge of the screen to a finger that takes something there
constexpr double MARGIN = 40;
} // namespace

void BringWithinReach(PlayObj& object)
{
    const Point place = {object.transf->pos_x, object.transf->pos_y};
    const auto inside = [&](double margin) {
        return Point{std::clamp(place.x, Data::min_x_border + margin, Data::max_x_border - margin),
                     std::clamp(place.y, Data::min_y_border + margin, Data::max_y_border - margin)};
    };
    // An object whose middle is on the screen skips the touch test. With a right border of 1000
    // and a middle at 1100, the touch is tried at 980, and a miss moves the middle to 960.
    if (inside(0) == place || object.TestTouch(Make<InputPoint>(inside(FINGER_MARGIN))) != PlayObj::TOUCH_NO)
        return;
    const Point reachable = inside(MARGIN);
    object.transf->SetPos(reachable.x, reachable.y);
}

} // namespace Velm::Kivoro
