/*
 * Collects the cards in list order, waiting for each to be completed first, and leaves at the end
 * if there is a next button.
 */
#include "content/Child.h"
#include "templates/Template49/Template49Play.h"

using namespace Velm::Kivoro;

namespace
{

void Harvest(Child& child, Template49Play& scene)
{
    child.ExpectCoins();
    for (const auto& card : scene.cards) {
        child.ExpectLargeEnough(card);
        child.Until([&] { return card->state == Template49PlayCard::STAT_COMPLETED; });
        // One tap may not be enough, so it repeats until the card is collected.
        while (!card->was_collected) // a new level may come in between
            child.Tap(card->Position());
    }
    child.Wait(90);
    child.Look("growing");
    if (scene.next_button)
        child.Leave();
}

const Player<Template49Play> REGISTERED(49, Harvest);

} // namespace
