/*
 * Follows a timed gift from the draw of its card through the pop-up to the payment and the wait
 * for the next one. Visit replaces the gift as entering the scene again would, so what carries
 * over is in SavedData: when the wait began and how often a gift was drawn. Time passes in two
 * ways: Clock::Advance moves the hours of the wait, Play the frames of the animations.
 */
#include "framework/IAPShop/IAPList.h"
#include "framework/Progress.h"
#include "framework/TimedGift/PlayTimedGift.h"
#include "framework/TimedGift/TimedGiftPopUp.h"

#include "runtime/loop/Clock.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

using Gift = TemplateBase::TimedGift::PlayTimedGift;

// The clock counts in milliseconds.
constexpr double HOUR = 3'600'000;
// Both keys contain the object's id, 3, and the scene's, 11, so Visit has to set the same two.
const std::string START_KEY = "template25gift:3_start_time_11";
const std::string TOTAL_KEY = "template25gift:3_total_rewarded_11";

struct TimedGift : Progress
{
    TimedGift() { Paint(1, 180, 180); }
    ~TimedGift() override { IAPList::Destroy(); }

    void Visit(const std::string& settings = "", const std::string& image = "res1")
    {
        if (gift)
            gift->RemoveFromParent();
        gift = Make<Gift>();
        gift->scene_id = 11;
        gift->gui_coins = display;
        gift->Init(Xml::Read(Tag("object", Tag("img_id", image) + Tag("pos_x", 300) + Tag("pos_y", 500) +
                                               Tag("settings", Setting("obj_id", "3") + settings))));
        stage->Add(gift);
    }
    void Step() override { gift->Update(DT); }
    void OpenCards()
    {
        gift->SetTouch(At({300, 500}));
        Play(60);
    }
    void Collect() { PopUpBase::CheckTouchActive(On(*gift->rewards_pop_up->btn_collect)); }
    void Unpack()
    {
        OpenCards();
        Collect();
        Play(130);
    }
    // Puts the same content on all four cards, so the result doesn't depend on the draw.
    static void Offer(const std::string& content) { Config::timed_gift_items.assign(4, content); }

    // The gift itself rewrites this static list when it finds entries it can't use, so tests that
    // don't call Offer need it kept as well.
    Kept<std::vector<std::string>> items{Config::timed_gift_items};
    Ref<Gift> gift;
};

} // namespace

TEST_F(TimedGift, IsReadyAtFirstAndAgainAfterItsHours)
{
    Visit();
    EXPECT_EQ(gift->reward_state, Gift::STAT_COMPLETED);
    EXPECT_EQ(SavedData::Get(TOTAL_KEY).ToText(), "1");
    // The draw is random, so the expected amount is looked up by the category of the drawn card.
    const int coins = std::array{100, 200, 300, 500}[gift->rewards_pop_up->active_card->category];
    OpenCards();
    Collect();
    // The coins come between frame 60 and frame 130 after the card was collected, not with the
    // touch.
    Play(60);
    EXPECT_EQ(SavedData::coins, 0) << "it is still opening";
    Play(70);
    EXPECT_EQ(SavedData::coins, coins);

    // Of a wait of 6 hours 5.5 have passed, which leaves 00:30 and fills 5.5 / 6 = 11 / 12 of the
    // bar.
    Clock::Advance(5.5 * HOUR);
    Visit();
    Play(2);
    ASSERT_EQ(gift->reward_state, Gift::STAT_WAITING);
    EXPECT_EQ(gift->timed_gift_progress_bar->time_field->Text(), "00:30");
    EXPECT_NEAR(gift->timed_gift_progress_bar->progress, 11.0 / 12, 1e-4);
    OpenCards();
    EXPECT_EQ(PopUpBase::active_popup, gift->info_pop_up.Get());
    EXPECT_EQ(gift->info_pop_up->time_counter->time_field->Text(), "00:30");
    EXPECT_FALSE(gift->info_pop_up->btn_show_ad->IsVisible()) << "there are no ads";

    Clock::Advance(0.5 * HOUR);
    Play(5);
    EXPECT_EQ(gift->reward_state, Gift::STAT_COMPLETING);
    Play(30);
    EXPECT_EQ(gift->reward_state, Gift::STAT_COMPLETED);
    EXPECT_FALSE(gift->info_pop_up->IsOnStage());
    EXPECT_EQ(SavedData::Get(TOTAL_KEY).ToText(), "2");
}

TEST_F(TimedGift, DrawsAndTimesAreReadAsTold)
{
    // The bounds are 40, 70 and 90, so of the draws from 0 to 99 the categories get 40, 30, 20 and
    // 10.
    for (const auto& [draw, category] :
         {std::pair{0, 0}, {39, 0}, {40, 1}, {69, 1}, {70, 2}, {89, 2}, {90, 3}, {100, 3}})
        EXPECT_EQ(Gift::CategoryOf(draw), category);
    Visit();
    // A started minute counts in full: 0.01 hours are 36 seconds and show as 00:01. Negative times
    // stop at zero and huge ones at 99:59.
    for (const auto& [hours, text] : {std::pair{5.5, "05:30"},
                                      {0.01, "00:01"},
                                      {23.99, "24:00"},
                                      {0, "00:00"},
                                      {-2, "00:00"},
                                      {1e12, "99:59"}}) {
        gift->timed_gift_progress_bar->SetTime(hours);
        EXPECT_EQ(gift->timed_gift_progress_bar->time_field->Text(), text);
    }
}

TEST_F(TimedGift, StandsAboutItsPlaceAtTheSizeOfItsPicture)
{
    Paint(2, 360, 360);
    Visit("", "res2");
    gift->InitWaiting();
    EXPECT_EQ(gift->timed_gift_inactive->BoundsIn(gift.Get()), (Rect{-180, -180, 360, 360}));
}

TEST_F(TimedGift, DismissedItKeepsItsCard)
{
    Visit();
    const auto drawn = gift->rewards_pop_up->active_card;
    OpenCards();
    // A card that wasn't drawn takes the touch but gives nothing. The touch outside then closes
    // the pop-up, and the gift stays ready.
    const auto other = gift->rewards_pop_up->cards[(drawn->category + 1) % 4];
    EXPECT_TRUE(PopUpBase::CheckTouchActive(On(*other)));
    EXPECT_TRUE(PopUpBase::CheckTouchActive(At({20, 760})));
    Play(3);
    EXPECT_EQ(gift->reward_state, Gift::STAT_COMPLETED);
    OpenCards();
    PopUpBase::CheckTouchActive(On(*drawn));
    PopUpBase::CheckTouchActive(At({20, 760})); // another finger
    Play();
    EXPECT_EQ(gift->reward_state, Gift::STAT_COLLECTED);
    // Opening it again made no second draw.
    EXPECT_EQ(SavedData::GetInt(TOTAL_KEY), 1);
}

TEST_F(TimedGift, WithoutAWaitOrAPictureItStillPays)
{
    // The kind is read in either case and the third part is ignored. Two visits with 7 coins each
    // make 14.
    Offer("Coin:7:more");
    Visit(Setting("hours_to_wait", "0"));
    Unpack();
    EXPECT_EQ(gift->reward_state, Gift::STAT_COMPLETED);
    Visit(Setting("hours_to_wait", "0"), "0");
    Unpack();
    EXPECT_EQ(SavedData::coins, 14);
}

TEST_F(TimedGift, AnItemIsShownInColourOnlyOnItsCard)
{
    Write(Scene(START, 10, 0, "",
                Tag("object", Tag("img_id", "res2") + Tag("settings", Setting("obj_id", "hat")))));
    Paint(2, 260, 100, 0x80306090);
    Config::timed_gift_items = {"item:hat", "item:hat", "item:shoe", "pony"};
    Visit();
    // No object is called "shoe" and "pony" has no kind, so these cards fall back to the coins of
    // their own category. The hat is found in the scene written above.
    EXPECT_EQ(Config::timed_gift_items,
              (std::vector<std::string>{"item:hat", "item:hat", "coin:300", "coin:500"}));
    const auto& cards = gift->rewards_pop_up->cards;
    gift->rewards_pop_up->SetActiveReward(1);
    // The three colour channels are equal, which is grey, and the alpha of 0x80 is kept.
    EXPECT_EQ(cards[0]->image->GetPicture()->Pixel(0, 0), 0x80939393);
    EXPECT_EQ(cards[1]->image->GetPicture()->Pixel(0, 0), 0x80306090);
    // 260 by 100 is halved to 130 by 50, about the middle of the card.
    EXPECT_EQ(cards[1]->item_holder->Bounds(), (Rect{-65, -25, 130, 50}));
    EXPECT_EQ(cards[2]->coin_amount->Text(), "300 Coins");
    Unpack();
    EXPECT_EQ(SavedData::coins, 200);
}

TEST_F(TimedGift, AWonProductOutlivesAKill)
{
    Paint(2, 100, 100);
    Write(Scene(START, 10, 11) + Scene(PROMO, 11, 0));
    const auto product = Make<IAPData>("com.example", IAPData::PROD_PROMO, "prod_5");
    product->promo_data = Make<PromoTemplateData>(app->GetTemplateById(11));
    product->promo_data->purchase_resource = ResourceList::GetResource(2);
    IAPList::products = {product};
    Offer("branch:prod_5");
    Visit();
    KilledAfter([&] {
        Unpack();
        if (gift->rewards_pop_up->rewardType() == "COIN") // there is nothing left to offer
            SavedData::Save();
    });
    // The test itself saves only in the COIN case, so the product has to be written as soon as it
    // is won, together with the start of the new wait.
    EXPECT_EQ(SavedData::Get("prod_5").ToText(), "1");
    EXPECT_FALSE(SavedData::Get(START_KEY).IsNone());
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(TimedGift, AKillLeavesTheReadyChestOrItsCoins)
{
    Offer("coin:70");
    Visit();
    OpenCards();
    int paid = 0;
    // The counts lie close together around the frame in which the coins are paid, with one far on
    // either side.
    for (const int frames : {1, 123, 124, 125, 126, 127, 200}) {
        // No start time means that the gift is ready, so each round begins with a full chest and
        // no coins.
        SavedData::Set(START_KEY, {});
        SavedData::coins = 0;
        SavedData::Save();
        KilledAfter([&] {
            Collect();
            Play(frames);
            SavedData::Save();
        });
        // Coins and start time have to change together: either the chest is still ready and
        // nothing was paid, or the wait has begun and the 70 are there.
        EXPECT_EQ(SavedData::coins, SavedData::Get(START_KEY).IsNone() ? 0 : 70) << frames;
        paid += SavedData::coins > 0;
    }
    EXPECT_TRUE(paid > 1 && paid < 6) << "the kills fall on both sides of the moment";
}
