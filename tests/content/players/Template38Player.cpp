/*
 * Taps correct cards while they are due, until play ends. A card is due if it is correct, not yet
 * clicked and in its waiting state.
 */
#include "content/Child.h"
#include "templates/Template38/Template38Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

void Win(Child& child, Template38Play& scene)
{
    const auto is_due = [](const Ref<Template38PlayCard>& card) {
        return card->correct && !card->clicked && card->display_state == Template38PlayCard::STATE_WAIT;
    };
    child.ExpectCoins();
    // The hint is awaited only once a card is due, and later rounds without one just wait.
    child.Until([&] { return std::ranges::any_of(scene.cards, is_due); });
    child.WaitForHint();
    child.Wait(20);
    child.Look("hint");
    for (; child.IsPlaying(); child.Wait(30))
        if (const auto card = std::ranges::find_if(scene.cards, is_due); card != scene.cards.end()) {
            child.ExpectLargeEnough(*card);
            child.Tap((*card)->Position());
        }
}

const Player<Template38Play> REGISTERED(38, Win);

} // namespace
