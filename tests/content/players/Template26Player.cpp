#include "content/Child.h"
#include "templates/Template26/Template26Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr Point BUTTON = {700, 500};

/// Jumps for what is above the player and over what is bad, or flies at the height of the next good object.
void Win(Child& child, Template26Play& scene)
{
    child.ExpectCoins();
    const Template26Player& body = *scene.player_parts.back();
    for (; child.IsPlaying(); child.Wait()) {
        const auto next = std::ranges::find_if(scene.road_objects, [&](const auto& object) {
            return object->state == Template26RoadObj::STAT_ACTIVE && object->X() > body.X() - 150;
        });
        const Ref<Template26RoadObj> object = next == scene.road_objects.end() ? nullptr : *next;
        if (scene.player->continuous_control) {
            const double height = object && object->correct ? object->Y() : 390;
            body.Y() > height ? child.Hold(BUTTON) : child.LetGo();
        } else if (object && scene.player->jump_count == 0 && std::abs(object->X() - body.X() - 250) < 40 &&
                   (!object->correct || object->Y() < body.Y() - 150)) {
            child.Tap(BUTTON);
        }
    }
}

const Player<Template26Play> REGISTERED(26, Win);

} // namespace
