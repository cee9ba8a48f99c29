/*
 * Runs the button that unlocks a promo offer, by way of coins, videos or a wait. Init() takes the
 * offer and derives the first state from its locks. Touches are only noted when they arrive, and
 * Update() acts on them. While a video is showing, Update() polls the ad service instead, and
 * Open() finally unlocks the offer.
 */
#include "templates/Template3/Template3BtnBuy.h"

#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/LockWithVideo/VideoAdClock.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

using namespace Runtime;

// The art may lack either part, so `obj` and `ads_clock` can be null and are checked before use.
Template3BtnBuy::Template3BtnBuy(const Symbol& art)
    : Clip(art)
    , obj(Child<BtnLockedWithVideo>("obj"))
    , ads_clock(Child<VideoAdClock>("ads_clock"))
{
    Stop();
}

Template3BtnBuy::~Template3BtnBuy() = default;

void Template3BtnBuy::Init(const Offer& new_offer)
{
    offer = new_offer;
    const PromoTemplateData& promo = *offer.promo_data;
    if (const auto t_price = Child<TextField>("t_price"))
        t_price->SetText(Numbers::ToText(promo.price_coins));
    if (obj)
        obj->Init(promo.VideosLeftKey(), promo.price_ads);
    if (ads_clock)
        ads_clock->Init(promo.WaitKey(), promo.unlock_time);
    // One lifted lock is enough: no videos left to watch, or a clock that has run out. With
    // neither part the button starts enabled.
    const bool is_open = (obj && !obj->locked) || (ads_clock && !IsWaiting());
    state = is_open ? STAT_PURCHASED : STAT_ENABLED;
}

void Template3BtnBuy::Activate()
{
    if (obj)
        obj->ReadSavedData();
}

bool Template3BtnBuy::CheckTouch(const Ref<InputPoint>& touch)
{
    const bool is_hit = HitsBox(touch->Position());
    // Adds to the flag, so that a second touch that misses doesn't wipe out a hit before Update()
    // has seen it.
    is_clicked |= is_hit;
    return is_hit;
}

bool Template3BtnBuy::Clicked()
{
    return std::exchange(is_clicked, false);
}

void Template3BtnBuy::Update(double dt)
{
    if (ads_clock)
        ads_clock->Update(dt);
    // Taken in every state, so that a tap made during a video is dropped and doesn't act once the
    // button is enabled again.
    const bool is_tapped = Clicked();
    if (state == STAT_PURCHASING)
        WaitForVideo();
    else if (state == STAT_ENABLED)
        is_tapped ? Tapped() : Idle();
}

void Template3BtnBuy::ShowVideo(const char* placement)
{
    // If no ad is shown, the state stays as it was and the button can be tapped again.
    if (AdServices::ShowAd(placement, true))
        state = STAT_PURCHASING;
}

void Template3BtnBuy::WaitForVideo()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    // Set before VideoWatched(), so that a state set there, such as by Open(), isn't overwritten.
    state = STAT_ENABLED;
    const bool skips_only_the_wait = ads_clock && !obj; // the builder has to watch that video too
    // Reading the flag also clears it, so one completed video counts once.
    if (std::exchange(AdServices::ad_completed, false) || (Config::editor_mode && !skips_only_the_wait))
        VideoWatched();
}

void Template3BtnBuy::Open()
{
    state = STAT_PURCHASED;
    if (ads_clock)
        ads_clock->SetClicked();
    // An offer that stays open is recorded as purchased, and its locks are left alone. One that
    // locks again is not recorded; its video count goes back to the full price and its wait is
    // reset.
    if (!offer.promo_data->locked_after_playing)
        return IAPList::SetPurchasedProd(offer.iap_data);
    if (obj)
        obj->SetVideosLeft(offer.promo_data->price_ads);
    if (ads_clock)
        ForgetWait();
}

void Template3BtnBuy::ForgetWait()
{
    SavedData::Set(offer.promo_data->WaitKey(), -1);
}

bool Template3BtnBuy::IsWaiting() const
{
    // Needs `ads_clock`, so callers have to check it first, as Init() does.
    return ads_clock->state == VideoAdClock::STAT_LOCKED;
}

bool Template3BtnBuy::CanPay() const
{
    // Having exactly the price is enough.
    return SavedData::coins >= offer.promo_data->price_coins;
}

void Template3BtnBuy::ShowWhetherAffordable()
{
    GoToAndStop(CanPay() ? "can_buy" : "cant_buy");
}

} // namespace Velm::Kivoro
