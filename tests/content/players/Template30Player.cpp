/*
 * Carries a matching card to each target with the tool, in one touch that is held from the first
 * card to the last target.
 */
#include "content/Child.h"
#include "templates/Template30/Template30Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

void Win(Child& child, Template30Play& scene)
{
    child.ExpectCoins();
    child.ExpectLargeEnough(scene.tool);
    Hint& hint = child.WaitForHint();
    child.Until([&] { return bool(hint.activeObj.As<Template30PlayTarget>()); });
    child.Look("hint");

    const Point reach = scene.tool->WorkingPoint() - scene.tool->Position();
    child.Hold(scene.tool->Position());
    child.Wait(5);
    for (const auto& target : scene.targets) {
        // Used cards are skipped, so two targets with the same image get different cards.
        const auto card = std::ranges::find_if(
            scene.cards, [&](const auto& one) { return !one->used && target->HasImageOf(*one); });
        ASSERT_NE(card, scene.cards.end()) << "a place has no object";
        child.Hold((*card)->Position() - reach);
        // The tool must have picked up this card before it moves on, or it would reach the target
        // without it.
        child.Until([&] { return scene.tool->pickedObj == *card; });
        child.Hold(target->Position() - reach);
        child.Until([&] { return (*card)->inPlace; });
    }
    child.LetGo();
}

const Player<Template30Play> REGISTERED(30, Win);

} // namespace
