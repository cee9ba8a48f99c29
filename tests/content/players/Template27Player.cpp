/*
 * Solves a game of pairs in which partners are neighbours in the list: 0 with 1, 2 with 3. Win
 * first turns two cards that don't match, then goes through the pairs in order.
 */
#include "content/Child.h"
#include "templates/Template27/Template27Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

void Turn(Child& child, const Ref<Template27PlayCard>& card)
{
    // After the mistake cards 0 and 2 have to close again before the loop can turn them.
    child.Until([&] { return card->IsClosed(); });
    child.Tap(card);
    child.Wait(15);
}

/// Makes one mistake, and then finds pair after pair.
void Win(Child& child, Template27Play& scene)
{
    child.ExpectCoins();
    const auto cards = scene.cards;
    ASSERT_GE(cards.size(), 4u);
    Turn(child, cards[0]);
    Turn(child, cards[2]);
    child.Look("wrong");
    for (size_t i = 0; i < cards.size(); i += 2) {
        child.ExpectLargeEnough(cards[i]);
        EXPECT_EQ(cards[i]->img_res, cards[i + 1]->img_res) << "a pair shows one picture";
        Turn(child, cards[i]);
        // One card of the second pair is open here, so the hint has to point at its partner.
        if (i == 2) {
            EXPECT_EQ(child.WaitForHint().activeObj, cards[i + 1]);
            child.Look("hint");
        }
        Turn(child, cards[i + 1]);
    }
}

const Player<Template27Play> REGISTERED(27, Win);

} // namespace
