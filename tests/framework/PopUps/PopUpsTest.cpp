/*
 * Checks two kinds of pop-up on a stage that Progress runs frame by frame. The buy pop-up is
 * activated on itself, but touches reach it through the static functions of PopUpBase, which act
 * on the one active pop-up. The continue offer is placed on the stage and asked directly, and its
 * state field shows what a touch or a finished video led to. Effects often come some frames later,
 * so the counts given to Play are part of what is checked.
 */
#include "framework/PopUps/PopUpBuyWithCoins.h"
#include "framework/PopUps/PopupContinue.h"
#include "framework/Progress.h"

#include "runtime/display/Bitmap.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

struct PopUps : Progress
{
    // Receives the confirm callback of the pop-up that it owns. A call that came after the pop-up
    // had left "anim_in" would add nothing, so the count checks the moment as well as the number
    // of calls.
    struct Shop : Object
    {
        void Buy() { bought += pop_up->CurrentLabel() == "anim_in"; } // before it starts to hide
        int bought = 0;
        Ref<PopUpBuyWithCoins> pop_up = Make<PopUpBuyWithCoins>();
    };

    // The members below are initialised before this body runs, and shop stands before buy because
    // buy is read from it.
    PopUps() { buy->callback_confirm = {shop, &Shop::Buy}; }

    const Point BESIDE = {20, 700};
    Ref<Shop> shop = Make<Shop>();
    Ref<PopUpBuyWithCoins> buy = shop->pop_up;
};

} // namespace

TEST_F(PopUps, OneIsShownAtATime)
{
    const auto second = Make<PopUpBuyWithCoins>();
    buy->ActivateAsConfirm(30);
    second->ActivateAsWarning();
    // The second pop-up takes the place of the first, which leaves the stage without being told to
    // hide.
    EXPECT_FALSE(buy->IsOnStage());
    EXPECT_TRUE(buy->isActive()) << "it keeps its state";
    EXPECT_EQ(second->Position(), (Point{512, 384}));

    PopUpBase::RemoveActive();
    EXPECT_FALSE(second->IsOnStage() || PopUpBase::CheckTouchActive(At(BESIDE)));

    // Without a stage, activating logs an error and shows nothing. The constructor of Progress
    // sets the stage again for the next test.
    PopUpBase::Init(nullptr);
    buy->ActivateAsWarning();
    EXPECT_FALSE(buy->IsOnStage());
    EXPECT_EQ(Logged("PopUpBase.SetActivePopUp: MainStage is not set."), 1);
}

TEST_F(PopUps, ATouchBesideItHidesItAndGoesNoFurther)
{
    buy->ActivateAsConfirm(30);
    Play(10);
    EXPECT_TRUE(PopUpBase::CheckTouchActive(At({512, 300})));
    // With this off, a touch beside the pop-up is not taken and may go on to what lies below.
    buy->hide_on_misclick = false;
    EXPECT_FALSE(PopUpBase::CheckTouchActive(At(BESIDE)));
    buy->hide_on_misclick = true;
    PopUpBase::Disable();
    EXPECT_FALSE(PopUpBase::CheckTouchActive(At(BESIDE)));
    PopUpBase::Enable();
    // Half a second is more than hiding takes, so a pop-up that is still active proves that none
    // of the touches above began to hide it.
    Play(30);
    ASSERT_TRUE(buy->isActive());

    EXPECT_TRUE(PopUpBase::CheckTouchActive(At(BESIDE))) << "its veil is no part of it";
    Play(5);
    EXPECT_TRUE(buy->IsOnStage()) << "it plays its way out";
    Play(10);
    EXPECT_FALSE(buy->IsOnStage() || buy->isActive() || PopUpBase::CheckTouchActive(At(BESIDE)));
}

TEST_F(PopUps, AnEagerChildBuysOnce)
{
    buy->ActivateAsConfirm(30);
    Play(10);
    Click(*buy->btn_confirm);
    Play(2);
    // A second click while the pop-up is already on its way out. It must not reach the shop again.
    buy->btn_confirm->SetClicked();
    Play(20);
    EXPECT_EQ(shop->bought, 1);
    EXPECT_EQ(buy->last_price, 30);
    EXPECT_FALSE(buy->isActive());

    buy->ActivateAsConfirm(30);
    Play(10);
    Click(*buy->btn_cancel);
    Play(20);
    // The same pop-up now serves as a warning, which only its close button ends. A click where the
    // confirm button would be changes nothing.
    buy->ActivateAsWarning();
    Play(10);
    Click(*buy->btn_confirm); // hidden
    EXPECT_TRUE(buy->isActive());
    Click(*buy->btn_close);
    Play(20);
    EXPECT_FALSE(buy->isActive());
    EXPECT_EQ(shop->bought, 1);
}

TEST_F(PopUps, ThePictureFitsItsBox)
{
    // The box is 348 x 204. A picture of 400 x 100 is scaled by 0.87 to 348 x 87 and centred at y
    // = (204 - 87) / 2 = 58.5; one of 100 x 400 is scaled by 0.51 to 51 x 204 and centred at x =
    // 148.5.
    for (const auto& [size, box] :
         {std::pair{Point{400, 100}, Rect{0, 58.5, 348, 87}}, {Point{100, 400}, Rect{148.5, 0, 51, 204}}}) {
        buy->SetImage(Make<Bitmap>(Make<Picture>(size.x, size.y)));
        // On the second pass this shows that a new picture replaces the last one instead of being
        // laid over it.
        ASSERT_EQ(buy->img_obj->Count(), 1);
        EXPECT_EQ(buy->img_obj->Bounds(), box);
    }
}

TEST_F(PopUps, ContinuingTakesEnoughCoinsAndItsWholeAnimation)
{
    const auto offer = Place<PopupContinue>("PopupContinue");
    // One coin short of the price of 500.
    SavedData::coins = 499;
    offer->Show(0);
    Play(20);
    EXPECT_EQ(offer->btn_pay_money->t_price->Text(), "500");
    EXPECT_FALSE(offer->btn_watch_ad->IsVisible());
    EXPECT_FALSE(offer->CheckTouch(On(*offer->btn_pay_money)));
    EXPECT_EQ(offer->state, PopupContinue::STAT_NOT_ENOUGH_COINS);

    // Set back by hand, so that the next touch is judged by the coins alone.
    offer->state = PopupContinue::STAT_WAITING_FOR_ACTION;
    SavedData::coins = 500;
    EXPECT_TRUE(offer->CheckTouch(On(*offer->btn_pay_money)));
    Play(40);
    EXPECT_EQ(offer->state, PopupContinue::STAT_WAITING_FOR_ACTION);
    // A second touch must not start the wait anew: 40 + 21 frames complete it, while 21 alone
    // would be too few.
    offer->CheckTouch(On(*offer->btn_pay_money));
    Play(21);
    EXPECT_EQ(offer->state, PopupContinue::STAT_CONTINUE_FOR_MONEY);

    offer->Show(20);
    Play(20);
    // The restart is chosen while the payment is still under way. The 100 frames that follow
    // outlast the payment, which must no longer change the state.
    offer->CheckTouch(On(*offer->btn_pay_money));
    EXPECT_TRUE(offer->CheckTouch(On(*offer->btn_restart)));
    EXPECT_EQ(offer->state, PopupContinue::STAT_RESTART_LEVEL);
    offer->Hide();
    Play(100);
    EXPECT_EQ(offer->state, PopupContinue::STAT_DISABLED) << "no price is asked after a restart";
}

TEST_F(PopUps, OnlyAWholeVideoContinues)
{
    const auto offer = Place<PopupContinue>("PopupContinue");
    offer->Show(0);
    // The video that was broken off comes first, since it brings the offer back to waiting and the
    // same offer can then be used for the whole one.
    for (const bool watched : {false, true}) {
        offer->state = PopupContinue::STAT_VIDEO_AD;
        AdServices::ad_completed = watched;
        offer->Update(DT);
        Play(70);
        EXPECT_EQ(offer->state,
                  watched ? PopupContinue::STAT_CONTINUE_FOR_AD : PopupContinue::STAT_WAITING_FOR_ACTION);
    }
    // The last pass set this to true, so the offer itself has cleared it and one video can't count
    // twice.
    EXPECT_FALSE(AdServices::ad_completed);
}
