/*
 * Runs status bars and the pop-up that sells status through frames and a clock that the tests
 * move. The fixture builds bars from XML, enters maps as a map scene would, and in Step carries
 * the pop-up's static requests to the bars and the coins. Values and times lie in SavedData
 * between bars, so a test can rebuild a bar and see what it makes of the time that has passed.
 */
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/Progress.h"

#include "runtime/loop/Clock.h"
#include "runtime/picture/Drawing.h"

#include <cmath>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

using Bar = PlayStatusBar;
using Offer = PopupStatusNotEnough;

// In milliseconds, like Clock::UnixMilliseconds.
constexpr double HOUR = 3'600'000;

struct StatusBars : Progress
{
    StatusBars()
    {
        // The numbers are the ids that Build names as res1 to res4. Image 4 is the icon of an
        // empty status, and the 120 by 20 of image 3 is the area that the fill test measures.
        Paint(1, 140, 40);
        Paint(2, 48, 72);
        Paint(3, 120, 20);
        Paint(4, 50, 50);
    }

    static Ref<Bar> Build(const std::string& id, const std::string& settings = "")
    {
        const auto part = [](const char* name, int image, const std::string& own) {
            return Tag(name, Tag("img_id", "res" + std::to_string(image)) + Tag("settings", own));
        };
        const auto bar = Make<Bar>();
        bar->Init(Xml::Read(Tag(
            "object", Tag("img_id", "res1") + Tag("pos_x", 800) + Tag("pos_y", 100) +
                          Tag("settings", Setting("status_bar_id", id) + settings) +
                          part("icon", 2, Setting("status_image_empty", "res4")) +
                          part("indicator", 3, Setting("code_ani", "fill", "keyword", Item("speed", "6"))))));
        return bar;
    }
    /// As a map does; gives the bar that is held then.
    static Ref<Bar> Enter(int map, const std::string& id, const std::string& settings = "")
    {
        GuiStatusBar::current_map_id = map;
        // A new bar starts from the value in SavedData, so the bars that are held are saved before
        // Build runs.
        GuiStatusBar::SaveAllWithForceUpdate();
        GuiStatusBar::AddStatusBar(Build(id, settings));
        GuiStatusBar::Finalize();
        // Looked up by id because the bar just built need not be the one that is kept: entering
        // the same map again gives the first bar, unless force_update is set.
        return GuiStatusBar::GetStatusBarByID(id);
    }

    /// What scene and window do about the pop-up, in their order.
    void Step() override
    {
        if (Offer::status_amount > 0) {
            // The request is cleared as it is read, so a gain counts once although this runs in
            // each frame. It is read before the pop-up's update and the price after it, so a sale
            // is paid in one frame and handed over in the next.
            const int amount = std::exchange(Offer::status_amount, 0);
            GuiStatusBar::AddStatus(amount, std::exchange(Offer::status_id, ""),
                                    Middle(*offer->btn_watch_ad));
        }
        Offer::Update(DT);
        // The price is cleared even when the coins don't cover it, so a refused sale isn't tried
        // again in a later frame.
        if (const int price = std::exchange(Offer::price, 0); price <= SavedData::coins)
            display->AddCoins(-price);
        GuiStatusBar::Update(DT);
    }
    // Offers 30 points for 30 coins, so a sale takes a bar from 50 to 80. The static fields are
    // set before Show.
    void OfferFood(int link = 0)
    {
        Offer::status_id = "food";
        Offer::status_increase = 30;
        Offer::link_to_scene = link;
        Offer::Show(false);
        offer->ShowPrice(30);
        offer->SetPicture(ResourceList::GetResource(2)->GetBitmap());
        Play(20);
    }

    // A life of 0 means that the bar doesn't drain, which keeps the numbers of a test exact.
    const std::string LASTING = Setting("status_life", "0");
    Ref<GuiStatusBar> container = Place<GuiStatusBar>("GuiStatusBar");
    Ref<Offer> offer = Place<Offer>("PopupStatusNotEnough");
};

} // namespace

TEST_F(StatusBars, AValueOnAThresholdKeepsTheState)
{
    const Ref<Bar> bar = Enter(1, "food", LASTING);
    // The bar starts at 50. Exactly 90 or 10 leaves the state as it was: 90 is medium when reached
    // from 50 but full when reached from 91, and 10 is still not enough after 9.
    const std::pair<int, int> STEPS[] = {
        {90, Bar::STAT_MEDIUM},    {91, Bar::STAT_FULL},       {90, Bar::STAT_FULL},  {89, Bar::STAT_MEDIUM},
        {9, Bar::STAT_NOT_ENOUGH}, {10, Bar::STAT_NOT_ENOUGH}, {50, Bar::STAT_MEDIUM}};
    for (const auto& [value, state] : STEPS) {
        const int before = bar->status_state;
        GuiStatusBar::SetStatus(value, "food");
        Play();
        EXPECT_EQ(GuiStatusBar::GetStatusState("food"), state) << value;
        // Feedback is due just when the state changes; it is cleared here so that the next step
        // starts afresh.
        EXPECT_EQ(std::exchange(GuiStatusBar::status_feedback, false), state != before);
        EXPECT_EQ(bar->icon->img_res->id, state == Bar::STAT_NOT_ENOUGH ? 4 : 2);
    }
    EXPECT_EQ(GuiStatusBar::GetStatusState("sleep"), -1);
    // The last step left the bar at 50, and a demand equal to the value is met.
    EXPECT_TRUE(bar->AccessAllowed("50"));
    EXPECT_FALSE(bar->AccessAllowed("50.1"));
}

TEST_F(StatusBars, ThePictureOfAnOfferIsCentredWhereverItsOriginLies)
{
    const auto figure = Make<Shape>(); // stands on its origin, as a skeleton does
    figure->GetDrawing().BeginFill(0xFF0000);
    figure->GetDrawing().Rectangle(-40, -100, 80, 100);
    figure->GetDrawing().EndFill();
    offer->SetPicture(figure);
    // The figure of 80 by 100 grows 3.6 times to 288 by 360, and its centre comes to 230, 180
    // although its origin lies at its feet.
    EXPECT_EQ(figure->BoundsIn(offer->popup_image.Get()), (Rect{86, 0, 288, 360}));
}

TEST_F(StatusBars, TheFillFollowsTheValue)
{
    const Ref<Bar> bar = Enter(1, "food", LASTING);
    // With the back image and the icon hidden, what is painted comes from the indicator.
    bar->image_obj->SetVisible(false);
    bar->icon->SetVisible(false);
    for (const int value : {50, 100, 20, 0, 70}) {
        GuiStatusBar::SetStatus(value, "food");
        Play(120);
        const auto shown = Make<Picture>(120, 20);
        // Moved by half of 120 by 20, because the indicator lies centred on the bar's origin.
        shown->Draw(*bar, Matrix().Translate(60, 10));
        const Rect filled = shown->Find(0x80000000, 0x80000000);
        // Areas are compared: at 50 the filled part should be about 1200 of 2400 pixels.
        EXPECT_NEAR(filled.width * filled.height / (120 * 20), value / 100.0, 0.06) << value;
    }
}

TEST_F(StatusBars, DrainsBySecondsAndAtHalfTheRateWhenAway)
{
    const Ref<Bar> bar = Enter(1, "food");
    for (int i = 0; i < 5; i++)
        bar->Update(0.7);
    // Five steps of 0.7 seconds give two drains, not three: the timer passes a second at 1.4,
    // starts again from zero, passes it at 1.4 once more, and 0.7 is left. Each drain takes 100 /
    // 7200, a full bar in two hours.
    EXPECT_DOUBLE_EQ(bar->value, 50 - 2 * 100.0 / 7200);

    // A life of 2 hours drains 50 an hour in play and 25 when away, so 80 becomes 55 after one
    // hour. 30 stops at 0 after two, a life of 0 keeps 95, and a saved time that lies in the
    // future takes nothing.
    for (const auto& [saved, hours, life, value, state] : {std::tuple{80, 1, "2", 55, Bar::STAT_MEDIUM},
                                                           {30, 2, "2", 0, Bar::STAT_NOT_ENOUGH},
                                                           {60, 2, "2", 10, Bar::STAT_MEDIUM},
                                                           {95, 9, "0", 95, Bar::STAT_FULL},
                                                           {60, -5, "2", 60, Bar::STAT_MEDIUM}}) {
        SavedData::Set("sleep", saved);
        // The time is saved under the id of the map, which Enter has set to 1.
        SavedData::Set("1", std::round(Clock::UnixMilliseconds()) - hours * HOUR);
        const Ref<Bar> built = Build("sleep", Setting("status_life", life));
        EXPECT_NEAR(built->value, value, 1e-4);
        // 10 is itself a threshold, and the computed value may fall on either side of it, so the
        // state isn't checked there.
        if (value != 10) {
            EXPECT_EQ(built->status_state, state) << saved;
        }
    }

    GuiStatusBar::SetStatus(100, "food");
    GuiStatusBar::Deactivate();
    Clock::Advance(3 * HOUR);
    GuiStatusBar::Activate();
    EXPECT_NEAR(bar->value, 25, 1e-4);
}

TEST_F(StatusBars, AnAbsenceDrainsOnlyOnce)
{
    const std::string life = Setting("status_life", "6");
    Enter(1, "food", life);
    GuiStatusBar::SetStatus(90, "food");
    Clock::Advance(2 * HOUR);
    for (int opening = 0; opening < 5; opening++) {
        container = Place<GuiStatusBar>("GuiStatusBar"); // each game window has its own
        // A life of 6 hours loses 100 / 6 / 2 = 8.33 an hour when away, so two hours take 90 to
        // 73.33. The 6 seconds between openings take about 0.014 each, which stays within the
        // tolerance; draining the two hours again would not.
        EXPECT_NEAR(Enter(1, "food", life)->value, 73.3, 0.1) << opening;
        Clock::Advance(6000);
    }
}

TEST_F(StatusBars, TheHistoryOutlivesTheBar)
{
    const Ref<Bar> bar = Enter(1, "food");
    bar->IncreaseStatus(5);
    bar->SetStatus(55);
    // The increase to 55 isn't noted, nor is setting the 55 that the bar already has.
    EXPECT_FALSE(bar->history);
    for (const int value : {150, 150, 7})
        bar->SetStatus(value);
    // Values are noted after they are limited to 100, and the repeated 150 is noted again.
    EXPECT_EQ(SavedData::Get("food_history").ToText(), "100,100,7");
    EXPECT_EQ(Build("food")->history, (std::vector{100, 100, 7}));
}

TEST_F(StatusBars, EachMapHasItsOwnSet)
{
    const Ref<Bar> food = Enter(1, "food");
    EXPECT_EQ(Enter(1, "food"), food);
    const Ref<Bar> forced = Enter(1, "mood", Setting("force_update", "1"));
    forced->IncreaseStatus(7);
    EXPECT_NE(Enter(1, "mood", Setting("force_update", "1")), forced);
    // The forced rebuild makes a new bar, but the value of 50 + 7 is carried over.
    EXPECT_EQ(GuiStatusBar::GetStatusBarByID("mood")->value, 57);
    EXPECT_EQ(container->Count(), 2);

    Clock::Advance(HOUR);
    GuiStatusBar::current_map_id = 2;
    GuiStatusBar::AddStatusBarBackground(Make<Shape>());
    Enter(2, "sleep");
    GuiStatusBar::AddStatusBarBackground(Make<Shape>()); // it has one
    EXPECT_EQ(container->Count(), 2);
    EXPECT_FALSE(food->IsOnStage());

    Clock::Advance(HOUR);
    // Two hours have passed since map 1 was first entered, but just the one since it was left
    // counts. Both together would give 0.
    EXPECT_NEAR(Enter(1, "food")->value, 25, 1e-4) << "drained since the other map was entered";
    EXPECT_EQ(GuiStatusBar::status_bars.size(), 1u);
}

TEST_F(StatusBars, AGainFliesToItsBarAndCountsOnce)
{
    const std::string settings = LASTING + Setting("force_update", "1");
    const Ref<Bar> bar = Enter(1, "food", settings);
    GuiStatusBar::AddStatus(10, "food", Point{100, 600});
    EXPECT_NEAR(GuiStatusBar::status_icons.at(0)->Height(), 36, 1e-9);
    Play(10);
    EXPECT_EQ(bar->value, 50);
    // The bar is replaced while the gain is in the air, and the gain must reach the new one.
    const Ref<Bar> rebuilt = Enter(1, "food", settings);
    Play(80);
    EXPECT_EQ(rebuilt->value, 60);
    EXPECT_EQ(container->Count(), 1);

    EXPECT_TRUE(GuiStatusBar::CheckTouch(At({840, 100})));
    GuiStatusBar::Display(false);
    EXPECT_FALSE(GuiStatusBar::CheckTouch(At({840, 100})));
    GuiStatusBar::AddStatus(10, "food", Point{100, 600});
    // While the bars are hidden nothing flies, so the gain counts without a frame being played.
    EXPECT_EQ(rebuilt->value, 70);
}

TEST_F(StatusBars, ThePopUpSellsForItsWholePrice)
{
    const Ref<Bar> bar = Enter(1, "food", LASTING);
    Offer::Show(true);
    EXPECT_FALSE(offer->IsVisible()) << "there is no video";
    for (const int coins : {29, 30}) {
        SavedData::coins = coins;
        OfferFood();
        EXPECT_TRUE(offer->CheckTouch(On(*offer->btn_watch_ad)));
        if (offer->IsVisible())
            offer->CheckTouch(On(*offer->btn_close)); // another finger
        Play(80);
        EXPECT_FALSE(offer->IsVisible());
        // 29 coins stay 29 and 30 become 0. The sale that fails comes first, so the bar still
        // stands at 50 for the second.
        EXPECT_EQ(SavedData::coins, coins % 30);
        EXPECT_EQ(bar->value, coins == 30 ? 80 : 50);
    }
}

TEST_F(StatusBars, ItsPictureLeadsOnlyToARealScene)
{
    // Each tap on the picture closes the pop-up, but -1 and 0 name no scene to go to.
    for (const int link : {-1, 0, 17}) {
        OfferFood(link);
        EXPECT_FALSE(offer->CheckTouch(At({20, 700})));
        EXPECT_TRUE(offer->CheckTouch(On(*offer->popup_image)));
        Play();
        EXPECT_FALSE(offer->IsVisible());
        EXPECT_EQ(Offer::go_to_link, link == 17);
    }
}

TEST_F(StatusBars, AKillLeavesTheCoinsOrTheStatus)
{
    Enter(1, "food", LASTING);
    OfferFood();
    for (const int frames : {0, 1, 2, 20, 80}) // tapped, paid, handed over, in the air, landed
        for (const bool saved : {false, true}) {
            SavedData::coins = 30;
            GuiStatusBar::SaveAll();
            SavedData::Save();
            KilledAfter([&] {
                offer->CheckTouch(On(*offer->btn_watch_ad));
                Play(frames);
                if (saved)
                    SavedData::Save();
            });
            // Without a save of its own, the sale survives once the gain has landed. With one, it
            // survives from the first frame on, coins and status together, even while the gain is
            // still under way.
            const bool bought = saved ? frames > 0 : frames == 80;
            EXPECT_EQ(SavedData::coins, bought ? 0 : 30) << frames;
            EXPECT_EQ(SavedData::GetInt("food"), bought ? 80 : 50) << frames;
        }
}
