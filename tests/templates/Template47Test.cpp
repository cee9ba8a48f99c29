/*
 * Plays scenes in which cards appear, are dragged or tapped towards targets and vanish again, and
 * checks what is paid and where the scene leads. A card fits a target of the same image unless it
 * names its targets by id. Because cards come and go with time, a test first waits for a card that
 * can be touched, then drops it and reads its position, its visibility and the saved coins. Drops
 * end the scene only through a card's own link; otherwise the clock does.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template47/Template47Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template47Test : PlayedBranch<Template47Play>
{
    static constexpr Point SPOT = {300, 300};

    static std::string Card(int image, Point at, const std::string& settings = "")
    {
        return Object("gameplay_obj", 2, image, at, settings);
    }
    static std::string Target(int image, Point at, const std::string& settings = "")
    {
        return Object("target", 25, image, at, settings);
    }
    static std::string Bins()
    {
        // Only the green target has an id, so target_links can name it while the red one is found
        // by its image.
        return Target(RED, {300, 600}) + Target(GREEN, {700, 600}, Setting("obj_id", "green"));
    }
    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(47, settings + Setting("setting_spawn_time", "0.5"), objects);
    }
    Ref<Template47PlayCard> AwaitCard()
    {
        // Returns the card itself, so a test can go on watching it after it has vanished or moved.
        const auto card = scene->cards[0];
        EXPECT_TRUE(Await([&] { return card->state == Template47PlayCard::STAT_ENABLED; }));
        Frames();
        return card;
    }
};

TEST_F(Template47Test, ARightDropPaysAWrongOneGlidesBackAndTheTimeEndsTheScene)
{
    Play(Setting("game_time", "8"),
         Card(RED, SPOT, Setting("disappear_ani", "fade_out", "keyword")) + Bins());
    // The second point misses narrowly: it is 80 to the right of the red target's centre at x 300,
    // whereas the drop at x 379 further down, 79 away, is accepted. Both wrong drops must bring
    // the card back to exactly its spot.
    for (const Point wrong : {Point{700, 600}, Point{380, 600}}) {
        AwaitCard();
        Drag(SPOT, wrong);
        EXPECT_EQ(AwaitCard()->Position(), SPOT);
    }
    EXPECT_EQ(SavedData::coins, 0);
    for (const int coins : {10, 20}) {
        // The card faded out after the drop before, so it must be fully opaque again when it comes
        // back.
        EXPECT_EQ(AwaitCard()->Alpha(), 1);
        Drag(SPOT, {379, 600});
        EXPECT_EQ(scene->cards[0]->Position(), (Point{379, 600})); // it vanishes where it was dropped
        EXPECT_EQ(SavedData::coins, coins);
    }
    // The limit of 10 leaves room for the game time of 8 to run out.
    EXPECT_EQ(SceneAfter(10), NEXT);
}

TEST_F(Template47Test, EveryCardComesOnceBeforeAnyComesAgain)
{
    std::string cards;
    for (int i = 1; i <= 6; i++)
        cards += Card(RED, {i * 100.0, 300});
    Play(On("randomize_pos") + Setting("setting_disappears_after", "0.3"), cards);
    std::set<Template47PlayCard*> seen;
    std::set<double> spots;
    // Yields the first visible card, or end() while none is shown. The loop below waits for the
    // one and then the other, so one appearance can't be counted twice.
    const auto shown = [&] {
        return std::ranges::find_if(scene->cards, [](auto& one) { return one->IsShown(); });
    };
    for (int i = 0; i < 6; i++) {
        ASSERT_TRUE(Await([&] { return shown() != scene->cards.end(); }, 1.1));
        seen.insert(shown()->Get());
        spots.insert((*shown())->X());
        // A card stays for 0.3, so 0.4 leaves a little slack. Six rounds must then give six
        // different cards and six different places, which their x values from 100 to 600 tell
        // apart.
        ASSERT_TRUE(Await([&] { return shown() == scene->cards.end(); }, 0.4));
    }
    EXPECT_EQ(seen.size(), 6u);
    EXPECT_EQ(spots.size(), 6u);
}

TEST_F(Template47Test, AHeldCardDoesNotVanishButAWrongDropMay)
{
    Play(Setting("get_back", "0") + Setting("setting_disappears_after", "1"), Card(RED, SPOT) + Bins());
    const auto card = AwaitCard();
    Hold(SPOT);
    // Twice the time after which an untouched card would vanish.
    Wait(2);
    Slide({500, 300});
    EXPECT_EQ(card->Position(), (Point{500, 300}));
    Lift({500, 300}, 1);
    // The drop hits no target, and get_back is off, so the card doesn't return. Its time ran out
    // while it was held, so it goes almost at once.
    EXPECT_TRUE(Await([&] { return !card->IsVisible(); }, 0.1));
}

TEST_F(Template47Test, ALinkedCardIgnoresImagesAndItsSceneLinkNeedsARightDrop)
{
    Play(On("hide_target_area"),
         Card(RED, SPOT, Setting("target_links", "green") + Setting("scene_link", To(OTHER))) + Bins());
    EXPECT_FALSE(scene->targets[0]->IsTargetOf(AwaitCard())); // the hint asks this
    // A tap must not open the card's scene link, and neither must the drop on the red target,
    // although the images match.
    Tap(SPOT);
    AwaitCard();
    Drag(SPOT, {300, 600});
    AwaitCard();
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    Drag(SPOT, {700, 600});
    EXPECT_EQ(SavedData::coins, 10);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template47Test, ATapLeadsTheCardToTheNearestTargetAndPaysOnce)
{
    // Of the red targets, one is 600 away and two are 300 away, at (300, 600) and (600, 300). The
    // latter is last in the document and is the one expected.
    Play(On("disable_dragging") + On("go_to_correct"),
         Card(RED, SPOT, Setting("disappear_ani", "fade_out", "keyword")) + Target(RED, {900, 300}) + Bins() +
             Target(RED, {600, 300}));
    const auto card = AwaitCard();
    Tap(SPOT);
    ASSERT_TRUE(Await([&] { return SavedData::coins > 0; }, 0.5));
    EXPECT_EQ(card->Position(), (Point{600, 300})); // the later of two at the same distance
    ASSERT_TRUE(Await([&] { return card->Position() == SPOT; }));
    Wait(7); // it comes and goes untouched
    EXPECT_EQ(SavedData::coins, 10);
}

TEST_F(Template47Test, AnEndlessDisappearAnimationIsNotWaitedFor)
{
    Play("",
         Card(RED, SPOT, Markup::Items("disappear_ani", {{"keyword", "rotate"}, {"repeat", "0"}})) + Bins());
    // Keeps the card, whose endless rotation must not hold it on the stage after the drop.
    const auto card = AwaitCard();
    Drag(SPOT, {300, 600});
    EXPECT_TRUE(Await([&] { return !card->IsShown(); }, 0.2));
}

TEST_F(Template47Test, TwoDropsInOneFrameAreBothPaid)
{
    Play("", Card(RED, SPOT) + Card(GREEN, {700, 300}) + Bins());
    // Long enough for both cards to come, at a spawn time of 0.5.
    Wait(2);
    Hold(SPOT, 1);
    Hold({700, 300}, 2);
    Slide({300, 600}, 1);
    Slide({700, 600}, 2);
    // Lift and LetGo follow each other with no wait between them, so both fingers leave together.
    // Each card pays its 10 coins.
    Lift({300, 600}, 1);
    LetGo({700, 600}, 2);
    EXPECT_EQ(SavedData::coins, 20);
}

TEST_F(Template47Test, SurvivesRoughPlay)
{
    Play(On("go_to_correct") + On("randomize_pos") + Setting("game_time", "10"),
         Card(RED, SPOT) + Card(BLUE, {500, 300}, Setting("target_links", "green")) + Bins() +
             Object("timer", 62, 0, {500, 20}));
    ExpectToSurviveRandomFingers(15);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
