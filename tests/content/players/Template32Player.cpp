/*
 * Waits for the hint, then checks the size of the card at the scene's current row index and taps
 * it.
 */
#include "content/Child.h"
#include "templates/Template32/Template32Play.h"

using namespace Velm::Kivoro;

namespace
{

void Collect(Child& child, Template32Play& scene)
{
    child.ExpectCoins();
    child.WaitForHint();
    child.Look("hint");
    child.ExpectLargeEnough(scene.cards[scene.row]);
    child.Tap(scene.cards[scene.row]);
}

const Player<Template32Play> REGISTERED(32, Collect);

} // namespace
