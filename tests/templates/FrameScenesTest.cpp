/*
 * Plays the start and end scenes of a branch with simulated touches and checks by scene id where
 * each tap leads. For the start scene, `Reach` opens a small branch and goes back to the start
 * screen, which must succeed before a test uses `scene`. The end scene is opened directly with
 * `Play`. The tests then tap and ask `SceneAfter` which scene has followed.
 */
#include "framework/RateDialog/RateDialog.h"
#include "templates/PlayedBranch.h"
#include "templates/Template0/Template0Play.h"
#include "templates/Template1/Template1Play.h"
#include "templates/Template2/Template2Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct FrameScenesStart : PlayedBranch<Template0Play>
{
    /// A branch opens on the scene after its start screen, which is seen on the way back.
    void Reach(const std::string& objects = "", const std::string& more = "")
    {
        Open(Scene(START, FIRST, PLAYED, "", objects, Resources(files)) + Scene(MAP, PLAYED, 0) + more);
        window->game->state = TemplatePlay::STAT_EXIT;
        ASSERT_EQ(SceneAfter(), FIRST);
    }
};

TEST_F(FrameScenesStart, ShowsWhatTheBranchHasAndLeadsOn)
{
    // Three images go in and one object is expected, so two of them must be left out.
    Reach(Object("image", 0, RED, {100, 300}) + Object("image", 99, RED, {200, 300}) +
          Object("image", 100, RED, {300, 300}));
    EXPECT_EQ(scene->objects.size(), 1u);
    EXPECT_FALSE(scene->btn_about->IsVisible());
    EXPECT_FALSE(scene->btn_rate_us->IsVisible());
    Tap(scene->btn_start);
    EXPECT_EQ(SceneAfter(), PLAYED);
}

TEST_F(FrameScenesStart, OpensTheAboutScreenWhichLeadsBack)
{
    Reach("", Scene(ABOUT, OTHER, 0));
    Tap(scene->btn_about);
    ASSERT_EQ(SceneAfter(), OTHER);
    Tap(window->game.As<Template2Play>()->btn_back);
    ASSERT_EQ(SceneAfter(), FIRST);
    Tap(scene->btn_start);
    EXPECT_EQ(SceneAfter(), PLAYED);
}

TEST_F(FrameScenesStart, OpensTheAboutScreenIfBothButtonsAreClickedAtOnce)
{
    Reach("", Scene(ABOUT, OTHER, 0));
    const Point start = scene->btn_start->BoundsIn(nullptr).Centre();
    const Point about = scene->btn_about->BoundsIn(nullptr).Centre();
    // Two touch ids hold both buttons down together. Start is pressed first and lifted first, and
    // the about screen must still win.
    Press(start, 1);
    Press(about, 2);
    Frames(3);
    Lift(start, 1);
    Lift(about, 2);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(FrameScenesStart, AsksForARatingAndCanThenBeStarted)
{
    const Kept<bool> button(RateDialog::rate_button_visible), dialog(Config::show_rate_us);
    Reach();
    // The flags change only once the scene is up, so a frame has to run before the button can be
    // tapped.
    RateDialog::rate_button_visible = Config::show_rate_us = true;
    Frames();
    Tap(scene->btn_rate_us);
    ASSERT_EQ(window->state, GamePlay::STAT_RATE_POP_UP);
    Wait(1);
    Tap(window->rate_dialog->btn_x);
    ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_PLAY; }));
    Frames();
    Tap(scene->btn_start);
    EXPECT_EQ(SceneAfter(), PLAYED);
}

using FrameScenesEnd = PlayedBranch<Template1Play>;

TEST_F(FrameScenesEnd, HoldsItsLastFrameUntilItsButtonIsTapped)
{
    Play(1, "", Object("image", 0, RED, {100, 300}, Setting("disappear_ani", "fade_out", "keyword")));
    // Still being in PLAYED after four seconds shows that the scene doesn't leave by itself.
    EXPECT_EQ(SceneAfter(4), PLAYED);
    EXPECT_EQ(scene->CurrentFrame(), 149);
    Tap(scene->btn_exit);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_DISAPPEARING);
    EXPECT_EQ(SceneAfter(), NEXT);
}

} // namespace
} // namespace Velm::Kivoro
