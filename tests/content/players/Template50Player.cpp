/*
 * Steers the player into the lane of the first active correct object, looking again after every
 * wait of 5 until play ends.
 */
#include "content/Child.h"
#include "templates/Template50/Template50Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// Taps the lane of each good object.
void Win(Child& child, Template50Play& scene)
{
    child.ExpectCoins();
    child.WaitForHint();
    child.Wait(30);
    child.Look("hint");
    for (; child.IsPlaying(); child.Wait(5)) {
        const auto next = std::ranges::find_if(scene.road_objects, [&](const auto& object) {
            return object->correct && object->local_state == Template50RoadObj::STAT_ACTIVE;
        });
        const Axis across = scene.player->across;
        // No tap is needed if the player is in that lane already. Otherwise the object's
        // coordinate across the lanes is combined with a fixed 500 along them.
        if (next != scene.road_objects.end() && (*next)->line_num != scene.player->line_num)
            child.Tap(across.At(across.Of((*next)->Position()), 500));
    }
}

const Player<Template50Play> REGISTERED(50, Win);

} // namespace
