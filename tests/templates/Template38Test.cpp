/*
 * Plays small scenes of template 38, in which cards keep coming up and going down, and checks what
 * taps and missed cards do to coins, lives and the scene that follows. Each test builds its
 * objects as markup strings, starts the branch with Play, then drives it with taps and frames and
 * reads the state of the scene. Play has to come first, because the helpers index the cards of the
 * scene it starts. A restart or another Play puts a new scene in place, so tests that need the old
 * one keep it in a local.
 */
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PlayStatusBar.h"
#include "framework/Scene/StatusOffer.h"
#include "templates/PlayedBranch.h"
#include "templates/Template38/Template38Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template38Test : PlayedBranch<Template38Play>
{
    // The flag sets both the second argument and the "correct" tag, so the two cannot disagree.
    static std::string Card(int image, bool right, Point at, const std::string& settings = "")
    {
        return Object("gameplay_obj", right ? 3 : 4, image, at, settings, Tag("correct", int(right)));
    }
    static std::string Fades()
    {
        return Setting("appear_ani", "fade_in", "keyword") + Setting("disappear_ani", "fade_out", "keyword");
    }
    static std::string Life(double x) { return Object("live", 10, BLUE, {x, 200}, Fades()); }
    void Play(const std::string& settings, const std::string& objects)
    {
        // The qualified name is needed: this Play hides the inherited one, which takes the
        // template number first.
        PlayedBranch::Play(38, settings, objects);
    }
    void AwaitUp(size_t index)
    {
        const auto& card = scene->cards[index];
        // A failed assertion returns from this helper only; the calling test goes on with its next
        // statement.
        ASSERT_TRUE(Await(
            [&] { return card->display_state == Template38PlayCard::STATE_WAIT && !card->clicked; }, 30));
    }
    void TapWhenUp(size_t index)
    {
        AwaitUp(index);
        Tap(scene->cards[index]->Position());
    }
};

TEST_F(Template38Test, ACardPaysOnceForEachShowingAndTheSceneEndsWithTheTime)
{
    // The fade-out keeps the card on screen for a while after a tap, which gives the second tap
    // below something to hit.
    Play(Setting("game_time", "8"), Card(GREEN, true, {300, 400}, Fades() + Setting("on_tap_image", "res1")));
    TapWhenUp(0);
    EXPECT_EQ(scene->cards[0]->img_res->id, RED);
    EXPECT_EQ(scene->cards[0]->display_state, Template38PlayCard::STATE_HIDE);
    // This tap lands while the card is on its way out, so the coins stay at 10 rather than
    // reaching 20.
    Tap({300, 400});
    EXPECT_EQ(SavedData::coins, 10);

    AwaitUp(0);
    EXPECT_EQ(scene->cards[0]->img_res->id, GREEN);
    // The fade-out must leave nothing behind: a new showing starts with the first picture and full
    // opacity.
    EXPECT_EQ(scene->cards[0]->Alpha(), 1);
    Tap({300, 400});
    EXPECT_EQ(SavedData::coins, 20);
    EXPECT_EQ(SceneAfter(12), NEXT);
}

TEST_F(Template38Test, DifficultySetsTheDisplayTime)
{
    // The three pairs lie on one line, 2.75 - 0.25 * difficulty: 1 gives 2.5, 5 gives 1.5 and 10
    // gives 0.25.
    for (const auto& [difficulty, seconds] : {std::pair{"1", 2.5}, {"5", 1.5}, {"10", 0.25}}) {
        Play(Setting("display_time", difficulty), Card(GREEN, true, {300, 400}));
        const auto card = scene->cards[0];
        // Waits for the card to go down and come up again, so that the count starts with a fresh
        // showing and not in the middle of one.
        ASSERT_TRUE(Await([&] { return !card->IsVisible(); }) && Await([&] { return card->IsVisible(); }));
        int frames = 0;
        for (; card->IsVisible(); frames++)
            Frames();
        // The tolerance of 0.08 s is just under five frames at 60 a second.
        EXPECT_NEAR(frames / 60.0, seconds, 0.08);
    }
}

TEST_F(Template38Test, OnlyAnUntappedRightCardIsAMissAndOnlyOnce)
{
    // Three tapped showings leave both lives in place; the fourth is left alone and costs one.
    Play(On("remove_hp_on_miss"), Card(GREEN, true, {300, 400}) + Life(400) + Life(480));
    for (int i = 0; i < 3; i++)
        TapWhenUp(0);
    AwaitUp(0);
    EXPECT_EQ(scene->lives.lives_left, 2u);
    // Stops at whichever comes first, the card going down or the life being lost, as the order of
    // the two is not what is tested.
    ASSERT_TRUE(Await([&] { return !scene->cards[0]->IsVisible() || scene->lives.lives_left < 2; }));
    // Leaves time for a second loss from the same miss to show up.
    Wait(1);
    EXPECT_EQ(scene->lives.lives_left, 1u);

    // A wrong card that goes down untapped is no miss, so the single life remains.
    Play(On("remove_hp_on_miss"), Card(RED, false, {300, 400}) + Life(400));
    Wait(5);
    EXPECT_EQ(scene->lives.lives_left, 1u);
}

TEST_F(Template38Test, ACardWithTheLifeImageBringsTheIconBack)
{
    // The right card carries BLUE, the picture of the lives, which turns it into one that gives a
    // life back.
    Play("", Card(RED, false, {300, 400}) + Card(BLUE, true, {600, 400}) + Life(400) + Life(480));
    const auto icon = scene->lives.icons[1];
    // The second round shows that an icon that has come back can be lost and won again.
    for (int round = 0; round < 2; round++) {
        TapWhenUp(0);
        EXPECT_TRUE(Await([&] { return icon->Alpha() == 0; }));
        TapWhenUp(1);
        EXPECT_TRUE(Await([&] { return icon->Alpha() == 1; }));
        EXPECT_EQ(scene->lives.lives_left, 2u);
    }
}

TEST_F(Template38Test, TheLastLifeRestartsOrLeadsToTheFailureScene)
{
    for (const int link : {0, OTHER}) {
        // With link 0 the setting is left out altogether, and the branch is expected to play the
        // same scene again.
        Play(link ? Setting("scene_link_on_failure", To(link)) : "",
             Card(RED, false, {300, 400}) + Life(400));
        TapWhenUp(0);
        // After a restart the scene id is the same as before, so only comparing with the old scene
        // proves that a new one was made.
        const auto lost = scene;
        EXPECT_EQ(SceneAfter(), link ? link : PLAYED);
        EXPECT_NE(scene, lost);
    }
}

TEST_F(Template38Test, LeavesForTheFailureSceneWhenAllCardsAreDown)
{
    Play(Setting("scene_link_on_failure", To(OTHER)),
         Card(RED, false, {300, 400}) + Card(GREEN, true, {600, 400}) + Life(400));
    AwaitUp(0);
    // Puts the right card up for longer than the tap takes, so that a card is still showing when
    // the last life goes.
    scene->cards[1]->Show(3);
    const auto lost = scene;
    Tap(Point{300, 400});
    ASSERT_TRUE(Await([&] { return lost->state == TemplatePlay::STAT_COMPLETED; }));
    // The scene may count as completed only once the other card has gone down too.
    EXPECT_FALSE(lost->cards[1]->IsVisible());
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template38Test, AContinueForgivesTheFreezeButNotTheNextMistake)
{
    // The right card is never tapped, so its miss takes the only life and freezes the scene.
    Play(On("show_popup_to_continue") + On("remove_hp_on_miss") + Setting("display_time", "8"),
         Card(GREEN, true, {300, 400}) + Card(GREEN, true, {600, 400}) + Life(400));
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_FREEZE; }));
    scene->cards[1]->Show(0.2); // it goes down untapped during the freeze
    Continue();
    // A few frames are enough for a miss from the freeze to be charged late, which would freeze
    // the scene again at once.
    Frames(5);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    EXPECT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_FREEZE; }));
}

TEST_F(Template38Test, AContinueForgivesAWrongTapAndGivesTimeForTheCardsThatAreUp)
{
    Play(On("show_popup_to_continue") + On("remove_hp_on_miss") + Setting("display_time", "0"),
         Card(RED, false, {300, 400}, Fades()) + Card(RED, false, {500, 400}, Fades()) +
             Card(GREEN, true, {700, 400}) + Life(400));
    TapWhenUp(0);
    ASSERT_EQ(scene->state, TemplatePlay::STAT_FREEZE);
    // Both cards are put up by hand during the freeze: one takes a wrong tap, the other would soon
    // be a miss.
    scene->cards[1]->Show(2);
    scene->cards[2]->Show(1.1); // a moment longer than the freeze
    Wait(0.3);
    Tap(Point{500, 400});
    // Makes sure the tap did land; otherwise the check below would pass with nothing to forgive.
    ASSERT_TRUE(scene->cards[1]->clicked);
    Continue();
    // Looks at the state in each of 120 frames, because a freeze at any moment of these two
    // seconds would be a failure.
    for (int frame = 0; frame < 120; frame++) {
        Frames();
        ASSERT_EQ(scene->state, TemplatePlay::STAT_ENABLED) << frame;
    }
}

TEST_F(Template38Test, CardsTradeSpotsTogetherWithTheirLayers)
{
    // The objects start in order of X, with a plain image at 300 among the cards, so a card that
    // takes a spot without its layer breaks that order.
    Play(On("random_pos") + Setting("display_time", "10"),
         Card(RED, true, {200, 400}) + Object("image", 0, BLUE, {300, 400}) + Card(GREEN, true, {400, 400}) +
             Card(BLUE, true, {600, 400}));
    std::set<double> spots;
    for (int frame = 0; frame < 1200; frame++) {
        Frames();
        spots.insert(scene->cards[0]->X());
        ASSERT_TRUE(std::ranges::is_sorted(scene->objects, {}, [](const auto& one) { return one->X(); }));
        // The drawing order in the container has to follow the list of objects, not just the list
        // itself.
        ASSERT_TRUE(std::ranges::equal(scene->objects, scene->obj_cont->Children(),
                                       [](const auto& a, const auto& b) { return a.Get() == b.Get(); }));
    }
    // The first card has visited each of the card spots, and never the image's spot at 300.
    EXPECT_EQ(spots, (std::set<double>{200, 400, 600}));
}

TEST_F(Template38Test, EndsWithoutCardsAndWithACardThatAppearsForEver)
{
    // The appearing animation does not end by itself, so the scene's time must be able to run out
    // regardless.
    const std::string endless = Setting("appear_ani", "pulsate", "keyword");
    for (const std::string& objects : {std::string(), Card(GREEN, true, {300, 400}, endless)}) {
        Play(Setting("game_time", "2"), objects);
        EXPECT_EQ(SceneAfter(8), NEXT);
    }
}

TEST_F(Template38Test, TheRestartRuleWinsOverThePopUp)
{
    const auto bar = Make<PlayStatusBar>();
    bar->id = "food";
    bar->value = 10;
    const Kept bars(GuiStatusBar::status_bars);
    Play(On("show_popup_to_continue") +
             Markup::Items("restart_on_stat",
                           {{"status_id", "food"}, {"action", "Restart On Fail"}, {"value", "10"}}),
         Card(RED, false, {300, 400}) + Life(400));
    GuiStatusBar::status_bars = {bar};
    // The bar is put in place after Play, so the offer's settings are filled again with the bar
    // present.
    scene->offer.FillStatSetting();
    // Checks the precondition: with the pop-up alone, losing the last life would freeze the scene
    // instead of failing it.
    ASSERT_TRUE(scene->RestartOnFail());
    TapWhenUp(0);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_FAILED);
}

TEST_F(Template38Test, SurvivesRoughPlay)
{
    Play(On("show_popup_to_continue") + On("remove_hp_on_miss") + On("background_wrong") + On("random_pos") +
             Setting("display_time", "7"),
         Card(GREEN, true, {300, 400}) + Card(RED, false, {600, 400}) + Life(400) +
             Object("timer", 62, 0, {500, 20}));
    ExpectToSurviveRandomFingers(15);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
