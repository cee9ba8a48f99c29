/*
 * Plays a game in which cards are laid into the slots of a scene and touched for coins, then
 * checks which cards appear, what they pay and when the scene ends. Slots and Cards build the
 * document, and Touch taps a card by its index in the scene's list, wherever it was laid. Coins
 * and bought cards outlast a scene, so later plays within a test depend on the earlier ones.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template57/Template57Play.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

struct Template57Test : PlayedBranch<Template57Play>
{
    static std::string Slots(int count)
    {
        std::string slots;
        // Slots stand at x 160, 300, 440 and so on; the tests that hold or drag rely on these
        // places.
        for (int i = 0; i < count; i++)
            slots += Object("target", 25, RED, {160.0 + 140 * i, 500});
        return slots;
    }
    static std::string Cards(int count, int coins, const std::string& more = "")
    {
        std::string cards;
        // Cards get no place of their own here, as the slots decide where they lie.
        for (int i = 0; i < count; i++)
            cards += Object("gameplay_obj", 2, RED, {},
                            Setting("give_coins_on_click", std::to_string(coins)) + more);
        return cards;
    }
    void Touch(size_t card) { Tap(scene->cards.at(card)->ToStage({})); }
};

} // namespace

TEST_F(Template57Test, EachCardPaysOnceAndTheLastEndsIt)
{
    Play(57, "", Slots(2) + Cards(5, 25));
    ASSERT_EQ(scene->cards.size(), 2u);
    Touch(0);
    Touch(0);
    EXPECT_EQ(SceneAfter(1), PLAYED);
    Touch(1);
    EXPECT_EQ(SceneAfter(), NEXT);
    // Two slots take two of the five cards: 2 x 25, although the first was touched twice.
    EXPECT_EQ(SavedData::coins, 50);

    Play(57, "", Cards(2, 0));
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template57Test, CardsWithAPriceComeLateAndStayBought)
{
    Play(57, "", Slots(6) + Cards(4, 0) + Cards(3, -20));
    // Four free cards keep the priced ones out. With two free cards, as below, all three priced
    // ones come.
    EXPECT_EQ(scene->cards.size(), 4u);
    const std::string objects = Slots(6) + Cards(2, 0) + Cards(3, -20, Setting("scene_link", To(OTHER)));
    Play(57, "", objects);
    ASSERT_EQ(scene->cards.size(), 5u);
    SavedData::coins = 19;
    Touch(4);
    EXPECT_FALSE(scene->cards[4]->clicked);
    window->gui_coins->ResetCoinPopUp();
    SavedData::coins = 45;
    Touch(4);
    Touch(4);
    EXPECT_EQ(SceneAfter(), OTHER);
    Leave();
    Restart();
    // 45 - 20: the second touch of the bought card costs nothing.
    EXPECT_EQ(SavedData::coins, 25);
    Play(57, "", objects);
    EXPECT_EQ(scene->cards.size(), 3u);
}

TEST_F(Template57Test, ACardThatIsTooDearIsLeftOutOnceAnotherWasTouched)
{
    Play(57, "", Slots(2) + Cards(1, 0) + Cards(1, -20));
    EXPECT_EQ(SceneAfter(1), PLAYED);
    Touch(0);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template57Test, NewCardsComeFirstOnlyOnce)
{
    const std::string old =
        Slots(4) + Cards(1, 0, Setting("obj_id", "a")) + Cards(1, 0, Setting("obj_id", "b"));
    Play(57, On("display_recently_unlocked_first"), old);
    // The play above has made a and b known. Now c comes alone, and by the next visit it is known
    // as well.
    for (const size_t shown : {1, 3}) {
        Play(57, On("display_recently_unlocked_first"), old + Cards(1, 0, Setting("obj_id", "c")));
        EXPECT_EQ(scene->cards.size(), shown);
    }
}

TEST_F(Template57Test, TheLastCardFollowsItsLinkHoweverLongItIsHeld)
{
    Play(57, "", Slots(1) + Cards(1, 0, Setting("scene_link", To(OTHER))));
    Hold({160, 500});
    Wait(1);
    LetGo({160, 500});
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template57Test, ScrollsUntilTheOnlyClickEndsIt)
{
    Play(57, On("click_only_one") + On("next_button"),
         Slots(2) + Cards(2, 5) + Object("foreground", 23, BLUE, {500, 700}), Tag("background", "res4"));
    Wait(6); // it glides to the middle
    EXPECT_NEAR(scene->obj_cont->X(), 0, 3);
    Drag({600, 200}, {400, 200});
    EXPECT_NEAR(scene->obj_cont->X(), -200, 3);
    // The container moved by 200, yet this object went from 500 to 200, so the foreground moves
    // 1.5 times as far.
    EXPECT_NEAR(scene->objects.back()->ToStage({}).x, 200, 5);
    Drag({400, 200}, {600, 200});
    Touch(0);
    Touch(1);
    EXPECT_EQ(SavedData::coins, 5);
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_WAITING_NEXT; }));
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template57Test, ASwipeOverACardIsNotTheOnlyClick)
{
    const std::string link = Setting("scene_link", To(OTHER));
    Play(57, On("click_only_one"), Slots(2) + Object("gameplay_obj", 2, RED, {0, 0}, link) + Cards(1, 0),
         Tag("background", "res4"));
    Wait(6);
    // The order of the cards is not relied on; the linked one is found by its link.
    const auto linked =
        std::ranges::find_if(scene->cards, [](const auto& card) { return card->scene_link != 0; });
    const Point place = (*linked)->ToStage({});
    Drag(place, place + Point{-100, 0});
    Wait(1);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    Tap(*linked);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template57Test, ASwipeOverALinkedCardTouchesItButDoesNotFollowTheLink)
{
    Play(57, "", Slots(2) + Cards(2, 0, Setting("scene_link", To(OTHER))));
    // The swipe counts as a touch, so the second one ends the game, but at NEXT and not at OTHER,
    // where the cards link to.
    Drag({160, 500}, {220, 500});
    EXPECT_EQ(SceneAfter(2), PLAYED);
    Drag({300, 500}, {360, 500});
    EXPECT_EQ(SceneAfter(3), NEXT);
}

TEST_F(Template57Test, SurvivesRoughPlay)
{
    Play(57, On("take_targets_scale") + Setting("initial_scroll_to_x", "100"),
         Slots(3) + Cards(1, 5) + Cards(2, -5) + Object("foreground", 23, BLUE, {500, 700}),
         Tag("background", "res4"));
    ExpectToSurviveRandomFingers(15);
    ExpectToSurviveHostileDocuments();
}

} // namespace Velm::Kivoro
