// What a scene needs a branch and a game window for.

#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/LockController.h"
#include "templates/PlayedBranch.h"

#include "runtime/files/Archive.h"
#include "runtime/input/Input.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

// Plays a scene whose picture links to LINKED while the scene itself leads to NEXT. Which of the
// two follows shows whether the link was taken.
struct SceneInWindow : PlayedBranch<TemplatePlay>
{
    static constexpr int LINKED = 20;

    Ref<PlayObj> PlayWithLinkTo(int kind, const std::string& settings = "")
    {
        // Set before Play, so that the linked scene is part of the branch when the window opens
        // it.
        more_scenes = Scene(kind, LINKED, NEXT, settings);
        Play(ABOUT, "", Object("image", 1, RED, {500, 300}, Setting("scene_link", To(LINKED))));
        return scene->objects.at(0);
    }
};

} // namespace

TEST_F(SceneInWindow, ALinkToTheVideoKioskWaitsWhileAdsAreOff)
{
    const Kept ads(IAPList::ads_enabled);
    const Ref<PlayObj> link = PlayWithLinkTo(MechanicsData::MOVIE_THEATER);
    IAPList::ads_enabled = false;
    Tap(link);
    Wait(0.5);
    // The tap is not lost: the link stays marked while the scene keeps its usual successor.
    EXPECT_TRUE(link->goto_link);
    EXPECT_EQ(scene->next_scene, NEXT);

    // One frame is enough once ads are on, without a second tap.
    IAPList::ads_enabled = true;
    Frames();
    EXPECT_EQ(scene->next_scene, LINKED);
}

TEST_F(SceneInWindow, ALinkFollowsAFingerThatTremblesForASecond)
{
    const Point at = PlayWithLinkTo(ABOUT)->Position();
    Press(at);
    // The finger travels 59 pixels in all but is never more than one pixel from where it went
    // down, so it still counts as a tap.
    for (int frame = 0; frame < 60; frame++) {
        Move(at + Point{double(frame % 2), 0});
        Frames();
    }
    LetGo(at);
    SceneAfter();
    EXPECT_EQ(window->game->template_data->scene_id, LINKED);
}

TEST_F(SceneInWindow, NeitherAStrokeNorATouchThatTheSystemTakesAwayIsATap)
{
    const Ref<PlayObj> link = PlayWithLinkTo(ABOUT);
    const Point at = link->Position();
    Hold(at);
    // Each stroke goes 30 pixels down and back, so the finger lifts exactly where it was pressed.
    // Comparing only the two ends would take this for a tap.
    for (int stroke = 0; stroke < 10; stroke++) {
        Slide(at + Point{0, 30});
        Slide(at);
    }
    LetGo(at);
    EXPECT_EQ(SceneAfter(1), PLAYED);

    // A touch that the system takes away must not set off the picture, the next button or the exit
    // button. The buttons lie inside other clips, so their places are taken from their bounds on
    // the stage.
    for (const Point place : {at, scene->btn_next->BoundsIn(nullptr).Centre(),
                              window->controls.btn_exit->BoundsIn(nullptr).Centre()}) {
        Hold(place);
        Runtime::Input::LiftFingers();
        EXPECT_EQ(SceneAfter(1), PLAYED);
        EXPECT_EQ(window->state, GamePlay::STAT_PLAY);
    }
    // A plain tap still works, so the touches before it left nothing stuck.
    Tap(at);
    SceneAfter();
    EXPECT_EQ(window->game->template_data->scene_id, LINKED);
}

TEST_F(SceneInWindow, ALockedLinkOpensItsPromoSceneUnlessThatIsNotToBeShown)
{
    for (const bool shown : {true, false}) {
        const Ref<PlayObj> link = PlayWithLinkTo(PROMO, Setting("do_not_show_promo", shown ? "0" : "1"));
        // The lock is put on by hand, so the test needs no purchase or level to bring the picture
        // into its locked state.
        link->lock_controller = Make<LockController>(link);
        link->lock_controller->InitSceneLockWithState({}, LockController::SCENE_LOCK_STATE_LOCKED);
        ASSERT_TRUE(link->lock_controller->IsLocked());
        // The state of a picture whose tap has been accepted: the link is due and further touches
        // are refused. The next frame has to settle both.
        link->goto_link = true;
        link->can_set_touch = false;
        Frames();
        // Either the promo scene becomes the next one, or the picture can be touched again so that
        // the child isn't left with a dead picture. The link is no longer due in both cases.
        EXPECT_EQ(scene->next_scene, shown ? LINKED : NEXT);
        EXPECT_EQ(link->can_set_touch, !shown);
        EXPECT_FALSE(link->goto_link);
    }
}

TEST_F(SceneInWindow, APictureWithALevelPadlockStaysShutUntilThatLevel)
{
    Tap(PlayWithLinkTo(PROMO, Setting("lock_with_level", "5")));
    EXPECT_EQ(SceneAfter(), NEXT) << "the branch has no levels";

    // Has to be set before the scene is played again. From here on the padlock counts, and the tap
    // leaves the scene as it is.
    app_settings = On("level_up_enabled");
    const Ref<PlayObj> link = PlayWithLinkTo(PROMO, Setting("lock_with_level", "5"));
    Tap(link);
    EXPECT_EQ(SceneAfter(1), PLAYED);
    Config::level_screen_pop_up = false;
    // Exactly the level that the padlock names, which is enough to open it.
    SavedData::level = 5;
    Tap(link);
    EXPECT_EQ(SceneAfter(), NEXT); // the promo scene is passed over
}

TEST_F(SceneInWindow, APictureThatIsCarriedOverIsLockedAsItsNewSceneSays)
{
    constexpr int SECOND = 21;
    app_settings = On("level_up_enabled") + On("reuse_objects_enabled");
    // Both scenes hold the same picture in the same place and differ only in the link, which lets
    // the second take over the object of the first.
    const auto scene_with_link = [&](int scene_id, int linked) {
        return Scene(ABOUT, scene_id, SECOND, "",
                     Object("image", 1, RED, {500, 300}, Setting("scene_link", To(linked))),
                     Resources(files));
    };
    // Both orders are needed. With OTHER first, the picture has to become locked in the second
    // scene; with LINKED first, it has to lose its lock and lead to OTHER.
    for (const auto& [first, second] : {std::pair{OTHER, LINKED}, {LINKED, OTHER}}) {
        Open(Scene(START, FIRST, PLAYED) + scene_with_link(PLAYED, first) + scene_with_link(SECOND, second) +
             Scene(PROMO, LINKED, NEXT, Setting("lock_with_level", "5")) + Scene(ABOUT, NEXT, PLAYED) +
             Scene(ABOUT, OTHER, PLAYED));
        const Ref<PlayObj> link = scene->objects.at(0);
        scene->TimeOut();
        ASSERT_EQ(SceneAfter(), SECOND);
        // Without this the test could pass with a newly made picture and say nothing about one
        // that is carried over.
        ASSERT_EQ(scene->objects.at(0), link);
        Tap(link);
        EXPECT_EQ(SceneAfter(2), second == LINKED ? SECOND : OTHER);
    }
}

TEST_F(SceneInWindow, ASkeletonHoldsTheEndUntilItHasSaidGoodbye)
{
    // Its "hop" of one second, under three names
    for (const auto& [name, holds] : {std::pair{"farewell", true}, {"walk_off", false}, {"hop", false}}) {
        PackageFiles dog = DogFiles();
        std::string skeleton(dog[0].second.begin(), dog[0].second.end());
        // Only the first "hop" is renamed, and it must be there: if it were not found, replace
        // would throw. The third pass puts the same name back.
        dog[0].second = ToBytes(skeleton.replace(skeleton.find("hop"), 3, name));
        // Removes the archive of the pass before, which had the same file name.
        files.clear();
        AddFile("5.zip", MakeArchive(dog));
        const auto plays = [](const char* keyword, const char* animation) {
            return Setting("play_anim_from_swf", keyword, "value", Item("second_value", animation));
        };
        Play(ABOUT, "",
             Object("image", 1, 5, {500, 300}, plays("idle_ani", "idle") + plays("disappear_ani", name)));
        scene->Disappear();
        const auto completed = [&] { return scene->state == TemplatePlay::STAT_COMPLETED; };
        // The animation lasts a second. Under the name "farewell" it must still hold the scene
        // after 0.8 seconds and release it within one more; under the other names the scene is
        // complete before that.
        EXPECT_EQ(Await(completed, 0.8), !holds) << name;
        EXPECT_TRUE(Await(completed, 1)) << name;
    }
}
