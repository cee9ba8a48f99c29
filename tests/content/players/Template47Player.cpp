/*
 * Brings each enabled card to its target until play ends. Win picks the first enabled card and
 * Sort finds the target that accepts it, then drags the card there, or only taps it where the
 * rules disable dragging.
 */
#include "content/Child.h"
#include "templates/Template47/Template47Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

void Sort(Child& child, Template47Play& scene, const Ref<Template47PlayCard>& card)
{
    const auto target =
        std::ranges::find_if(scene.targets, [&](const auto& one) { return one->IsTargetOf(card); });
    ASSERT_NE(target, scene.targets.end()) << "a card has no target";
    child.ExpectLargeEnough(card);
    if (scene.card_rules.drag_disabled)
        child.Tap(card);
    else
        child.Drag({card->Position(), (*target)->Position()});
}

void Win(Child& child, Template47Play& scene)
{
    const auto waits = [](const auto& card) { return card->state == Template47PlayCard::STAT_ENABLED; };
    child.ExpectCoins();
    // The hint is awaited only when at least two cards are enabled.
    child.Until([&] { return std::ranges::count_if(scene.cards, waits) >= 2; });
    child.WaitForHint();
    child.Wait(40);
    child.Look("hint");
    for (; child.IsPlaying(); child.Wait(30))
        if (const auto card = std::ranges::find_if(scene.cards, waits); card != scene.cards.end()) {
            child.Wait(40); // until it has appeared
            // Play may have ended or the card may have changed its state during the wait, so both
            // are checked again.
            if (child.IsPlaying() && waits(*card))
                Sort(child, scene, *card);
        }
}

const Player<Template47Play> REGISTERED(47, Win);

} // namespace
