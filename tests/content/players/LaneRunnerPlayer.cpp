#include "content/Child.h"
#include "framework/Runner/LaneRunner.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// Returns the oldest object that has not yet passed the player, or null.
Ref<LaneRoadObj> NextObject(const LaneRunner& scene)
{
    for (const Ref<LaneRoadObj>& object : scene.road_objects) {
        const double ahead = scene.rules.road.Of(scene.player->Position() - object->Position());
        if (object->localState == LaneRoadObj::STAT_ACTIVE && ahead * scene.rules.flow * scene.dir > -200)
            return object;
    }
    return nullptr;
}

/// Heads for the good objects and keeps out of the lanes of the bad ones.
void Win(Child& child, LaneRunner& scene)
{
    child.ExpectCoins();
    child.ExpectLargeEnough(scene.player);
    child.WaitForHint();
    child.Wait(30);
    child.Look("hint");
    const Axis road = scene.rules.road;
    const Point start = scene.player->Position();
    const bool is_free = scene.player->driver.con_controls;
    if (is_free)
        child.Hold(start);
    for (child.Wait(2); child.IsPlaying(); child.Wait(5)) {
        const Ref<LaneRoadObj> object = NextObject(scene);
        if (!object)
            continue;
        const int lane = object->correct ? object->line_num : object->line_num == 1 ? 0 : 1;
        if (is_free)
            child.Hold(road.At(road.Of(start), scene.GetLinePos(lane)));
        else if (lane != scene.player->line_num)
            child.Drag({start, road.At(road.Of(start), scene.GetLinePos(lane))}, 4);
    }
}

const Player<LaneRunner> ROWS(24, Win), COLUMNS(29, Win);

} // namespace
