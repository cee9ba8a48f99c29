/*
 * Builds small shuffle scenes as strings, plays them with simulated taps and time, and checks how
 * the cups move, where a pick leads and what a continue restores. Play puts a new scene in place,
 * and the tests then read the state of that live scene directly. A pick counts once the shuffle
 * state says that the target is hidden. WatchSwaps records the swaps and returns at that moment,
 * so it stands before the picks in scenes that swap.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template46/Template46Play.h"

#include <cmath>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template46Test : PlayedBranch<Template46Play>
{
    static std::string Cup(Point at, const std::string& settings = "")
    {
        return Object("gameplay_obj", 31, RED, at, settings, Tag("scale_x", 2) + Tag("scale_y", 2));
    }
    static std::string Target() { return Object("gameplay_obj", 25, GREEN, {9, 9}); }
    /// The middle one is right.
    static std::string Three(const std::string& first = "")
    {
        // A cup keeps its index in scene->cups while it travels, so the right one is number 1
        // after any number of swaps. Its 30 coins show that a pick was paid.
        return Target() + Cup({300, 400}, first) +
               Cup({500, 400}, On("correct_cup") + Setting("give_coins", "30")) + Cup({700, 400});
    }
    static std::string Swaps(int count, int speed = 60)
    {
        return Setting("shuffle_amount", std::to_string(count)) + Setting("cup_speed", std::to_string(speed));
    }

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(46, settings, objects);
    }
    bool Is(Template46Play::ShuffleState state) const { return scene->shuffle_state == state; }
    /// Returns the two cups of each swap until the child may pick.
    std::vector<std::set<int>> WatchSwaps()
    {
        // A set holds the pair without its order, so swapping cups 0 and 1 equals swapping 1 and 0
        // when neighbours are compared.
        std::vector<std::set<int>> swaps;
        bool was_swapping = false;
        // Runs at each poll and records a pair only when the state changes to swapping.
        // std::exchange hands back the previous poll's value, so a swap that lasts many polls is
        // stored once. If swapping is already under way at the first poll, that swap is counted
        // too, because was_swapping starts as false.
        const auto watch = [&] {
            const bool is_swapping = Is(Template46Play::STAT_SHUFLING);
            if (!std::exchange(was_swapping, is_swapping) && is_swapping)
                swaps.push_back({scene->random_cup, scene->random_cup2});
            return Is(Template46Play::STAT_TARGET_HIDDEN);
        };
        EXPECT_TRUE(Await(watch, 20));
        return swaps;
    }
    void Pick(int cup) { Tap(scene->cups[cup]->Position()); }
    void PickWronglyAndContinue()
    {
        Pick(0);
        Continue();
    }
};

TEST_F(Template46Test, SwapsNeverRepeatAndTheLastMovesTheRightCup)
{
    // A negative amount must act like 0: for -3, std::max(count, 0) expects an empty list of
    // swaps.
    for (const int count : {-3, 0, 1, 12}) {
        Play(Swaps(count, 20), Three());
        const auto swaps = WatchSwaps();
        ASSERT_EQ(std::ssize(swaps), std::max(count, 0));
        EXPECT_EQ(std::ranges::adjacent_find(swaps), swaps.end());
        EXPECT_TRUE(swaps.empty() || swaps.back().contains(1));
        // Compared exactly, so each cup must end on one of the three starting places. A cup left
        // slightly off, or two on one place, would change the set.
        std::set<double> xs;
        for (const auto& cup : scene->cups) {
            xs.insert(cup->X());
            EXPECT_EQ(cup->Y(), 400);
        }
        EXPECT_EQ(xs, (std::set<double>{300, 500, 700}));
    }
}

TEST_F(Template46Test, CupsKeepToTheirArcAlsoBeyondTheLeftBorder)
{
    // The cups are 300 apart, so they circle around the middle (-100, 400) with a radius of 150.
    // The top of the arc is therefore at y 400 - 150 = 250, and cup 0 ends where cup 1 stood, at x
    // 50.
    Play(Swaps(1, 10), Target() + Cup({-250, 400}) + Cup({50, 400}));
    double highest = 400;
    // The scene must already be swapping when Play returns. Otherwise the loop is skipped, highest
    // stays 400 and the check below fails.
    while (Is(Template46Play::STAT_SHUFLING)) {
        for (const auto& cup : scene->cups) {
            ASSERT_NEAR(std::hypot(cup->X() + 100, cup->Y() - 400), 150, 0.01);
            highest = std::min(highest, cup->Y());
        }
        Frames();
    }
    EXPECT_NEAR(highest, 250, 1);
    EXPECT_EQ(scene->cups[0]->X(), 50);
}

TEST_F(Template46Test, TheRightCupLiftsOffTheTargetAndWins)
{
    Play(Swaps(3, 20), Three());
    Pick(1);
    WatchSwaps();
    Wait(0.3);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED) << "a tap during the swaps is forgotten";
    EXPECT_FALSE(scene->target->IsVisible());

    const auto cup = scene->cups[1];
    Hold(cup->Position());
    EXPECT_EQ(SavedData::coins, 30) << "before the finger lifts";
    EXPECT_TRUE(scene->target->IsVisible());
    // The target lies 30 below the row of cups at y 400, and the cup rises 90, from 400 to 310.
    EXPECT_EQ(scene->target->Position(), (Point{cup->X(), 430}));
    EXPECT_TRUE(Await([&] { return cup->Y() == 310; }, 1));
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template46Test, ARandomTargetIsShownUnderItsCupBeforeTheSwaps)
{
    // The target may be under either cup here, so the test asks the scene which one is right
    // instead of assuming an index.
    Play(On("random_target_position") + Swaps(1, 1), Cup({300, 400}) + Cup({500, 400}) + Target());
    const auto cup = scene->cups[scene->correct_cup_numb];
    EXPECT_TRUE(Await([&] { return cup->Y() == 310; })) << "even the slowest cup lifts";
    EXPECT_TRUE(scene->target->IsVisible());
    EXPECT_EQ(scene->target->Position(), (Point{cup->X(), 430}));
    // The target comes last in the document, yet it must have the lower index in the container, or
    // it would be drawn over its cup.
    EXPECT_LT(scene->obj_cont->IndexOf(scene->target.Get()), scene->obj_cont->IndexOf(cup.Get()));
    EXPECT_TRUE(Await([&] { return Is(Template46Play::STAT_SHUFLING); }));
}

TEST_F(Template46Test, AWrongCupLosesOrFollowsItsLink)
{
    const struct
    {
        std::string scene, cup;
        int next;
    } cases[] = {{"", "", PLAYED},
                 {Setting("scene_link_on_failure", To(OTHER)), "", OTHER},
                 {On("show_popup_to_continue"), Setting("scene_link", To(OTHER)), OTHER}};
    // The settings in c.cup go to cup 0, the wrong one that is picked. In the last row its own
    // link wins over the popup, so no continue is needed.
    for (const auto& c : cases) {
        Play(c.scene + Swaps(0), Three(c.cup));
        // Keeps the old scene for comparison: even where the branch ends at PLAYED, another scene
        // object must have taken its place.
        const auto before = scene;
        Pick(0);
        Pick(1);
        EXPECT_EQ(SceneAfter(), c.next);
        EXPECT_NE(scene, before);
        EXPECT_EQ(SavedData::coins, 0) << "only the first pick counts";
    }
}

TEST_F(Template46Test, AWrongCupLiftsAlone)
{
    Play(Swaps(1), Three());
    WatchSwaps();
    Pick(0);
    EXPECT_TRUE(Await([&] { return scene->cups[0]->IsLifting(); }, 1));
    EXPECT_FALSE(scene->cups[1]->IsLifting() || scene->target->IsVisible());
}

TEST_F(Template46Test, AfterAContinueTheChildPicksAgain)
{
    Play(On("show_popup_to_continue") + Swaps(0), Three());
    for (int i = 0; i < 2; i++) {
        PickWronglyAndContinue();
        Wait(0.5); // taps are forgotten until the wrong cup has landed
    }
    Pick(1);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template46Test, AfterAContinueItCanShowTheTargetAndShuffleAgainWithAHint)
{
    Play(On("show_popup_to_continue") + On("shuffle_on_wrong") + On("show_hint_for_hidden") +
             Setting("show_hint_time", "1") + Swaps(2, 20),
         Three());
    WatchSwaps();
    EXPECT_FALSE(Await([&] { return bool(scene->hint->activeAnimation); }, 2)) << "in the first series";
    PickWronglyAndContinue();
    EXPECT_TRUE(Await([&] { return scene->target->IsVisible() && scene->cups[1]->IsLifting(); }));
    // The state can still be the one that ends WatchSwaps, which would then return an empty list
    // at once. Waiting for the first swap avoids that, and WatchSwaps still counts the swap in
    // progress.
    Await([&] { return Is(Template46Play::STAT_SHUFLING); });
    EXPECT_EQ(WatchSwaps().size(), 2u);
    ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
    // Tapping where the hint is shown must win, which proves that it points at the right cup.
    Tap(scene->hint->activeAnimation->Position());
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template46Test, ATapDuringTheFreezeIsNotTheChoiceAfterAContinue)
{
    Play(Swaps(0) + On("shuffle_on_wrong") + On("show_popup_to_continue"), Three());
    WatchSwaps();
    Pick(0);
    // Cup 2 is wrong as well. Were this tap kept until after the continue, it would lose again
    // before cup 1 is picked.
    Pick(2);
    Continue();
    Wait(5);
    Pick(1);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template46Test, AnEndlessAppearAnimationIsNotWaitedFor)
{
    // These three values make an animation that has no end. If the scene waited for it, the swap
    // would not come before WatchSwaps gives up.
    for (const std::string& endless : {Item("repeat", "0"), Item("repeat", "-1"), Item("speed", "0")}) {
        SCOPED_TRACE(endless);
        Play(Swaps(1), Three(Setting("appear_ani", "fade", "keyword", endless)));
        EXPECT_EQ(WatchSwaps().size(), 1u);
    }
}

TEST_F(Template46Test, TheClockEndsTheGameAndAContinueWindsItUp)
{
    Play(Setting("game_time", "2") + On("show_popup_to_continue") + Swaps(0),
         Three() + Object("timer", 62, 0, {400, 20}));
    // Nothing is picked before this, so the clock alone has stopped the game. The time must then
    // be back near the full 2, not at zero.
    Continue();
    EXPECT_NEAR(*scene->GameTime(), 2, 0.5);
    Pick(1);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template46Test, PlaysWithOneCupAndNoTargetAndGoesOnWithoutCups)
{
    // A single cup has no partner to swap with and counts as the right one.
    Play("", Cup({300, 400}));
    EXPECT_TRUE(WatchSwaps().empty());
    Pick(0);
    EXPECT_EQ(SceneAfter(), NEXT);

    // Without cups nobody can fail, so the branch must go to NEXT and not to the failure link.
    Play(Setting("scene_link_on_failure", To(OTHER)), Target());
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template46Test, SurvivesRoughPlay)
{
    Play(On("random_target_position") + On("shuffle_on_wrong") + On("show_popup_to_continue") +
             Setting("game_time", "9") + Swaps(2),
         Three() + Object("timer", 62, 0, {400, 20}));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
