/*
 * Tries the counter of coins and experience, and the pop-up that rewards a new level. Gains given
 * with a point fly to the display and are shown when they land, so the tests call Play to let
 * frames pass between a gain and its check. Levels, coins and experience live in the static
 * SavedData, which the display and the pop-up both use. The last tests end the run in the middle
 * of a reward and check what the store still holds.
 */
#include "data/ObjectAlign.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "framework/Progress.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

// Reads what the player would see, so that a test can compare it with the balance in SavedData;
// the two differ while a coin is in flight.
struct GuiCoinsTest : Progress
{
    std::string Counter() const { return display->coin_actions->t_coins->Text(); }
    std::string Spent() const
    {
        return display->coin_actions->anim_remove->At(1).As<TextObj>()->t_text->Text();
    }
    // The bar is drawn by scaling its mask sideways, so this scale is the filled share, from 0.001
    // when empty to 1 when full.
    double Fill() const { return display->experience_actions->exp->exp_mask->ScaleX(); }
};

struct GuiCoinsLevelUp : Progress
{
    // The pop-up needs its display and the branch before it is used, so the scenes are written
    // first and Init comes last. Scene 35 holds an image between two gameplay objects, which makes
    // the position in the list differ from the count of stickers.
    GuiCoinsLevelUp()
    {
        const std::string sticker = Tag("object", Tag("type", "gameplay_obj"));
        Write(Scene(START, 10, 0) +
              Scene(35, 11, 0, "", sticker + Tag("object", Tag("type", "image")) + sticker));
        Config::level_up_enabled = true;
        pop_up->gui_coins = display;
        pop_up->Init(app);
    }
    // Updates the pop-up only while it is visible, so a hidden one keeps its state for the checks
    // that follow.
    void Step() override
    {
        if (pop_up->IsVisible())
            pop_up->Update(DT);
    }
    // Hides the pop-up left from an earlier level, then raises the level by hand. new_level
    // answers true once and false after that, so asking again before Show must find nothing new. A
    // failed ASSERT leaves this method alone, not the test that called it.
    void Reach(int level)
    {
        pop_up->Hide();
        SavedData::level = level;
        ASSERT_TRUE(pop_up->new_level());
        ASSERT_FALSE(pop_up->new_level());
        pop_up->Show();
    }

    Ref<PopupLevelUp> pop_up = Place<PopupLevelUp>("PopupLevelUp");
};

} // namespace

TEST_F(GuiCoinsTest, TheNeedIsCutAtEachLevel)
{
    // Each need is one and a half times the one before, cut to a whole number before the next
    // step: 225 gives 337, and 337 gives 505. Cutting only at the end would give 759 instead of
    // 757 at level 5.
    const int NEEDS[] = {100, 150, 225, 337, 505, 757, 1135, 1702};
    for (int level = 0; level < 8; level++)
        EXPECT_EQ(GuiCoins::ExpToLevel(100, level), NEEDS[level]);
    // A base of zero still needs one point, so a level can't be free.
    EXPECT_EQ(GuiCoins::ExpToLevel(0, 3), 1);
    Config::level_calc_type = Config::LEVEL_CALC_LINEAR;
    Config::exp_increment = 10;
    // The linear rule adds the increment once per level: 100 + 3 * 10 = 130.
    EXPECT_EQ(GuiCoins::ExpToLevel(100, 3), 130);
}

TEST_F(GuiCoinsTest, OneLevelIsGainedAtATime)
{
    // An empty bar keeps a sliver of scale rather than zero.
    EXPECT_EQ(Fill(), 0.001);
    display->AddExperience(500);
    // A gain of nothing, or less, must not launch a star even when a point is given.
    for (const int nothing : {0, -5})
        display->AddExperience(nothing, Point{500, 500});
    EXPECT_TRUE(display->things.empty());
    // 400 points are left against a need of 150, and the bar stops at full instead of growing past
    // its frame.
    EXPECT_EQ(Fill(), 1);
    // Each pass checks first and calculates after. AddExperience has already taken 100 from 500,
    // then come 400 - 150 = 250 and 250 - 225 = 25. The last pair repeats because 25 is short of
    // 337, so another calculation changes nothing.
    for (const auto& [level, left] : {std::pair{1, 400}, {2, 250}, {3, 25}, {3, 25}}) {
        EXPECT_EQ(SavedData::level, level);
        EXPECT_EQ(SavedData::experience, left);
        display->CalculateExp();
    }
    EXPECT_EQ(display->experience_actions->exp->t_level->Text(), "3");
    EXPECT_DOUBLE_EQ(Fill(), 25.0 / 337);
}

TEST_F(GuiCoinsTest, WithARewardsSceneAFullBarShowsItsBadge)
{
    Config::level_screen_pop_up = false;
    display->Show(true, 100);
    const ExperienceActions& actions = *display->experience_actions;
    // With the level pop-up switched off, Show picks the state in which a full bar waits to be
    // tapped.
    EXPECT_EQ(display->state, GuiCoins::STAT_LEVEL_TEMPLATE);
    display->AddExperience(100, Point{500, 500});
    EXPECT_FALSE(actions.CheckTouch(On(*actions.exp))) << "the star still flies";
    Play(60);
    EXPECT_TRUE(actions.CheckTouch(On(*actions.exp)));
    EXPECT_EQ(actions.reward_notification->t_reward_count->Text(), "!");
    // The 100 points meet the need of level 0, yet the level stays until the player acts on the
    // badge.
    EXPECT_EQ(SavedData::level, 0);
}

TEST_F(GuiCoinsTest, TheBalanceRisesAtOnceAndTheCounterOnLanding)
{
    const Point counter = Middle(*display->coin_actions->Coin());
    // The offset is 700 long, as 420 and 560 are the sides of a 3-4-5 triangle, and that takes 60
    // frames.
    const Ref<GuiCoin> coin = display->AddCoins(20, counter + Point{420, 560}); // a second away
    EXPECT_EQ(SavedData::coins, 20);
    Play(30);
    EXPECT_NEAR(coin->ToStage({}).x, counter.x + 210, 0.01);
    // Halfway through, x has covered half its way but y only a quarter: 140 of 560, which leaves
    // 420. The path is a curve, not a straight line.
    EXPECT_NEAR(coin->ToStage({}).y, counter.y + 420, 0.01);
    display->Show(true, 100); // the next scene
    EXPECT_EQ(Counter(), "0");
    // The change of scene takes the coin off the stage, but its flight still counts as unfinished,
    // so its value isn't lost.
    EXPECT_FALSE(coin->IsOnStage() || display->CoinsAnimationFinished());
    Play(31);
    EXPECT_EQ(Counter(), "20");
    EXPECT_TRUE(display->things.empty());
}

TEST_F(GuiCoinsTest, WhatLandsTogetherIsCountedTogether)
{
    // Both coins start from one point and so arrive in the same frame; the label must read their
    // sum, not the value of the last one.
    display->AddCoins(10, Point{500, 500});
    display->AddCoins(20, Point{500, 500});
    Play(60);
    EXPECT_EQ(Counter(), "30");
    EXPECT_EQ(display->coin_actions->anim_add->At(1).As<TextObj>()->t_text->Text(), "30");
}

TEST_F(GuiCoinsTest, EachStarThatLandsMayRaiseALevel)
{
    display->AddExperience(150, Point{500, 500});
    display->AddExperience(150, Point{500, 500});
    Play(60);
    // Each landing calculates once, so two stars give two levels: 300 - 100 - 150 = 50. One
    // calculation for both would stop at level 1 with 200 left.
    EXPECT_EQ(std::pair(SavedData::level, SavedData::experience), std::pair(2, 50));
}

TEST_F(GuiCoinsTest, NoMoreIsSpentOrShownThanThereIs)
{
    display->AddCoins(20);
    // Spending 50 out of 20 takes only the 20 that are there, and no coin flies for a loss, so the
    // result is null.
    EXPECT_FALSE(display->AddCoins(-50, Point{1, 1}));
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_EQ(Spent(), "-20");
    display->AddCoins(-5);
    EXPECT_EQ(Spent(), "0");

    display->AddCoins(100, Point{500, 500});
    // Spends while the 100 are still in the air. The balance allows it because it rose at once,
    // and the landing must then show 30, not put 100 back on the counter.
    display->AddCoins(-70);
    Play(60);
    EXPECT_EQ(Counter(), "30");
}

TEST_F(GuiCoinsTest, RecordsGainsAlone)
{
    display->AddCoins(5);
    display->StartRecordingCoins();
    display->AddCoins(0);
    display->AddCoins(-2);
    // Neither zero nor a loss marks the recording as begun; the first real gain does.
    EXPECT_FALSE(SavedData::coins_recorded);
    display->AddCoins(7, Point{});
    display->AddCoins(3);
    // Gains with and without a flight are both recorded, 7 + 3, while the 5 from before the start
    // are not.
    EXPECT_EQ(display->GetRecordedCoins(), 10);
    EXPECT_TRUE(SavedData::coins_recorded);
    display->DisableRecordingCoins();
    display->AddCoins(3);
    EXPECT_FALSE(SavedData::coins_recorded || display->GetRecordedCoins());
}

TEST_F(GuiCoinsTest, StandsWhereTheBranchWants)
{
    // These four are static, so a value changed here would reach beyond this test's own display.
    const Kept custom(Config::custom_ui);
    const Kept border(Data::border_x);
    const Kept pos(GuiCoins::custom_coin_pos);
    const Kept alignment(GuiCoins::coins_alignment);
    EXPECT_EQ(display->coin_actions->ToStage({}), (Point{415, 3.75}));
    Config::level_up_enabled = false;
    display->Show(false, 100);
    EXPECT_FALSE(display->IsVisible() || display->CheckTouch(On(*display->coin_actions->t_coins)));

    Config::custom_ui = true;
    Data::border_x = 171;
    GuiCoins::custom_coin_pos = Point{120, 600};
    GuiCoins::coins_alignment = ObjectAlign::ALIGN_LEFT;
    display->Show(true, 100);
    // The left alignment takes the border off the wanted x: 120 - 171 = -51. The height is used as
    // given.
    EXPECT_EQ(display->coin_actions->ToStage({}), (Point{-51, 600}));
    EXPECT_NEAR((display->coins->ToStage({}) - Middle(*display->coin_actions->Coin())).Length(), 0, 0.01);
    display->Show(true, 100, true);
    // With the third argument set, the branch's own position is passed over and the usual height
    // of 3.75 returns.
    EXPECT_EQ(display->coin_actions->ToStage({}), (Point{515, 3.75}));
}

TEST_F(GuiCoinsTest, ABranchMayHaveItsOwnCoin)
{
    const Ref<Container> holder = display->coin_actions->Coin();
    GuiCoins::SetCustomCoinRes(Paint(1, 376, 200));
    display->Show(true, 100);
    ASSERT_EQ(holder->Count(), 2);
    EXPECT_FALSE(holder->First()->IsVisible());
    // The picture of 376 by 200 is halved to 188 by 100 and centred sideways, from -94 to 94. Its
    // top is at -42, not -50, so it hangs 8 below the middle.
    EXPECT_EQ(holder->At(1)->BoundsIn(holder.Get()), (Rect{-94, -42, 188, 100}));
    EXPECT_TRUE(display->AddCoins(1, Point{})->image_obj);

    GuiCoins::ResetCustomCoinRes();
    // The built-in coin was only hidden, so the reset can bring it back at once without another
    // Show.
    EXPECT_TRUE(holder->Count() == 1 && holder->First()->IsVisible());
    EXPECT_FALSE(display->AddCoins(1, Point{})->image_obj);
}

TEST_F(GuiCoinsTest, TheOfferOfMoreStaysHiddenUnlessSwitchedOn)
{
    const Ref<CoinsPopUp> offer = display->pop_up_get_coins;
    EXPECT_TRUE(display->CheckTouch(On(*display->coin_actions->t_coins)));
    EXPECT_EQ(PopUpBase::active_popup, offer.Get());
    // The tap makes the offer active, but while it is switched off it neither appears nor swallows
    // touches meant for the game.
    EXPECT_FALSE(offer->IsVisible() || PopUpBase::CheckTouchActive(At({5, 5})));

    offer->ads_quibbo = true;
    display->NotEnoughCoins();
    Play(30);
    EXPECT_TRUE(offer->isShowing() && offer->CurrentLabel() == "visible");
    EXPECT_TRUE(PopUpBase::CheckTouchActive(At({5, 5})));
    Play(12);
    EXPECT_FALSE(offer->isActive() || offer->IsOnStage());

    Config::editor_mode = true; // where a video counts as watched
    display->NotEnoughCoins();
    Play(30);
    PopUpBase::CheckTouchActive(On(*offer->btn_get_coins));
    Play(30);
    // Hide during the thanks must not cut them short: the label stays, and the pop-up leaves by
    // itself later.
    offer->Hide();
    EXPECT_EQ(offer->CurrentLabel(), "got_coins");
    Play(100);
    EXPECT_FALSE(offer->isActive() || offer->IsOnStage());
}

TEST_F(GuiCoinsLevelUp, OffersAStickerWhileThereIsOne)
{
    Reach(1);
    Play(20);
    pop_up->CheckTouch(At({20, 700})); // too early
    Play(100);
    EXPECT_EQ(pop_up->FrameLabel(), "hold");
    EXPECT_TRUE(pop_up->CheckTouch(On(*pop_up->btn_collect)));
    Play(40);
    EXPECT_EQ(pop_up->state, PopupLevelUp::STAT_COLLECT);

    Reach(2);
    Play(60);
    // The result is false although the pop-up goes on to close, so it can't be taken as a sign
    // that the tap did nothing.
    EXPECT_FALSE(pop_up->CheckTouch(At({20, 700})));
    Play(40);
    EXPECT_EQ(pop_up->state, PopupLevelUp::STAT_CLOSE);
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(GuiCoinsLevelUp, PaysItsBonusOnceHoweverManyFingersAsk)
{
    Reach(4);
    EXPECT_EQ(pop_up->t_level->t_text->Text(), "4");
    Play(60);
    pop_up->CheckTouch(On(*pop_up->btn_collect));
    pop_up->CheckTouch(On(*pop_up->btn_close_popup));
    Play(12);
    pop_up->CheckTouch(At({20, 700})); // while the coin flies
    Play(60);
    EXPECT_EQ(pop_up->state, PopupLevelUp::STAT_CLOSE);
    // Three taps, on two buttons and beside them, pay one bonus of 100.
    EXPECT_EQ(SavedData::coins, 100);

    Reach(5);
    Play(100);
    EXPECT_EQ(pop_up->FrameLabel(), "hold") << "that last tap was not for this level";
}

TEST_F(GuiCoinsLevelUp, AKillLeavesTheExperienceOrTheLevel)
{
    display->AddExperience(90);
    SavedData::Save();
    for (const bool noticed : {false, true}) {
        KilledAfter([&] {
            display->AddExperience(30);
            if (noticed)
                pop_up->new_level();
        });
        EXPECT_EQ(SavedData::level, noticed ? 1 : 0);
        // 90 + 30 passes the need of 100, which makes level 1 with 20 left. Until new_level is
        // asked this is only in memory, so a kill brings back the saved 90 at level 0; asking it
        // saves level and remainder together.
        EXPECT_EQ(SavedData::experience, noticed ? 20 : 90);
    }
}

TEST_F(GuiCoinsLevelUp, AKillLeavesTheBonusOwedOrPaid)
{
    enum Moment
    {
        UNNOTICED, // as when the star lands while the player is leaving
        SHOWN,
        TAKEN_UNSAVED,
        TAKEN
    };
    // Each round starts again from level 3 without coins, so that no bonus carries over from the
    // round before.
    for (const Moment moment : {UNNOTICED, SHOWN, TAKEN_UNSAVED, TAKEN}) {
        SavedData::level = 3;
        SavedData::coins = 0;
        SavedData::Set("level_collected", {}); // a store that knows only its level owes nothing
        pop_up->Init(app);
        ASSERT_FALSE(pop_up->new_level());
        SavedData::Save();
        KilledAfter([&] {
            // The level was set by hand, so the need must be worked out again before it is used as
            // the exact gain for one level.
            display->RecalcExpToLevel();
            display->AddExperience(display->exp_to_level);
            // The order of the condition matters: in the unnoticed case new_level must not be
            // called, as asking would use up the answer.
            if (moment >= SHOWN && pop_up->new_level())
                pop_up->Show();
            Play(60);
            if (moment >= TAKEN_UNSAVED)
                pop_up->CheckTouch(At({20, 700}));
            Play();
            // Without this save the level is still kept, as new_level saved it, but the bonus is
            // not, and it stays owed.
            if (moment != TAKEN_UNSAVED)
                SavedData::Save();
        });
        pop_up->Init(app);
        EXPECT_EQ(SavedData::level, 4) << moment;
        EXPECT_EQ(SavedData::coins, moment == TAKEN ? 100 : 0) << moment;
        // Either the coins are in the store or the level is reported again, never both and never
        // neither.
        EXPECT_EQ(pop_up->new_level(), moment != TAKEN) << moment;
    }
}
