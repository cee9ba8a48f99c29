/*
 * Checks which scene a TemplateSequence gives next, over small branches written as markup by each
 * test. Begin writes the branch behind a start scene 10, links the scenes backwards, builds the
 * sequence and takes the first step; Next, Exit, GoForward and GoBackward then move on from the
 * current scene, so the order of calls within a test matters. Results are compared as scene ids,
 * together with the stack of maps and the completed flag. Saved data, status bars and the random
 * seed are static state that decides which scenes may be entered.
 */
#include "framework/GamePlay/TemplateSequence.h"

#include "core/Math/XorRandom.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Object/PlayObj.h"

#include <gtest/gtest.h>
#include <set>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr int GAME = 20, REWARDS = 51;

struct TemplateSequenceTest : testing::Test, WrittenBranch
{
    /// The id of the first scene, after the start scene 10.
    int Begin(const std::string& scenes, const std::string& start_settings = "")
    {
        // The start scene always points to 11, so scene 11 has to exist for the usual first step.
        // The previous links are set on the written branch before a sequence uses it. A second
        // call replaces both branch and sequence, which lets one test try several layouts.
        Write(Scene(START, 10, 11, start_settings) + scenes);
        TemplateSequence::SetPreviousSceneLinks(*app);
        sequence = Make<TemplateSequence>(app);
        return Next();
    }
    // Zero stands for no scene, the same value that ends a chain in the markup.
    static int Id(const Ref<TemplateData>& scene) { return scene ? scene->scene_id : 0; }
    int Next(int id = 0, int redirect = 0, bool link = false)
    {
        return Id(sequence->GetNext(id, redirect, link));
    }
    std::vector<int> Stack() const
    {
        std::vector<int> ids;
        for (const auto& scene : sequence->map_stack)
            ids.push_back(scene->scene_id);
        return ids;
    }
    static void CollectTodaysBonus()
    {
        SavedData::Set("DaysInARow", 1);
        // Dividing by 86400 gives the number of the whole day, and adding one names tomorrow: a
        // time of 172805 gives day 2 and stores 3. Until then the daily bonus is not due.
        SavedData::Set("NextDay", int(Data::GetTime() / 86400) + 1);
    }
    /// What the random map 12 gives on many visits from the scene 11.
    std::set<int> Picks()
    {
        std::set<int> picks;
        // The fixed seed makes the forty draws repeatable, and the set drops repeats, so the
        // result is the group of scenes that can be picked at present.
        XorRandom::SetSeed(5);
        for (int i = 0; i < 40; i++)
            picks.insert(Next(12));
        return picks;
    }
    static Ref<PlayStatusBar> Food(double value)
    {
        const auto bar = Make<PlayStatusBar>();
        bar->id = "food";
        bar->value = value;
        // The list is replaced, leaving food as the only bar. The caller keeps the returned
        // reference to change the value between two rounds of picks.
        GuiStatusBar::status_bars = {bar};
        return bar;
    }

    Kept<decltype(GuiStatusBar::status_bars)> bars{GuiStatusBar::status_bars};
    const std::string RANDOM = Setting("random_branch", "1");
    Ref<TemplateSequence> sequence;
};

using Ids = std::vector<int>;

TEST_F(TemplateSequenceTest, FollowsTheChainAndTellsWhenItsLastSceneIsLeft)
{
    EXPECT_EQ(Begin(Scene(GAME, 11, 12) + Scene(GAME, 12, 13) + Scene(GAME, 13, 0)), 11);
    EXPECT_EQ(Stack(), Ids{10});
    // Id 99 is ignored, so the step from 11 follows the chain to 12. The later Next(11) leaves 13,
    // whose next id is 0, and that completes the branch even though a target was named.
    EXPECT_EQ(Next(99), 12) << "an unknown scene is none";
    EXPECT_EQ(Next(13, 11), 11) << "a redirect comes first";
    EXPECT_EQ(Next(13, 12, true), 13) << "unless a link was followed";
    EXPECT_FALSE(sequence->branch_completed);
    EXPECT_EQ(Next(11), 11);
    EXPECT_TRUE(sequence->branch_completed);
}

TEST_F(TemplateSequenceTest, ABranchOfOneSceneIsNotCompletedBeforeThatIsPlayed)
{
    EXPECT_EQ(Begin(Scene(GAME, 11, 0)), 11);
    EXPECT_FALSE(sequence->branch_completed);
    // Entering 11 from the start scene does not count as leaving it; only this step does, and with
    // nothing after 11 it falls back to 10.
    EXPECT_EQ(Next(), 10);
    EXPECT_TRUE(sequence->branch_completed);
}

TEST_F(TemplateSequenceTest, WithoutAStartSceneThereIsNowhereToGo)
{
    Write(Scene(GAME, 11, 0));
    // One branch has no start scene and the other is null; both must yield no scene from every
    // move. Begin is not used because it would write a start scene.
    for (const Ref<AppData>& branch : {app, Ref<AppData>()}) {
        sequence = Make<TemplateSequence>(branch);
        EXPECT_FALSE(sequence->GetNext() || sequence->Exit(true) || sequence->GoForward() ||
                     sequence->GoBackward());
    }
}

TEST_F(TemplateSequenceTest, TheStartSceneMayRedirectAndHasAnAboutSceneAside)
{
    const std::string scenes = Scene(GAME, 11, 0) + Scene(GAME, 12, 11) + Scene(ABOUT, 13, 0);
    // Scene 99 does not exist, so the start scene's own next id, 11, is taken; with 12 the
    // redirect holds, and 12 then counts as a start scene too.
    EXPECT_EQ(Begin(scenes, Setting("redirect_to_scene_on_entrance", "[scene_id:99]")), 11);
    EXPECT_EQ(Begin(scenes, Setting("redirect_to_scene_on_entrance", "[scene_id:12]")), 12);
    EXPECT_TRUE(app->GetTemplateById(12)->IsStart());

    EXPECT_EQ(Next(10), 10);
    EXPECT_EQ(Next(13), 13);
    EXPECT_EQ(Next(), 10);
    EXPECT_FALSE(sequence->branch_completed);
}

TEST_F(TemplateSequenceTest, MapsLieOnAStackThatExitsAndLinksUnwind)
{
    EXPECT_EQ(Begin(Scene(MAP, 11, 0, "", Link(12)) + Scene(MAP, 12, 0, "", Link(13)) + Scene(GAME, 13, 14) +
                    Scene(GAME, 14, 12)),
              11);
    // Leaving a map pushes it, so 11 and 12 come to lie above 10, while the current scene 13 is
    // not on the stack. Exit takes 12 off again, and a link to 11, which is still on the stack,
    // unwinds down to 10.
    Next(12);
    Next(13);
    EXPECT_EQ(Stack(), (Ids{10, 11, 12}));
    EXPECT_EQ(Id(sequence->Exit(true)), 12);
    Next(13);
    EXPECT_EQ(Next(11, 0, true), 11);
    EXPECT_EQ(Stack(), Ids{10});
    EXPECT_FALSE(sequence->branch_completed) << "a map is no end";

    EXPECT_EQ(Next(0, PlayObj::LINK_MORE_APPS_ID), PlayObj::LINK_MORE_APPS_ID);
    EXPECT_EQ(Stack(), Ids{10});

    Next(12);
    Next(13);
    Next();
    // The chain 13, 14 was entered at 13, so this exit restarts it there. The exits after it leave
    // the chain for the maps below, down to 10 and then to no scene.
    EXPECT_EQ(Id(sequence->Exit(false, 11, {"[scene_id:13]"})), 13) << "where the chain was entered";
    EXPECT_EQ(Id(sequence->Exit(true, 99)), 12) << "an unknown override";
    EXPECT_EQ(Id(sequence->Exit(true, 11)), 11);
    EXPECT_EQ(Stack(), Ids{10});
    EXPECT_EQ(Id(sequence->Exit(true)), 10);
    EXPECT_EQ(Id(sequence->Exit(true, 99)), 0);
}

TEST_F(TemplateSequenceTest, AMapThatAnExitLeadsToIsNotOpenedAgainByTheNextExit)
{
    Begin(Scene(MAP, 11, 0, "", Link(13)) + Scene(MAP, 12, 0) + Scene(GAME, 13, 0));
    Next(13);
    // The override leads to map 12 while 11 stays on the stack beneath it, so the second exit
    // gives 11 and not 12 once more.
    EXPECT_EQ(Id(sequence->Exit(true, 12)), 12);
    EXPECT_EQ(Id(sequence->Exit(true)), 11);
}

TEST_F(TemplateSequenceTest, AnEarnedLevelLeadsAnExitToTheRewards)
{
    Begin(Scene(GAME, 11, 12) + Scene(GAME, 12, 0) + Scene(REWARDS, 13, 0));
    Config::level_calc_type = Config::LEVEL_CALC_EXPONENTIAL;
    Config::exp_increment = 1.5;
    app->level_up_score = 15;
    // At level 2 the threshold is 33: 32 is one short and 33 is enough. The exit then gives the
    // rewards scene 13 first, and the scene that was asked for, 12, comes on the following step.
    SavedData::level = 2; // 15, 22, 33
    SavedData::experience = 32;
    EXPECT_FALSE(sequence->WillReachLevel());
    SavedData::experience = 33;
    EXPECT_EQ(Id(sequence->Exit(true, 12)), 13);
    EXPECT_EQ(Stack(), Ids{10});
    EXPECT_EQ(Next(), 12);
}

TEST_F(TemplateSequenceTest, PassesOverWhatMustNotShowAndEndsRingsOfIt)
{
    const std::string bonus = Scene(GAME, 11, 12) + Scene(DAILY_BONUS, 12, 13);
    Begin(bonus + Scene(GAME, 13, 0));
    EXPECT_EQ(Next(), 12) << "it is due";

    CollectTodaysBonus();
    const struct
    {
        std::string rest;
        int next;
        // The first case passes over 12 and 13 and lands on 14. In the second nothing playable is
        // left, so the step returns to 10 and completes the branch. The third runs 12, 13, 14 and
        // back to 12, and the search has to stop there instead of circling.
        bool completed;
    } cases[] = {{Scene(PROMO, 13, 14) + Scene(GAME, 14, 0), 14, false},
                 {Scene(DOUBLE_COINS, 13, 0), 10, true},
                 {Scene(PROMO, 13, 14) + Scene(DOUBLE_COINS, 14, 12), 10, true}};
    for (const auto& each : cases) {
        Begin(bonus + each.rest);
        EXPECT_EQ(Next(), each.next) << each.rest;
        EXPECT_EQ(sequence->branch_completed, each.completed) << each.rest;
    }
}

TEST_F(TemplateSequenceTest, ArrowsStepOverBonusesThatAreNotDue)
{
    CollectTodaysBonus();
    Begin(Scene(GAME, 11, 12) + Scene(DAILY_BONUS, 12, 13) + Scene(GAME, 13, 14) +
          Scene(DAILY_BONUS, 14, 15) + Scene(DAILY_BONUS, 15, 14));
    EXPECT_EQ(Id(sequence->GoForward()), 13);
    // Scenes 14 and 15 point at each other and neither is due, so the arrow stays on 13. Going
    // back passes over 12 in the same way.
    EXPECT_EQ(Id(sequence->GoForward()), 13) << "only a ring lies ahead";
    EXPECT_EQ(Id(sequence->GoBackward()), 11);
}

TEST_F(TemplateSequenceTest, AChainCountsMoreThanAMapAndALaterSceneMoreThanAnEarlier)
{
    Begin(Scene(GAME, 11, 14) + Scene(GAME, 12, 14) + Scene(MAP, 13, 0, "", Link(14) + Link(15)) +
          Scene(GAME, 14, 0) + Scene(GAME, 15, 0));
    // Scene 14 is reached from 11, 12 and the map 13. The chains outrank the map although it comes
    // last, and of the two chains the later one, 12, wins. Only the map leads to 15, so there it
    // is used.
    EXPECT_EQ(app->GetTemplateById(14)->prev_scene_id, 12);
    EXPECT_EQ(app->GetTemplateById(15)->prev_scene_id, 13);
}

TEST_F(TemplateSequenceTest, ARandomMapNeverPicksTwiceInARowAndHandsOnItsHomeButton)
{
    Begin(Scene(GAME, 11, 12) +
          Scene(MAP, 12, 0, RANDOM + Setting("override_home_button", "[scene_id:11]"),
                Link(13) + Link(14) + Link(15)) +
          Scene(GAME, 13, 0) + Scene(GAME, 14, 0) + Scene(GAME, 15, 0));
    EXPECT_EQ(Picks(), (std::set{13, 14, 15}));
    for (int i = 0; i < 20; i++) {
        // The last pick has to be read before Next, which stores the new one under the same key.
        const int last = SavedData::GetInt("random_branch_scene_id_12_last_scene");
        EXPECT_NE(Next(12), last);
    }
    EXPECT_EQ(sequence->override_branches_home_button, 11);
    EXPECT_EQ(Id(sequence->random_branch_template), 12);
    // Passing through the random map leaves no trace on the stack; it is remembered in
    // random_branch_template instead.
    EXPECT_EQ(Stack(), Ids{10});
}

TEST_F(TemplateSequenceTest, ARandomMapLeavesOutWhatIsLocked)
{
    const std::string waits = Tag("settings", Setting("unlock_scene", "[scene_id:11]")) + Tag("lock_obj", "");
    const std::string hungry =
        Tag("settings", Setting("lock_with_status", "food", "value", Item("amount", "50")));
    Begin(Scene(GAME, 11, 12) + Scene(MAP, 12, 0, RANDOM, Link(13) + Link(14, waits) + Link(15, hungry)) +
          Scene(GAME, 13, 0) + Scene(GAME, 14, 0) + Scene(GAME, 15, 0));
    // At 50 the bar does not exceed the required amount of 50, so 15 stays locked, and 14 waits
    // for scene 11 to be completed. With 13 alone left, the rule against repeats gives way. At 51,
    // and with the key for 11 saved, all three are open.
    const Ref<PlayStatusBar> bar = Food(50);
    EXPECT_EQ(Picks(), std::set{13}) << "the last pick again, for want of another";

    bar->value = 51;
    SavedData::Set(SceneLockManager::LevelLockKey(SceneLockManager::CompletionKey(11)), "true");
    EXPECT_EQ(Picks(), (std::set{13, 14, 15}));
}

TEST_F(TemplateSequenceTest, ARandomMapLeavesOutWhatACompletedSceneHidesOrLocks)
{
    const auto after_11 = [](int link, const std::string& action) {
        const std::string row =
            Setting("action_on_scene_complete", "[scene_id:11]", "value", Item("second_value", action));
        return Link(link, Tag("img_id", "res" + std::to_string(link)) + Tag("settings", row));
    };
    for (int id = 13; id <= 16; id++)
        List(id, std::to_string(id) + ".png")->SetBitmapData(Make<Picture>(8, 8, 0xFFFF0000));
    Begin(Scene(GAME, 11, 12) +
          Scene(MAP, 12, 0, RANDOM,
                after_11(13, "show") + after_11(14, "unlock") + after_11(15, "hide") + after_11(16, "lock")) +
          Scene(GAME, 13, 0) + Scene(GAME, 14, 0) + Scene(GAME, 15, 0) + Scene(GAME, 16, 0));
    SceneLockManager::Init(app);
    // Before scene 11 is completed, links waiting for show or unlock are out, and those waiting
    // for hide or lock are in. CheckScene reverses both pairs. Init has to come after Begin, which
    // writes the branch it is given.
    EXPECT_EQ(Picks(), (std::set{15, 16}));
    SceneLockManager::CheckScene(app->GetTemplateById(11));
    EXPECT_EQ(Picks(), (std::set{13, 14}));
}

TEST_F(TemplateSequenceTest, OnARandomMapStatusBarsHideLinksAndShowPicturesThatLeadElsewhere)
{
    const auto when_fed = [](const std::string& action) {
        return Markup::Items("show_or_hide_on_stat",
                             {{"status_id", "food"}, {"action", action}, {"value", "60"}});
    };
    const std::string picture =
        Tag("object", Tag("type", "image") +
                          Tag("settings", when_fed("Show") + Setting("scene_link", "[scene_id:16]")));
    Begin(Scene(GAME, 11, 12) +
          Scene(MAP, 12, 0, RANDOM,
                Link(13) + Link(14) + Link(15, Tag("settings", when_fed("Show"))) + picture) +
          Scene(GAME, 13, 0) + Scene(GAME, 14, 0) + Scene(GAME, 15, 0) + Scene(GAME, 16, 0));
    const Ref<PlayStatusBar> bar = Food(60);
    // Show needs a value above 60, so at exactly 60 both link 15 and the picture are left out. At
    // 61 the picture counts as a candidate through its scene_link to 16, although it is no link
    // object.
    EXPECT_EQ(Picks(), (std::set{13, 14}));
    bar->value = 61;
    EXPECT_EQ(Picks(), (std::set{13, 14, 15, 16}));
}

TEST_F(TemplateSequenceTest, RandomMapsWithNothingToPickOrInARingPlayThemselves)
{
    EXPECT_EQ(Begin(Scene(MAP, 11, 0, RANDOM)), 11);
    // Maps 12 and 13 pick only each other, so resolving the choice would never end; the map that
    // was asked for is given itself.
    Begin(Scene(GAME, 11, 0) + Scene(MAP, 12, 0, RANDOM, Link(13)) + Scene(MAP, 13, 0, RANDOM, Link(12)));
    EXPECT_EQ(Next(12), 12);
}

} // namespace
