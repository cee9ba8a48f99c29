// What the narration, the magic scene, the award and the rewards screen do to the status bars of a map.

#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/IAPShop/IAPList.h"
#include "templates/PlayedBranch.h"
#include "templates/Template22/Template22Play.h"
#include "templates/Template51/Template51Play.h"
#include "templates/Template57/Template57Play.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Values = std::pair<double, double>;

// Puts a map with two status bars in front of the played scene, since the bars belong to a map.
// Its `Play` hides the one of `PlayedBranch` and enters the scene through a link, as a player
// would.
template <class Kind>
struct SceneWithBars : PlayedBranch<Kind>
{
    using Base = PlayedBranch<Kind>;
    // Must differ from the scene ids of `PlayedBranch`.
    static constexpr int BRANCH_MAP = 20;

    SceneWithBars() { this->app_settings = Base::On("enable_custom_status_bar"); }

    /// Enters the scene from a map with the bars "food" and "joy", which both begin at 20 and never drain.
    void Play(int kind, const std::string& settings, const std::string& objects = "")
    {
        const auto bar = [](const char* id) {
            return Base::Object("status_bar", 55, Base::GREEN, {100, 700},
                                Setting("status_bar_id", id) + Setting("status_life", "0") +
                                    Setting("status_initial_value", "20"));
        };
        const std::string files = Base::Resources(this->files);
        const std::string link =
            Base::Object("gameplay_obj", 12, Base::RED, {500, 400}, "", Tag("link_scene_id", Base::PLAYED));
        // The old window is closed before the values are reset, and the new one opens after that,
        // so each round of a loop begins at 20 whatever the round before has saved.
        this->Leave();
        SavedData::Set("food", 20);
        SavedData::Set("joy", 20);
        this->Open(Base::Scene(Base::START, Base::FIRST, BRANCH_MAP) +
                   Base::Scene(Base::MAP, BRANCH_MAP, 0, "", bar("food") + bar("joy") + link, files) +
                   Base::Scene(kind, Base::PLAYED, Base::NEXT, settings, objects, files) +
                   Base::Scene(Base::ABOUT, Base::NEXT, BRANCH_MAP));
        // Hits the link, which lies at the same place on the map.
        this->Tap(Point{500, 400});
        // `SceneAfter` also points `scene` at the played scene. A failure here leaves only this
        // function, and the test goes on.
        ASSERT_EQ(this->SceneAfter(), Base::PLAYED);
    }
    static std::string Amount(const std::string& keyword, const std::string& bar, int amount)
    {
        return Markup::Items(keyword, {{"value", bar}, {"amount", std::to_string(amount)}});
    }
    static Values Bars()
    {
        // Reads the live bars, whereas `BarsAfterRestart` reads what was saved.
        return {GuiStatusBar::GetStatusBarByID("food")->value, GuiStatusBar::GetStatusBarByID("joy")->value};
    }
    Values BarsAfterRestart()
    {
        // Closes the window, so `scene` is null afterwards and a test has to call `Play` before it
        // goes on.
        this->Leave();
        this->Restart();
        return {SavedData::Get("food").Real(), SavedData::Get("joy").Real()};
    }
};

using StatusScenesNarration = SceneWithBars<Template22Play>;
using StatusScenesMagic = SceneWithBars<Template57Play>;
using StatusScenesAward = SceneWithBars<TemplatePlay>;
using StatusScenesRewards = SceneWithBars<Template51Play>;

} // namespace

TEST_F(StatusScenesNarration, SetsThemHoweverItEnds)
{
    const std::string keyword = "set_status_amount_on_end";
    for (const bool skips : {false, true}) {
        // With the skip button the timer is 60 s, far beyond the 5 s that `SceneAfter` waits, so
        // only the button can end the scene in time. The amount for "none" must change neither
        // bar.
        Play(22, On("skip_button") + Setting("timer", skips ? "60" : "2") + Amount(keyword, "none", 5) +
                     Amount(keyword, "food", 70) + Amount(keyword, "joy", 900));
        EXPECT_EQ(Bars(), Values(20, 20));
        if (skips)
            Tap(scene->btn_skip);
        EXPECT_EQ(SceneAfter(), NEXT);
        // 900 is cut to the full 100.
        EXPECT_EQ(Bars(), Values(70, 100));
        EXPECT_EQ(BarsAfterRestart(), Values(70, 100));
    }
}

TEST_F(StatusScenesMagic, ACardChangesThemWhenItIsPlacedAndWhenItIsTouched)
{
    const std::string slots = Object("target", 25, RED, {300, 400}) + Object("target", 25, RED, {600, 400});
    const std::string card = Amount("status_bar_increase_on_start", "food", 5) +
                             Amount("set_status_amount_on_start", "joy", 50) +
                             Amount("status_bar_increase", "food", 10);
    for (const bool once : {true, false}) {
        Play(57, "",
             slots + Object("gameplay_obj", 2, RED, {}, card + Setting("givi_award_once", once ? "1" : "0")) +
                 Object("gameplay_obj", 2, BLUE, {}));
        // Placing the card has added 5 to the food and set the joy to 50.
        EXPECT_EQ(Bars(), Values(25, 50));
        // The test does not rely on the order of the cards, so it finds the one with settings by
        // its bar.
        const auto& giver = scene->cards.at(scene->cards[0]->status_bar_id == "food" ? 0 : 1);
        Tap(giver->Position());
        Tap(giver->Position());
        // Two taps add 10 once, 25 + 10 = 35, or twice, 25 + 20 = 45.
        EXPECT_EQ(BarsAfterRestart(), Values(once ? 35 : 45, 50));
    }
}

TEST_F(StatusScenesMagic, ACardWithAPriceChangesThemOnlyOnceItIsBought)
{
    const std::string card =
        Object("target", 25, RED, {300, 400}) +
        Object("gameplay_obj", 2, RED, {},
               Setting("give_coins_on_click", "-30") + Amount("status_bar_increase_on_start", "food", 5) +
                   Amount("status_bar_increase", "food", 10) + Amount("set_status_amount", "joy", 60));
    Play(57, "", card);
    // The card lies on the only target. This tap must not buy it, and even the amount for its
    // start is held back.
    Tap(Point{300, 400});
    EXPECT_EQ(Bars(), Values(20, 20));
    window->gui_coins->ResetCoinPopUp();
    // Exactly the price.
    SavedData::coins = 30;
    Tap(Point{300, 400});
    EXPECT_EQ(SceneAfter(), NEXT);
    // The food gets the 10 for the purchase but not the 5 for the start: 20 + 10 = 30.
    EXPECT_EQ(BarsAfterRestart(), Values(30, 60));
}

TEST_F(StatusScenesAward, RaisesEachOnceAtItsEnd)
{
    Play(58, Setting("award_timeout", "1") + Amount("status_bar_increase", "food", 15) +
                 Amount("status_bar_increase", "joy", 30));
    EXPECT_EQ(Bars(), Values(20, 20));
    EXPECT_EQ(SceneAfter(), NEXT);
    // 20 + 15 and 20 + 30; an amount given twice would show here as 50 or 80.
    EXPECT_EQ(BarsAfterRestart(), Values(35, 50));
}

TEST_F(StatusScenesAward, AnImageThatABarLocksOffersMoreOfIt)
{
    using Offer = PopupStatusNotEnough;
    // The image asks for 50 food while the bar has 20. The long timeout keeps the award from
    // ending during the waits below.
    Play(58, Setting("award_timeout", "60"),
         Object("image", 0, RED, {500, 400},
                Amount("lock_with_status", "food", 50) +
                    Markup::Items("increase_status_popup_with_coins",
                                  {{"value_1", "res2"}, {"value_2", "food"}, {"value_3", "40"}})));
    SavedData::coins = 40;
    Tap(Point{500, 400});
    ASSERT_TRUE(Offer::obj.Lock()->IsVisible());
    Wait(1);
    // In this offer the button takes coins.
    Tap(Offer::obj.Lock()->btn_watch_ad);
    Wait(2);
    // 20 + 40 = 60, which is above the 50 that the image asks for, so the next tap brings no
    // offer.
    EXPECT_EQ(Bars(), Values(60, 20));
    EXPECT_EQ(SavedData::coins, 0);
    Tap(Point{500, 400});
    EXPECT_FALSE(Offer::obj.Lock()->IsVisible());
}

TEST_F(StatusScenesRewards, AVideoCardRaisesOneUnlessTheScreenHidesThem)
{
    for (const bool hides : {false, true}) {
        SavedData::experience = 5;
        Play(51,
             Amount("status_bar_increase", "joy", 25) + Setting("disable_status_bars", hides ? "1" : "0"));
        EXPECT_EQ(GuiStatusBar::state == GuiStatusBar::STATE_DISABLED, hides);
        scene->show_video_ad = true;
        IAPList::ads_enabled = false; // the card then pays without a video
        // Allows 12 s instead of the usual 5 for the screen to reach its rewards.
        ASSERT_TRUE(Await(
            [&] { return scene->local_state == Template51Play::LocalState::STAT_COLLECT_REWARDS; }, 12));
        Tap(scene->reward_video_ad->Position());
        // Hidden bars keep their 20 even though the card is tapped; otherwise the joy becomes 20 +
        // 25 = 45.
        EXPECT_EQ(BarsAfterRestart(), Values(20, hides ? 20 : 45));
    }
}

} // namespace Velm::Kivoro
