/*
 * Needs no tap for the award: waits for the scene's idle state and leaves if there is a next
 * button.
 */
#include "content/Child.h"
#include "templates/Template58/Template58Play.h"

using namespace Velm::Kivoro;

namespace
{

void TakeAward(Child& child, Template58Play& scene)
{
    child.ExpectCoins();
    child.Until([&] { return scene.local_state == Template58Play::STAT_NONE; });
    child.Look("paid");
    if (scene.next_button)
        child.Leave();
}

const Player<Template58Play> REGISTERED(58, TakeAward);

} // namespace
