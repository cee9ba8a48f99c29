/*
 * Finds the cards in list order by tapping each where its own origin lies on the stage.
 */
#include "content/Child.h"
#include "templates/Template57/Template57Play.h"

using namespace Velm::Kivoro;

namespace
{

void FindAll(Child& child, Template57Play& scene)
{
    child.ExpectCoins();
    for (const auto& card : scene.cards) {
        child.ExpectLargeEnough(card);
        child.Tap(card->ToStage({}));
        child.Wait(12);
        child.Look("found");
    }
}

const Player<Template57Play> REGISTERED(57, FindAll);

} // namespace
