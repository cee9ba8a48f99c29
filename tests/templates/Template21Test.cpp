/*
 * Plays a scene in which the right cards are to be found by tapping or with a tool, and checks
 * lives, coins and the scene that follows. Taking the last right card wins, while wrong ones cost
 * a life where there are lives. Losing the last life leads to a restart, a failure scene or a
 * pop-up, depending on the settings. If the scene has a tool, fingers no longer take cards
 * directly: the tool has to fetch its part first where there is one.
 */
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PlayStatusBar.h"
#include "framework/Scene/StatusOffer.h"
#include "templates/PlayedBranch.h"
#include "templates/Template21/Template21Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template21Test : PlayedBranch<Template21Play>
{
    static std::string Right(Point at, const std::string& settings = "")
    {
        return Object("gameplay_obj", 3, GREEN, at, settings);
    }
    static std::string Wrong(Point at) { return Object("gameplay_obj", 4, RED, at); }
    static std::string Life(double x) { return Object("live", 10, BLUE, {x, 200}); }
    /// Its working point is 100 above its middle.
    static std::string Tool(Point at)
    {
        return Object("tool", 8, BLUE, at, "", Tag("area_x", 0) + Tag("area_y", -100) + Tag("area_scale", 1));
    }
    /// Two lives, one right card and three wrong ones.
    static std::string Risky()
    {
        // The third wrong card is left over after both lives are gone, for a mistake made after
        // continuing.
        return Life(400) + Life(480) + Right({200, 400}) + Wrong({400, 400}) + Wrong({500, 400}) +
               Wrong({600, 400});
    }
    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(21, settings, objects);
    }
    // Needs the cards of `Risky`. The icons go out from the last to the first. Nothing is checked
    // after the second tap, because what follows differs from test to test.
    void LoseBothLives()
    {
        Tap({400, 400});
        EXPECT_TRUE(scene->lives.icons[0]->IsVisible());
        EXPECT_FALSE(scene->lives.icons[1]->IsVisible());
        Tap({500, 400});
    }
};

TEST_F(Template21Test, EachRightCardPaysOnceAndTheLastWins)
{
    // The second card names no amount and so repeats the 7 of the first: 7 + 7 = 14. Having no
    // `click_ani` either, it vanishes at once.
    Play("", Right({200, 400}, Setting("coin_value", "7") + Setting("click_ani", "jump", "keyword")) +
                 Right({400, 400}) + Wrong({600, 400}));
    Tap({600, 400}); // without lives it costs nothing
    Tap({200, 400});
    EXPECT_TRUE(scene->cards[0]->IsVisible()); // it jumps
    Wait(1);
    // A second tap on the same card must not pay again.
    Tap({200, 400});
    EXPECT_EQ(SavedData::coins, 7);
    EXPECT_EQ(scene->state, Template21Play::STAT_NO_TOOL);

    Tap({400, 400});
    EXPECT_FALSE(scene->cards[1]->IsVisible());
    EXPECT_EQ(SavedData::coins, 14); // as much as the card before
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template21Test, TheLastLifeRestartsOrLeadsToTheFailureScene)
{
    // Without a link the scene freezes and then starts afresh under its own number. With one it
    // doesn't freeze and leads to OTHER.
    for (const int link : {0, OTHER}) {
        Play(link ? Setting("scene_link_on_failure", To(link)) : "", Risky());
        LoseBothLives();
        EXPECT_EQ(scene->state == TemplatePlay::STAT_FREEZE, link == 0);
        const auto lost = scene;
        EXPECT_EQ(SceneAfter(), link ? link : PLAYED);
        EXPECT_NE(scene, lost);
    }
}

// Once the player has continued there are no lives to lose, so the third mistake leaves the scene
// in play and it can still be won.
TEST_F(Template21Test, PlaysOnAfterAContinueAndCannotBeLostAgain)
{
    Play(On("show_popup_to_continue") + Setting("scene_link_on_failure", To(OTHER)), Risky());
    LoseBothLives();
    Continue();
    Tap({600, 400});
    EXPECT_EQ(scene->state, Template21Play::STAT_NO_TOOL);
    Tap({200, 400});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template21Test, EndsByItselfAndALateMistakeDoesNotUndoThat)
{
    Play(On("auto_end") + On("background_wrong") + Setting("time_to_end", "2"), Risky());
    // Hits no card. Even with `background_wrong` this costs no life.
    Tap({800, 600});
    EXPECT_EQ(scene->lives.lives_left, 2u);
    Tap({400, 400});
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_TIMEOUT; }, 2));
    // Would cost the last life, but the time is already up and the way to the next scene stands.
    Tap({500, 400});
    EXPECT_EQ(SceneAfter(), NEXT);
}

// The tool's working point is 100 above the part, so it is the picture that touches it. Lying
// there from the start isn't enough; a finger has to hold the tool.
TEST_F(Template21Test, APartUnderTheToolsPictureIsTakenOnlyWhileTheToolIsHeld)
{
    Play("", Right({400, 300}) + Object("tool_part", 28, RED, {200, 600}) + Tool({200, 600}));
    Wait(1);
    EXPECT_FALSE(scene->tool->picked_obj);
    Hold({200, 600});
    EXPECT_TRUE(scene->tool->picked_obj);
}

TEST_F(Template21Test, TheToolWorksOnlyWithItsPartAndPaysForEveryCard)
{
    // The finger is always 100 below the working point. At {420, 400} it is over both cards, but
    // without the part nothing happens. At {749, 400} it misses the part at {800, 300} by one, and
    // at {750, 450} it meets the part's corner, 50 to the left and 50 below.
    Play("",
         Right({400, 300}) + Right({440, 300}) + Object("tool_part", 28, RED, {800, 300}) + Tool({200, 600}));
    Tap({400, 300});
    Hold({200, 600});
    Slide({420, 400});
    Slide({749, 400});
    EXPECT_FALSE(scene->cards[0]->removed || scene->cards[1]->removed);
    EXPECT_FALSE(scene->tool->picked_obj);

    Slide({750, 450});
    Slide({600, 400});
    EXPECT_EQ(scene->tool_part->Position(), (Point{600, 300}));
    Slide({420, 400}); // over both at once
    Frames(5);
    EXPECT_EQ(SavedData::coins, 20);
    // The tool gives up its finger when the scene is won, before the finger has lifted.
    EXPECT_FALSE(scene->tool->touch);
    LetGo({420, 400});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template21Test, AToolThatLiesOnItsPartTakesIt)
{
    Play("", Right({400, 300}) + Object("tool_part", 28, RED, {800, 300}) + Tool({200, 600}));
    Hold({200, 600});
    // The working point is at {800, 200}, past the part, so here the tool's own picture has to
    // take it.
    Slide({800, 300}); // its working point is 100 above
    EXPECT_EQ(scene->tool->picked_obj, scene->tool_part);
    Slide({400, 400});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template21Test, ShufflingKeepsTheSetOfPlaces)
{
    std::string objects;
    for (int i = 1; i <= 12; i++)
        objects += Right({i * 70.0, 400});
    Play(On("randomize_pos"), objects);
    std::vector<double> xs;
    for (const auto& card : scene->cards)
        xs.push_back(card->X());
    // An even shuffle leaves twelve cards in order only once in 12! = 479001600 times.
    EXPECT_FALSE(std::ranges::is_sorted(xs));
    std::ranges::sort(xs);
    for (int i = 1; i <= 12; i++)
        EXPECT_EQ(xs[i - 1], i * 70);
}

// Alpha changes by 0.05 a frame and turns around from where it is. Six frames of hiding give 1 -
// 0.3 = 0.7, and seven of showing would give 1.05, which is capped at 1. After 20 frames the icon
// is fully gone, and ten more bring it back to 0.5.
TEST_F(Template21Test, ALifeIconReversesItsFade)
{
    Play("", Risky());
    LifeIcon& icon = *scene->lives.icons[0];
    icon.Hide();
    Frames(6);
    EXPECT_NEAR(icon.Alpha(), 0.7, 0.01);
    icon.Show();
    Frames(7);
    EXPECT_EQ(icon.Alpha(), 1);
    icon.Hide();
    Frames(21);
    EXPECT_FALSE(icon.IsVisible());
    icon.Show();
    Frames(10);
    EXPECT_TRUE(icon.IsVisible());
    EXPECT_NEAR(icon.Alpha(), 0.5, 0.01);
}

TEST_F(Template21Test, ThePopUpWinsOverTheRestartRule)
{
    const auto bar = Make<PlayStatusBar>();
    bar->id = "food";
    bar->value = 10;
    // The list of bars is static and shared with other tests, so it is kept before it is replaced.
    const Kept bars(GuiStatusBar::status_bars);
    Play(On("show_popup_to_continue") +
             Markup::Items("restart_on_stat",
                           {{"status_id", "food"}, {"action", "Restart On Fail"}, {"value", "10"}}),
         Risky());
    GuiStatusBar::status_bars = {bar};
    // The scene was built before the bar was in the list, so its rule has to be read again.
    scene->offer.FillStatSetting();
    // Without this check the test could pass merely because the restart rule didn't apply.
    ASSERT_TRUE(scene->RestartOnFail());
    LoseBothLives();
    EXPECT_EQ(scene->state, TemplatePlay::STAT_FREEZE);
}

TEST_F(Template21Test, SurvivesRoughPlay)
{
    Play(On("show_popup_to_continue") + On("background_wrong") + On("auto_end") +
             Setting("time_to_end", "20"),
         Risky() + Tool({300, 600}));
    ExpectToSurviveRandomFingers(15);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
