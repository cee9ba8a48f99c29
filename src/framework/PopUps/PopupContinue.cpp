/*
 * Offers a way on after a failed attempt and reports the choice through `state`. Show picks the
 * buttons, and CheckTouch turns taps into results. Restart, the start of a video and a lack of
 * coins reach `state` at once. A continuation waits in pending_state until the closing animation
 * reaches one of its end frames, where TakePendingState copies it. Update has to run while a video
 * is showing, since it alone notices how the video ended.
 */
#include "framework/PopUps/PopupContinue.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/Resource.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/PopUps/Offers.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

/// The spring animation takes a button's children off its timeline, so its two looks are frames of its sign
/// instead.
class ButtonRestart : public Button
{
public:
    explicit ButtonRestart(const Symbol& art)
        : Button(art)
        , sign(Child<Clip>("sign"))
    {
        // Each of the button's two frames passes its own number on to the sign, so the sign
        // follows whenever the button changes its look.
        for (const int frame : {1, 2})
            AddFrameAction(frame, {this, &ButtonRestart::ShowSign});
    }

private:
    void ShowSign() { sign->GoToAndStop(CurrentFrame()); }

    const Ref<Clip> sign;
};

const ClipClass<ButtonRestart> REGISTERED_RESTART("Velm.Kivoro.ButtonRestart");
const ClipClass<PopupContinue> REGISTERED("Velm.Kivoro.PopupContinue");
const ClipClass<ButtonBuyLiveWithCoins> REGISTERED_BUTTON("Velm.Kivoro.ButtonBuyLiveWithCoins");

constexpr int CONTINUE_ENDS[] = {98, 159}; // frames

} // namespace

ButtonBuyLiveWithCoins::ButtonBuyLiveWithCoins(const Symbol& art)
    : Button(art)
    , t_price(RequiredChild<TextField>("t_price"))
    , coin_anim(RequiredChild<Container>("coin_anim"))
{
}

void ButtonBuyLiveWithCoins::SetLivePrice(int price)
{
    t_price->SetText(Numbers::ToText(price));
}

void ButtonBuyLiveWithCoins::SetCustomCoin(const Ref<Resource>& resource)
{
    GuiCoinBase::ShowCustomCoin(*coin_anim, resource);
}

PopupContinue::PopupContinue(const Symbol& art)
    : Clip(art)
    , btn_watch_ad(RequiredChild<Button>("btn_watch_ad"))
    , btn_restart(RequiredChild<Button>("btn_restart"))
    , btn_pay_money(RequiredChild<ButtonBuyLiveWithCoins>("btn_pay_money"))
{
    for (const int frame : CONTINUE_ENDS)
        AddFrameAction(frame, {this, &PopupContinue::TakePendingState});
    Hide();
}

void PopupContinue::Show(int price)
{
    // Stored first, because ToogleButtons reads it and may replace it.
    price_to_continue = price;
    ToogleButtons();
    GoToAndPlay("anim_in");
    // A result left from the last showing would make Continue skip its animation, and a leftover
    // STAT_CONTINUE_FOR_AD would make CheckTouch swallow every tap.
    pending_state = STAT_DISABLED;
    SetVisible(true);
    state = STAT_WAITING_FOR_ACTION;
    Offers::Track("Opened Continue Popup");
}

void PopupContinue::ToogleButtons()
{
    const bool for_video = price_to_continue == 0 && AdServices::CanShowAd(AdLocation::KEYWORD_PURCHASE_LIVE);
    // The default is written back, so that the label, the coin test and the game window use the
    // same price. It also means that later calls no longer look for a video until Show passes 0
    // again.
    if (price_to_continue == 0 && !for_video)
        price_to_continue = Config::DEFAULT_PRICE_TO_CONTINUE;
    btn_pay_money->SetLivePrice(price_to_continue);
    btn_pay_money->SetCustomCoin(GuiCoins::custom_coin_res.Lock());
    btn_pay_money->SetVisible(!for_video);
    btn_watch_ad->SetVisible(for_video);
}

bool PopupContinue::CheckTouch(const Ref<InputPoint>& touch)
{
    if (pending_state == STAT_CONTINUE_FOR_AD) // already paid; another tap could only cost coins or the game
        return true;
    if (btn_watch_ad->CheckTouch(touch)) {
        // If the video cannot start, the buttons are chosen again, which may put the coin button
        // at the default price in place of this one.
        if (AdServices::ShowAd(AdLocation::KEYWORD_PURCHASE_LIVE, true)) {
            state = STAT_VIDEO_AD;
            Offers::Track("Clicked To Buy Live With Video Ad");
        } else {
            ToogleButtons();
        }
        return true;
    }
    if (btn_restart->CheckTouch(touch)) {
        Offers::Track("Clicked To Restart Level");
        state = STAT_RESTART_LEVEL;
        return true;
    }
    if (!btn_pay_money->CheckTouch(touch))
        return false;
    // Having exactly the price is enough: 100 coins pay for a price of 100. No closing animation
    // starts on this path, so the pop-up stays open.
    if (SavedData::coins < price_to_continue) {
        state = STAT_NOT_ENOUGH_COINS;
        return false;
    }
    Continue(STAT_CONTINUE_FOR_MONEY);
    Offers::Track("Clicked To Buy Live With Coins");
    return true;
}

void PopupContinue::Continue(int result)
{
    // The newest result replaces the pending one even when the animation is already running.
    if (std::exchange(pending_state, result) == STAT_DISABLED) // repeated taps don't restart the animation
        GoToAndPlay("anim_continue");
}

void PopupContinue::Update(double)
{
    // `state` stays STAT_VIDEO_AD until the closing animation ends. Without the test of
    // pending_state, the steps in between would ask for the watched video again and could fall
    // back to waiting.
    if (state != STAT_VIDEO_AD || pending_state == STAT_CONTINUE_FOR_AD || Offers::IsVideoShowing())
        return;
    if (Offers::TakeWatchedVideo())
        Continue(STAT_CONTINUE_FOR_AD);
    else
        state =
            STAT_WAITING_FOR_ACTION; // or the next video, watched for something else, would count here too
}

void PopupContinue::Hide()
{
    SetVisible(false);
    // A closing animation still under way must not reach an end frame, or TakePendingState would
    // overwrite the state set below.
    Stop();
    state = STAT_DISABLED;
}

} // namespace Velm::Kivoro
