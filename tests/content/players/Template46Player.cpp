#include "content/Child.h"
#include "templates/Template46/Template46Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// The target has to be seen before the swaps, or the child could only guess.
void Win(Child& child, Template46Play& scene)
{
    child.ExpectCoins();
    const Ref<Template46PlayCup> cup = scene.cups.at(scene.correct_cup_numb);
    child.ExpectLargeEnough(cup);
    child.Until([&] { return scene.target->IsVisible() && !cup->HitsBox(scene.target->Position()); });
    child.Look("shown");
    child.Until([&] { return scene.shuffle_state == Template46Play::STAT_SHUFLING; });
    child.Wait(40);
    child.Look("swap");
    child.Until([&] { return scene.shuffle_state == Template46Play::STAT_TARGET_HIDDEN; });
    child.Tap(cup);
    child.Wait(40);
    child.Look("found");
}

const Player<Template46Play> REGISTERED(46, Win);

} // namespace
