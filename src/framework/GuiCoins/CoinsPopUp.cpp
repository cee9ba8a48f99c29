/*
 * Runs the offer of coins for a video as a chain of states. Show starts the opening animation,
 * HandleShowing moves on to waiting, and a touch then leads to RequestVideo or Hide. While the
 * video runs the pop-up is invisible, and WaitForVideo decides whether to play the reward
 * animation or offer again. Update and the two handlers read the clip's current label to learn
 * when an animation is over, so the labels in the art must match the constants.
 */
#include "framework/GuiCoins/CoinsPopUp.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/PopUps/Offers.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<BtnWatchAd> REGISTERED_BUTTON("Velm.Kivoro.BtnWatchAd");
const ClipClass<CoinsPopUp> REGISTERED("Velm.Kivoro.CoinsPopUp");
} // namespace

BtnWatchAd::BtnWatchAd(const Symbol& art)
    : Clip(art)
    , t_reward(RequiredChild<TextField>("t_reward"))
    , gui_coin(RequiredChild<GuiCoin>("gui_coin"))
{
}

CoinsPopUp::CoinsPopUp(const Symbol& art)
    : PopUpBase(art)
    , btn_get_coins(RequiredChild<BtnWatchAd>("btn_get_coins"))
{
    Align(ALIGN_CENTER);
}

void CoinsPopUp::Show()
{
    if (!ads_quibbo)
        return;
    Align(ALIGN_CENTER);
    if (!IAPList::ads_enabled)
        return;
    SetVisible(true);
    state = STAT_SHOWING;
    btn_get_coins->t_reward->SetText("+" + Numbers::ToText(Config::rewarded_video_reward));
    GoToAndStop(START_SHOW_ANIM_LABEL); // it stops there
    Play();
}

void CoinsPopUp::HandleShowing(double)
{
    if (CurrentLabel() != END_SHOW_ANIM_LABEL)
        return;
    if (Data::app_analytics)
        Data::app_analytics->TrackEvent("App", "Coins bar Pop Up", "Show");
    state = STAT_WAITING;
}

bool CoinsPopUp::CheckTouch(const Ref<InputPoint>& touch)
{
    const Point at = touch->Position();
    if (btn_get_coins->HitsShape(at))
        RequestVideo();
    else if (btn_close->HitsShape(at) || !HitsShape(at))
        Hide();
    // Each touch is consumed, even one outside the pop-up, which closes it.
    return true;
}

void CoinsPopUp::RequestVideo()
{
    // The builder skips the ad and goes straight to the video state; WaitForVideo then treats it
    // as watched.
    if (!isShowing() ||
        !(Config::editor_mode || AdServices::ShowAd(AdLocation::KEYWORD_NOT_ENOUGH_COINS, true)))
        return;
    SetVisible(false);
    state = STAT_SHOWING_VIDEO_AD;
}

void CoinsPopUp::Update(double dt)
{
    PopUpBase::Update(dt);
    if (state == STAT_SHOWING_VIDEO_AD)
        WaitForVideo();
    else if (state == STAT_REWARDING && CurrentLabel() == REWARDED_ANIM_LABEL)
        Leave();
}

void CoinsPopUp::WaitForVideo()
{
    if (!Config::editor_mode && Offers::IsVideoShowing())
        return;
    SetVisible(true);
    if (Config::editor_mode || AdServices::ad_completed) {
        AdServices::ad_completed = true;
        GoToAndPlay(WATCHED_AD_ANIM_LABEL);
        state = STAT_REWARDING;
    } else {
        // An unfinished video pays nothing. isShowing accepts this state, so the player can ask
        // again.
        state = STAT_SHOWING;
    }
}

void CoinsPopUp::Hide()
{
    if (!isShowing())
        return;
    GoToAndPlay(END_ANIM_LABEL);
    state = STAT_HIDING;
}

void CoinsPopUp::HandleHiding(double)
{
    // Leaving the "end" label therefore means that the closing animation is over.
    if (CurrentLabel() != END_ANIM_LABEL) // its last frame sends it back to the first
        Leave();
}

} // namespace Velm::Kivoro
