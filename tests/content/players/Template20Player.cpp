/*
 * Wins a scene of cards and targets by dragging one card at a time, until the scene is over or no
 * move is left. The same rule for a right move picks the cards and judges the hint, which is
 * watched once, after the second move.
 */
#include "content/Child.h"
#include "templates/Template20/Template20Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

bool Fits(const Template20Play& scene, const Template20PlayCard& card,
          const Ref<Template20PlayTarget>& target)
{
    // A target that accepts several objects takes any card. Otherwise it must be unused, and
    // outside decorate mode the card must also belong on it.
    return scene.target_accept_multi_obj ||
           (!target->used && (scene.decorate_mode || card.BelongsOn(target)));
}

/// The hand has to show a whole move, and a right one.
void WatchHint(Child& child, Template20Play& scene)
{
    Hint& hint = child.WaitForHint();
    Ref<Template20PlayCard> card;
    child.Until([&] {
        // The hint shows the card before the target, so the card is kept while waiting. A hint
        // that stops early ends the wait and fails the check below.
        if (const auto shown = hint.activeObj.As<Template20PlayCard>())
            card = shown;
        return !hint.activeAnimation ||
               (hint.state == Hint::SHOWING && hint.activeObj.As<Template20PlayTarget>());
    });
    child.Look("hint");
    EXPECT_TRUE(hint.activeAnimation && card &&
                Fits(scene, *card, hint.activeObj.As<Template20PlayTarget>()));
}

/// The first card that lies free goes to the first target that is right for it.
bool PlaceCard(Child& child, Template20Play& scene)
{
    for (const Ref<Template20PlayCard>& card : scene.cards)
        for (const Ref<Template20PlayTarget>& target : scene.targets) {
            if (card->used || card->IsLocked() || !Fits(scene, *card, target))
                continue;
            if (scene.tools.empty()) {
                child.Drag({card->Position(), target->Position()});
            } else {
                const Point grip = scene.tools[0]->Position();
                // The finger holds the grip while the tool's area has to meet the card, so both
                // goals are shifted by the difference.
                const Point reach = Child::Middle(scene.tools[0]->area) - grip;
                child.Drag({grip, card->Position() - reach, target->Position() - reach});
            }
            child.Wait(45);
            return true;
        }
    return false;
}

void Win(Child& child, Template20Play& scene)
{
    for (const Ref<Template20PlayCard>& card : scene.cards) {
        child.ExpectLargeEnough(card);
        if (Reward::Of(*card).coins > 0)
            child.ExpectCoins();
    }
    for (int moves = 1; child.IsPlaying() && PlaceCard(child, scene); moves++)
        if (moves == 2 && child.IsPlaying())
            WatchHint(child, scene);
}

const Player<Template20Play> REGISTERED(20, Win);

} // namespace
