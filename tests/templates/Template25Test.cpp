/*
 * Plays a map scene and checks its links, its scrolling, the collectibles on it and the figures
 * that walk about. Tests write the map as text, tap or drag on the stage, and then ask which scene
 * has opened or where things stand. Much of what they check outlives a scene: SavedData, status
 * bars and the level carry over from one Play to the next, so the order of the plays within a test
 * is part of what it tests. The hint's hand and the strolling figures choose at random, which is
 * met with repeated rounds or a fixed seed.
 */
#include "core/Math/XorRandom.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/LockController.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "telemetry/BranchAnalytics.h"
#include "templates/PlayedBranch.h"
#include "templates/Template25/Template25Play.h"

#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

constexpr Point A = {300, 400}, B = {700, 400};
constexpr Point SKY = {512, 200};
constexpr double END = 512; // of the wide background, from its middle

struct Template25Test : PlayedBranch<Template25Play>
{
    // The link is an ordinary object whose tag names the scene to open; the settings add locks and
    // conditions to it. Links appear in scene->links in the order in which they are written.
    static std::string LinkTo(int scene_id, Point at, const std::string& settings = "")
    {
        return Object("gameplay_obj", 12, RED, at, settings, Tag("link_scene_id", scene_id));
    }
    static std::string Bar(const std::string& id, int value)
    {
        return Object("status_bar", 55, GREEN, {100, 700},
                      Setting("status_bar_id", id) + Setting("status_initial_value", std::to_string(value)));
    }

    // Hides the Play of the base class, which has to be called by its full name when a test needs
    // a tag such as the wide background.
    void Play(const std::string& objects, const std::string& settings = "")
    {
        PlayedBranch::Play(MAP, settings, objects);
    }
    /// A map that scrolls, at rest in its middle.
    void PlayWide(const std::string& objects = "", const std::string& settings = "")
    {
        PlayedBranch::Play(MAP, settings, objects, Tag("background", "res4"));
        // A map opens with a glide, so a finger catches it first. ScrollTo then brings it to the
        // middle and lifts the finger.
        Hold(SKY);
        ScrollTo(0);
    }
    // Needs a finger already down at SKY, since the map follows it one to one. From -100 to 300
    // the finger goes 400 to the right, to {912, 200}, and is lifted there.
    void ScrollTo(double x)
    {
        const Point to = SKY + Point{x - Scrolled(), 0};
        Slide(to);
        LetGo(to);
    }
    // Zero is the middle; a positive value means that the map has moved right and shows more of
    // its left side.
    double Scrolled() const { return scene->bg_cont->X(); }

    /// Plays the scene behind a link and comes back.
    void Visit(Point link, int scene_id)
    {
        // A failed ASSERT returns from this method only, so the calling test goes on. The visited
        // game is ended by its timeout, which brings the map back and also counts as completing
        // that scene.
        Tap(link);
        ASSERT_EQ(SceneAfter(), scene_id);
        window->game->TimeOut();
        ASSERT_EQ(SceneAfter(), PLAYED);
    }
};

// Links

TEST_F(Template25Test, ALinkOpensItsSceneAndPassesOverPromos)
{
    const std::string hidden = On("do_not_show_promo");
    // The fourth column is the scene that must open. Hidden, inactive or empty promos are stepped
    // over along their next scene, as in 20, 21, OTHER. When that leads nowhere or in a circle,
    // FIRST opens instead; a circle of ordinary games does no harm, because the first of them can
    // be shown.
    const struct
    {
        const char* what;
        std::string scenes;
        int opened;
    } cases[] = {
        {"a game", Scene(ABOUT, 20, 0), 20},
        {"a chain that loops", Scene(ABOUT, 20, 21) + Scene(ABOUT, 21, 20), 20},
        {"hidden promos", Scene(PROMO, 20, 21, hidden) + Scene(PROMO, 21, OTHER), OTHER},
        {"an inactive promo", Scene(PROMO, 20, OTHER, Setting("promo_is_active", "0")), OTHER},
        {"a promo without a product", Scene(PROMO, 20, OTHER), OTHER},
        {"nothing", "", FIRST},
        {"promos that loop", Scene(PROMO, 20, 21, hidden) + Scene(PROMO, 21, 20), FIRST},
    };
    for (const auto& c : cases) {
        more_scenes = c.scenes;
        Play(LinkTo(20, A));
        Tap(A);
        EXPECT_EQ(SceneAfter(), c.opened) << c.what;
    }
}

TEST_F(Template25Test, VisitsAreCountedOnlyInAGameThatRunsWithoutTheHub)
{
    // Both are static, so a value left behind would reach the tests that run later.
    const Kept tracks(Config::branch_tracker_enabled);
    const Kept entered(BranchAnalytics::data_stack);
    Config::branch_tracker_enabled = false;
    more_scenes = Scene(PROMO, 20, OTHER);
    // Opens the link and returns the saved counter of branch 3. The counter outlives the scene, so
    // later calls add to it: 0 in the usual mode, then 1 and 2 once the mode is STANDALONE.
    const auto visits_after_opening = [&](int scene_id) {
        Play(Object("gameplay_obj", 12, RED, A, "", Tag("link_scene_id", scene_id) + Tag("branch_id", 3)));
        Tap(A);
        EXPECT_EQ(SceneAfter(), OTHER);
        return SavedData::GetInt("branch_3_visit_count");
    };
    EXPECT_EQ(visits_after_opening(OTHER), 0);
    mode = GamePlay::Mode::STANDALONE;
    EXPECT_EQ(visits_after_opening(OTHER), 1);
    EXPECT_EQ(visits_after_opening(20), 2) << "through a promo scene";
    IAPList::Destroy();
}

TEST_F(Template25Test, OnlyAMapBehindTheMainOneHasAHomeButton)
{
    more_scenes = Scene(MAP, 20, 0);
    Play(LinkTo(20, A));
    EXPECT_FALSE(scene->btn_home->IsVisible());
    Tap(A);
    // From here on scene is map 20, so the button tapped next is that map's own.
    ASSERT_EQ(SceneAfter(), 20);
    Tap(scene->btn_home);
    EXPECT_EQ(SceneAfter(), PLAYED);
}

TEST_F(Template25Test, ALinkWaitsForAnotherSceneToBeCompleted)
{
    const std::string link = Setting("scene_link", To(OTHER)); // a tap must not follow this one either
    // The second link stays shut until NEXT is completed. Its scene_link is a second way to the
    // same scene, which the lock has to cover as well.
    Play(LinkTo(NEXT, A) + LinkTo(OTHER, B, Setting("level_lock", To(NEXT)) + link));
    const auto expect_hands_at = [&](int link) { // each points at any link that can be opened and isn't won
        scene->RefreshHintActions(scene->hint);
        // The choice is random, so a single right pick would prove little; twenty in a row leave
        // hardly any room for a wrong candidate.
        for (int hands = 0; hands < 20; hands++) {
            scene->hint->ActionsPassed();
            EXPECT_EQ(scene->hint->activeObj, scene->links[link]);
        }
    };
    expect_hands_at(0);
    Tap(B);
    EXPECT_EQ(SceneAfter(1), PLAYED);
    // Winning NEXT changes both links at once: the first is done and drops out of the hints, the
    // second opens and becomes the one candidate.
    Visit(A, NEXT);
    Wait(2);
    expect_hands_at(1);
    Tap(B);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template25Test, TheHandLeavesOutAGameWhoseLaterSceneIsWon)
{
    more_scenes = Scene(ABOUT, 20, NEXT);
    Play(LinkTo(20, A) + LinkTo(OTHER, B) + LinkTo(OTHER, {500, 600}, Setting("level_lock", To(NEXT))));
    // The win is written after the map was built, so the refresh has to read the saved data again.
    // Link 0 opens game 20, which is not won itself but leads on to NEXT, which is.
    SavedData::Set(SceneLockManager::LevelLockKey(SceneLockManager::CompletionKey(NEXT)), "true");
    scene->RefreshHintActions(scene->hint);
    for (int hands = 0; hands < 20; hands++) {
        scene->hint->ActionsPassed();
        EXPECT_EQ(scene->hint->activeObj, scene->links[1]);
    }
}

TEST_F(Template25Test, TheHandShowsTheArrowToWhatLeadsOn)
{
    // With OTHER marked as won, links 0 and 2 can be opened. Completing NEXT would unlock the last
    // link while nothing waits for scene 20, so the hand prefers link 0. That one lies at x =
    // 1500, beyond the right edge of the screen, hence the arrow.
    const std::string map = LinkTo(NEXT, {1500, 790}) + LinkTo(OTHER, A) +
                            LinkTo(20, SKY, Setting("level_lock", To(OTHER))) +
                            LinkTo(OTHER, B, Setting("level_lock", To(NEXT)));
    PlayWide(map);
    SavedData::Set(SceneLockManager::LevelLockKey(SceneLockManager::CompletionKey(OTHER)), "unlocked");
    PlayWide(map);
    // Makes the hint due at once, checks its target while the hand is moving, and waits for the
    // end so that the next call does not meet the old animation.
    const auto expect_hand_at = [&](const Ref<PlayObj>& object) {
        scene->hint->ForceTime(0);
        ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
        EXPECT_EQ(scene->hint->activeObj, object);
        ASSERT_TRUE(Await([&] { return !scene->hint->activeAnimation; }));
    };
    expect_hand_at(scene->Child("btn_scroll_right").As<PlayObj>());
    Hold(SKY);
    // At -512 the link stands at 1500 - 512 = 988. The rebound of 60 takes it to 1048, so its
    // middle is off the 1024 wide screen again, and the hand must still choose the link over the
    // arrow.
    ScrollTo(-END); // it bounces back, so that only the edge of the link stays in sight
    Wait(2);
    expect_hand_at(scene->links[0]);
}

TEST_F(Template25Test, TheHandPassesOverWhatALevelOrAStatusBarKeepsShut)
{
    app_settings = On("enable_custom_status_bar") + On("level_up_enabled");
    more_scenes = Scene(PROMO, 20, NEXT, Setting("lock_with_level", "3"));
    // The first link takes over level 3 from the promo and the second needs 50 food where there
    // are 20. Both lead to NEXT, which the last link waits for, so they would be preferred if
    // their locks were overlooked.
    Play(Bar("food", 20) + LinkTo(NEXT, A, Setting("borrow_promo_scene", To(20))) +
         LinkTo(NEXT, B, Setting("lock_with_status", "food", "value", Item("amount", "50"))) +
         LinkTo(OTHER, SKY) + LinkTo(OTHER, {500, 600}, Setting("level_lock", To(NEXT))));
    scene->RefreshHintActions(scene->hint);
    for (int hands = 0; hands < 20; hands++) {
        scene->hint->ActionsPassed();
        EXPECT_EQ(scene->hint->activeObj, scene->links[2]);
    }
}

TEST_F(Template25Test, ALinkWaitsForTheLevelOfThePromoThatItBorrows)
{
    const Kept<int> kept(Template25PlayButton::override_next_scene);
    app_settings = On("level_up_enabled");
    more_scenes = Scene(PROMO, 20, NEXT, Setting("lock_with_level", "3"));
    const std::string link = LinkTo(OTHER, A, Setting("borrow_promo_scene", To(20)));
    Play(link);
    Tap(A);
    EXPECT_EQ(SceneAfter(1), PLAYED);
    // The tap on the locked link opens nothing but leaves its target here. This static outlives
    // the scene, which is why it is kept at the top of the test.
    EXPECT_EQ(Template25PlayButton::override_next_scene, OTHER);

    SavedData::Set("level_collected", 3); // or its prize would come first
    // The level is 3 only during the call. The link must stay open afterwards, so the lock has to
    // be gone from it and not merely pass a fresh comparison.
    const int level = std::exchange(SavedData::level, 3);
    scene->RemoveLocksByLevel(); // as after the rewards screen
    SavedData::level = level;
    Tap(A);
    EXPECT_EQ(SceneAfter(), OTHER) << "its own game, not the promo's";

    // Now the level is reached before the map is built, so the link must come up without a lock.
    SavedData::level = 3;
    Play(link);
    Tap(A);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template25Test, ALinkWaitsForEachStatusBarBeforeAndAfterItToReachItsOwnAmount)
{
    const auto needs = [](const std::string& bar, const std::string& amount) {
        return Setting("lock_with_status", bar, "value", Item("amount", amount));
    };
    app_settings = On("enable_custom_status_bar");
    // One bar is written before the link and one after it, so the link cannot count on finding
    // both while it is being built. Food has 20 of the 10 needed; sleep has 40 of 50, and the
    // popup must name that one.
    Play(Bar("food", 20) + LinkTo(OTHER, A, needs("food", "10") + needs("sleep", "50")) + Bar("sleep", 40));
    Tap(A);
    EXPECT_EQ(SceneAfter(1), PLAYED);
    EXPECT_EQ(PopupStatusNotEnough::status_id, "sleep");
    GuiStatusBar::SetStatus(60, "sleep");
    Visit(A, OTHER);
    EXPECT_EQ(scene->status_bars.size(), 2u) << "the bars of the first visit, and not their twins";
}

TEST_F(Template25Test, ALinkAfterItsStatusBarAsksItOnce)
{
    const auto once = [](const char* action, const char* bar, const char* value) {
        return Setting("show_or_hide_on_stat_eq", value, "value",
                       Item("action", action) + Item("status_id", bar));
    };
    app_settings = On("enable_custom_status_bar");
    const std::string map = Bar("food", 20) + Bar("sleep", 40) +
                            LinkTo(OTHER, A, once("Show", "food", "50")) +
                            LinkTo(NEXT, B, once("Hide", "sleep", "30"));
    Play(map);
    // The condition asks for equality, so the bars are set to exactly the values that the links
    // name: food goes up from 20 to 50, sleep down from 40 to 30. The second Play then shows what
    // the new map makes of them.
    GuiStatusBar::SetStatus(50, "food");
    GuiStatusBar::SetStatus(30, "sleep");
    Play(map);
    EXPECT_TRUE(scene->links[0]->IsVisible())
        << "links without an id share their record, which the second hides";
    EXPECT_FALSE(scene->links[1]->IsVisible());
}

TEST_F(Template25Test, LinksThatAreNotToBeSeenTakeNoTaps)
{
    more_scenes = Scene(MechanicsData::PHOTO_GALLERY, 20, 0);
    Play(LinkTo(20, A) + LinkTo(OTHER, B, On("invisible_while_locked")));
    // A count of zero means that the links are not in the container at all, rather than present
    // and invisible.
    EXPECT_EQ(scene->obj_cont->Count(), 0);
    Tap(A);
    Tap(B);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
}

// Scrolling

TEST_F(Template25Test, FollowsTheFingerUpToItsEndsAndBouncesBack)
{
    PlayWide(LinkTo(OTHER, A));
    // The finger goes down on the link itself, so the movement alone decides that its release is
    // no tap.
    Hold(A);
    Slide(A + Point{200, 0});
    EXPECT_NEAR(Scrolled(), 200, 1e-6);
    // The finger overshoots the end by 100 and comes back by 90, still 10 beyond it, so the map
    // must not have moved yet. On release it springs back from 512 to 452.
    Slide(A + Point{END + 100, 0});
    Slide(A + Point{END + 10, 0});
    EXPECT_EQ(Scrolled(), END) << "the finger has to come back as far";
    LetGo(A + Point{END + 10, 0});
    EXPECT_EQ(SceneAfter(2), PLAYED) << "a drag opens no link";
    EXPECT_NEAR(Scrolled(), END - 60, 1e-6);
}

TEST_F(Template25Test, FollowsTheHandHoweverManyFingersTouch)
{
    PlayWide();
    Hold(SKY, 1);
    Slide(SKY + Point{50, 0}, 1);
    // A second finger comes and goes while the first moves on. The map must end where the first
    // finger's way of 150 takes it, with no jump when the number of fingers changes.
    Hold(SKY + Point{60, 40}, 2);
    Slide(SKY + Point{100, 0}, 1);
    LetGo(SKY + Point{60, 40}, 2);
    Slide(SKY + Point{150, 0}, 1);
    EXPECT_NEAR(Scrolled(), 150, 1e-6);
    LetGo(SKY + Point{150, 0}, 1);
}

TEST_F(Template25Test, GlidesOnAfterAFlingUntilItIsTouched)
{
    PlayWide();
    Hold(SKY);
    // 40 units are dragged and the other 200 of the 240 are glided after the lift.
    Move(SKY - Point{40, 0});
    Lift(SKY - Point{40, 0});
    Wait(3);
    EXPECT_NEAR(Scrolled(), -240, 1e-6);

    // The arrow sends the map back from -240. The finger catches it on the way, beyond -100, and
    // it has to stay where it was caught while the finger rests.
    Tap(scene->Child("btn_scroll_left"));
    Hold(SKY);
    const double stopped = Scrolled();
    Wait(1);
    EXPECT_GT(stopped, -100);
    EXPECT_EQ(Scrolled(), stopped);
}

TEST_F(Template25Test, ItsArrowsAreThereWhenThereIsSomethingToScroll)
{
    PlayWide();
    // The arrow scrolls as long as it is held, and the map stops at its end.
    Hold(scene->Child("btn_scroll_right")->BoundsIn(nullptr).Centre());
    Wait(1);
    EXPECT_EQ(Scrolled(), -END);
    LetGo(SKY);

    for (const std::string& settings : {Setting("scroll_map", "0"), Setting("show_arrows", "0")}) {
        PlayWide("", settings);
        EXPECT_FALSE(scene->Child("btn_scroll_left")->IsVisible()) << settings;
    }
    Play("");
    EXPECT_FALSE(scene->Child("btn_scroll_right")->IsVisible());
    Drag(A, B);
    EXPECT_EQ(Scrolled(), 0);
}

TEST_F(Template25Test, OpensWithAGlideToWhereItIsWantedOrWasLeft)
{
    // PlayWide would catch the opening glide, so the base class is called directly. The glide may
    // start from either end, hence the absolute value.
    PlayedBranch::Play(MAP, "", "", Tag("background", "res4"));
    EXPECT_GT(std::abs(Scrolled()), END - 20);
    Wait(10);
    EXPECT_NEAR(Scrolled(), 0, 0.1);

    Leave();
    SavedData::Set("PlayTime", 0);
    PlayedBranch::Play(MAP, Setting("initial_scroll_to_x", "100"), LinkTo(OTHER, B),
                       Tag("background", "res4"));
    Wait(3);
    // The setting 100 stands for the right end of the map, which is -END in scrolled units.
    EXPECT_EQ(Scrolled(), -END);

    Hold(SKY);
    ScrollTo(-300);
    Visit(B - Point{300, 0}, OTHER);
    // The map was left at -300 and comes back 307.2 to the side of it: 512 - 300 - 204.8 = 7.2.
    // The tolerance covers the frames that have already glided towards -300.
    EXPECT_NEAR(Scrolled(), END - 300 - 204.8, 10);
    Wait(10);
    EXPECT_NEAR(Scrolled(), -300, 0.1);
}

TEST_F(Template25Test, LayersMoveAtTheirOwnRates)
{
    PlayWide(Object("foreground", 23, RED, A) + Object("foreground", 23, RED, A, Setting("scrollRate", "0")) +
             Object("foreground", 23, RED, A, Setting("align_to_screen", "1", "alignment")) +
             LinkTo(OTHER, A, Setting("scrollRate", "50")) + Object("image", 0, RED, A));
    Hold(SKY);
    Slide(SKY + Point{END, 0});
    // In the order of the objects above, for a map moved by 512: a foreground goes half as far
    // again, 768; rate 0 and screen alignment stay put; rate 50 gives 256; a plain image goes with
    // the map.
    const double moved[] = {1.5 * END, 0, 0, 0.5 * END, END};
    for (size_t i = 0; i < std::size(moved); i++)
        EXPECT_NEAR(scene->objects[i]->ToStage({}).x, A.x + moved[i], 1e-6) << i;
}

// Collectibles

TEST_F(Template25Test, ACollectibleStaysUntilItIsTakenAndComesBackAfterItsTime)
{
    const std::string endless = Markup::Items("click_ani", {{"keyword", "rotate"}, {"repeat", "0"}});
    // Builds the map anew with the given chance and returns how many collectibles it has. With -1
    // none can newly appear, so the 1 after the 100 is the one remembered from the map before.
    const auto map = [&](const std::string& chance) {
        Play(Object("correct_obj", 65, RED, A,
                    Setting("appear_percentage", chance) + Setting("give_coins", "7") + endless));
        return scene->random_objects.size();
    };
    EXPECT_EQ(map("-1"), 0u);
    EXPECT_EQ(map("100"), 1u);
    ASSERT_EQ(map("-1"), 1u);

    Hold(A);
    // Dragging the finger away does not pay yet; the coins come with the release, wherever that
    // is.
    Slide(B);
    EXPECT_EQ(SavedData::coins, 0);
    LetGo(B);
    Frames(2);
    EXPECT_EQ(SavedData::coins, 7);
    EXPECT_TRUE(scene->objects.empty());
    // The key ends in the object's place, 300 and 400, so an object moved on the map would have
    // another record.
    EXPECT_TRUE(SavedData::Get("is_spawned_1300400").Text().starts_with("collected,"));

    // 540 seconds after it was taken the object is still away even at a chance of 100; after 601
    // it is back.
    Clock::Advance(9 * 60'000);
    EXPECT_EQ(map("100"), 0u);
    Clock::Advance(61'000);
    EXPECT_EQ(map("100"), 1u);
    Tap(A);
    EXPECT_EQ(SavedData::coins, 14) << "without waiting for the end of its animation";
}

TEST_F(Template25Test, ACollectibleIsPaidToAChildWhoLeavesWithAFingerOnIt)
{
    Play(LinkTo(OTHER, B) +
         Object("correct_obj", 65, RED, A, Setting("appear_percentage", "100") + Setting("give_coins", "7")));
    Hold(A, 2);
    // The second finger still rests on the collectible when the link is tapped. Leaving has to pay
    // for it, because its release will not reach this scene.
    Tap(B);
    EXPECT_EQ(SceneAfter(), OTHER);
    EXPECT_EQ(SavedData::coins, 7);
}

// Figures that move

struct Template25Walker : Template25Test
{
    // The resources that the constructor adds as 5.swf and 6.zip. Tests that loop over both expect
    // the same behaviour from a clip and from a skeleton.
    static constexpr int CLIP = 5, SKELETON = 6;

    // Gives both figures looks of known length, so that Watch can tell an animation that was cut
    // short from one played to its end. The clip has two frames with the same label, map_random,
    // while the skeleton numbers its animations. Random123 is there to prove that a name merely
    // resembling these is not picked.
    Template25Walker()
    {
        std::string frames, animations;
        for (const char* label : {"stand", "walk", "map_random", "map_random", "wave"})
            frames += std::string("<frame label='") + label +
                      "'><clip frames='30'><rect width='80' height='80' fill='red'/></clip></frame>";
        AddFile("5.swf", ToBytes("<clips><clip name='Walker'>" + frames + "</clip></clips>"));

        for (const char* name : {"stand", "walk", "stand_food_2", "stand_sleep_1", "map_random_1",
                                 "Random123", "food_not_enough", "wave"})
            animations += std::string("{\"name\": \"") + name + "\", \"duration\": 5, \"playTimes\": 0},";
        PackageFiles dog = DogFiles();
        const std::string json(dog[0].second.begin(), dog[0].second.end());
        // Puts the new animations in front of the skeleton's own. They end in a comma, so the JSON
        // stays valid only because at least one entry follows them.
        dog[0].second = ToBytes(Text::Replace(json, "\"animation\": [", "\"animation\": [" + animations));
        AddFile("6.zip", MakeArchive(dog));
    }

    static std::string Player(int image, const std::string& settings, const std::string& more = "")
    {
        return Object("player", 59, image, A, settings, more);
    }
    // At speed 250 a figure covers 25 units in 10 frames, so 2500 means 25 in one frame, and many
    // strolls fit into a short test.
    static std::string Strolls() { return On("walking_randomly") + Setting("walk_speed", "2500"); }
    static std::string Plays(const std::string& keyword, const std::string& animation)
    {
        return Setting("play_anim_from_swf", keyword, "value", Item("second_value", animation));
    }
    // at() throws when the map has no player, instead of returning a reference to nothing.
    Template25PlayPlayer& Who() const { return *scene->players.at(0); }

    /// For how many frames in a row it has at most shown each animation.
    std::map<std::string, int> Watch(double seconds)
    {
        std::map<std::string, int> longest;
        std::string shown;
        for (int frame = 0, run = 0; frame < seconds * 60; frame++) {
            Frames();
            // exchange stores the new label and returns the previous one; equal labels lengthen
            // the run and a change starts it at 1. The frames stand, stand, walk give the runs 1,
            // 2, 1, so stand ends up with 2 and walk with 1.
            run = std::exchange(shown, Who().look.playing_label) == Who().look.playing_label ? run + 1 : 1;
            longest[shown] = std::max(longest[shown], run);
        }
        return longest;
    }
};

TEST_F(Template25Walker, StrollsAndPlaysItsRandomAnimationsToTheirEnds)
{
    for (const auto& [image, random] : {std::pair{CLIP, "map_random"}, {SKELETON, "map_random_1"}}) {
        Play(Player(image, Strolls() + Plays("idle_ani", "stand")));
        // Fixes the random choices that follow, so that the minute watched is the same in each run
        // of the test.
        XorRandom::SetSeed(7);
        auto seen = Watch(60);
        // 30 frames are one whole pass of the random animation, and 180 are three seconds of
        // standing between strolls.
        EXPECT_NEAR(seen[random], 30, 3) << random;
        EXPECT_GT(seen["walk"], 3) << random;
        EXPECT_NEAR(seen["stand"], 180, 3) << random;
        // Reading the map with brackets adds the missing key, so contains is asked for a name that
        // has not been read before.
        EXPECT_FALSE(seen.contains("Random123"));
    }
}

TEST_F(Template25Walker, OneThatStandsComesBackToStandingAfterARandomAnimation)
{
    for (const auto& [image, random] : {std::pair{CLIP, "map_random"}, {SKELETON, "map_random_1"}}) {
        Play(Player(image, ""));
        XorRandom::SetSeed(7);
        for (int round = 0; round < 2; round++) {
            auto seen = Watch(14);
            EXPECT_NEAR(seen[random], 30, 3) << random;
            EXPECT_GE(seen["stand"], 180) << random;
        }
        // Without walking_randomly the figure changes its look but not its place.
        EXPECT_EQ(Who().Position(), A);
    }
}

TEST_F(Template25Walker, ComesAfterThePlayerFacingTheWayThatItWalks)
{
    PlayWide(Player(CLIP, On("walking_randomly") + Setting("walk_speed", "250"),
                    Tag("scale_x", -1) + Tag("scale_y", 1)));
    Hold(SKY);
    // The figure stands at x = 300 on the map, so scrolling to -400 puts it at -100 on the stage,
    // out of sight.
    ScrollTo(-400);
    ASSERT_EQ(Who().local_state, Template25PlayPlayer::STAT_GO_TO_SCREEN);
    const double from = Who().X();
    Frames(10);
    // Speed 250 is 2.5 a frame, thus 25 in ten frames. The figure was written with scale_x -1 and
    // must keep it while it walks to the right.
    EXPECT_EQ(Who().X(), from + 25);
    EXPECT_EQ(Who().ScaleX(), -1);
    EXPECT_TRUE(Await([&] { return Who().look.playing_label == "stand"; }, 10));
    EXPECT_GT(Who().ToStage({}).x, 97);
}

TEST_F(Template25Walker, KeepsToItsArea)
{
    Play(Player(RED, Strolls()), Setting("movement_area", "700", "area_x",
                                         Item("area_y", "0") + Item("area_w", "200") + Item("area_h", "1")));
    // It starts at 300, outside its area, and at 25 a frame needs 16 frames to cover the 400 to
    // the middle.
    Wait(2);
    for (int i = 0; i < 6; i++) {
        // The area is 200 wide around 700. Half of that, less 15 and plus one step of 25, allows
        // 110, so x stays between 590 and 810.
        EXPECT_NEAR(Who().X(), 700, 100 - 15 + 25);
        Wait(3);
    }
}

TEST_F(Template25Walker, AnswersATapAndThenGoesOn)
{
    for (const int image : {CLIP, SKELETON}) {
        for (const std::string& rows : {Plays("click_ani", "wave"), std::string()}) {
            Play(Player(image, Strolls() + rows));
            // The second tap shows that the first answer left the figure ready to be tapped again.
            // Without a click animation the count of wave is 0 and the stroll simply goes on.
            for (int tap = 0; tap < 2; tap++) {
                Tap(Who().image_obj);
                auto seen = Watch(1);
                EXPECT_NEAR(seen["wave"], rows.empty() ? 0 : 27, 4) << image;
                EXPECT_EQ(Who().local_state, Template25PlayPlayer::STAT_WALK_RANDOMLY) << image << rows;
            }
        }
    }
}

using Template25LinkFigure = Template25Walker;

TEST_F(Template25LinkFigure, KeepsItsLockedLookUntilItIsOpen)
{
    // Reads scene at the time of the call, so after the visit it looks at the link of the newly
    // built map.
    const auto shows = [&](const char* animation) {
        Wait(2);
        return scene->links[1]->dragon_bones_obj->AnimationIsPlaying(animation);
    };
    Play(LinkTo(NEXT, A) + Object("gameplay_obj", 12, SKELETON, B,
                                  Setting("level_lock", To(NEXT)) + Plays("idle_ani", "stand") +
                                      Plays("custom_dragon_bones_ani_b", "wave")));
    EXPECT_TRUE(shows("wave"));
    Visit(A, NEXT);
    EXPECT_TRUE(shows("stand"));
}

TEST_F(Template25Walker, LooksAsTheLastBarStandsThatItHasALookFor)
{
    app_settings = On("enable_custom_status_bar");
    Play(Bar("food", 5) + Bar("sleep", 50) + Bar("fun", 50) + Player(SKELETON, Strolls()));
    // The bars are asked from the last to the first. There is no stand_fun animation, so fun is
    // passed over and sleep at 50 decides. When sleep is full it has no look either, and food at 5
    // takes over.
    EXPECT_EQ(Who().look.playing_label, "stand_sleep_1");
    GuiStatusBar::SetStatus(100, "sleep");
    Frames(2);
    EXPECT_EQ(Who().look.playing_label, "stand_food_2");
    GuiStatusBar::PlayNotEnoughPlayerAnimation("food");
    EXPECT_NEAR(Watch(1)["food_not_enough"], 30, 3);
}

} // namespace
} // namespace Velm::Kivoro
