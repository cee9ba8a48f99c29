/*
 * Runs the lock of a promo scene, which opens by videos, coins or a timer. The promo data decide
 * both which views are shown and what a tap does. Videos, payments and the timer all end in
 * `Purchase`, which records the product where needed and starts the opening. `Update` watches for
 * the end of a video, for a purchase made elsewhere and for the end of the animation.
 * `wait_for_lock_animation` decides whether the object is told of the opening at its start or at
 * its end.
 */
#include "framework/Locks/LockPromo.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "framework/IAPShop/IAPList.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<LockPromo> REGISTERED("Velm.Kivoro.LockPromo");

} // namespace

LockPromo::LockPromo(const Symbol& art)
    : LockBase(art, TYPE_PROMO_LOCK)
    , view_lock_basic(RequiredChild<Clip>("view_lock_basic"))
    , view_lock_consumable(RequiredChild<Clip>("view_lock_consumable"))
    , view_lock_time(RequiredChild<TimeLock>("view_lock_time"))
    , view_coins_indicator(RequiredChild<CoinIndicator>("view_coins_indicator"))
    , view_ads_once_indicator(RequiredChild<BtnLockedWithVideoSimple>("view_ads_once_indicator"))
    , view_ads_multiple_indicator(RequiredChild<BtnLockedWithVideoSmall>("view_ads_multiple_indicator"))
    , view_inactive(RequiredChild<Clip>("view_inactive"))
{
    HideViews(OpeningViews());
    // This view isn't among the opening views, so `RemoveHiddenViews` leaves it in place and it
    // has to be hidden separately.
    view_inactive->SetVisible(false);
}

LockBase::Views LockPromo::OpeningViews() const
{
    return {view_lock_basic,      view_lock_consumable,    view_lock_time,
            view_coins_indicator, view_ads_once_indicator, view_ads_multiple_indicator};
}

// The unlock condition

bool LockPromo::InitWithPromoData(const Ref<PromoTemplateData>& promo)
{
    if (!promo || !is_editor_lock)
        return false;
    const bool has_price = promo->unlock_with_coins && promo->price_coins > 0;
    if (!has_price && !promo->unlock_with_video_ads && !promo->locked_with_time)
        return false;
    promo_data = promo;
    product = IAPList::GetProduct(promo->ProductId());

    // Unlike an item lock, this one falls back to the next condition: with videos and a price of
    // 200 set but no videos offered, it asks for coins.
    if (promo->unlock_with_video_ads && AreVideosOffered())
        LockWithVideos();
    else if (has_price)
        LockWithCoins();
    else if (promo->locked_with_time)
        LockWithTime();
    else
        return false;

    if (!promo->show_lock)
        HideViews(OpeningViews());
    RemoveHiddenViews(OpeningViews());
    // Showing the lock has made the padlock visible again. Hiding it after the removal above keeps
    // it in the clip, where `ResetImage` can find it.
    if (has_image)
        SetImage();
    state = STAT_LOCKED;
    return true;
}

void LockPromo::LockWithVideos()
{
    // Set before `ShowBody`, which may replace it with `SUBTYPE_TIME_LOCK` if a timer takes the
    // place of the padlock. `TryUnlock` therefore goes by the promo data, not by the subtype.
    subtype = SUBTYPE_ADS_LOCK;
    ShowBody();
    if (TakesSeveralVideos()) {
        view_ads_multiple_indicator->Init(promo_data->VideosLeftKey(), promo_data->price_ads);
        view_ads_multiple_indicator->SetVisible(true);
    } else {
        view_ads_once_indicator->SetVisible(true);
    }
}

void LockPromo::LockWithCoins()
{
    subtype = SUBTYPE_COINS_LOCK;
    ShowBody();
    view_coins_indicator->SetPrice(Numbers::ToText(promo_data->price_coins));
    view_coins_indicator->SetVisible(true);
}

void LockPromo::LockWithTime()
{
    subtype = SUBTYPE_TIME_LOCK;
    view_lock_time->Init(promo_data->WaitKey(), Numbers::ToInt(promo_data->unlock_time));
    // When the timer runs out, it opens the lock through the same path as a payment.
    view_lock_time->SetCallbacks({this, &LockPromo::Purchase}, nullptr);
    view_lock_time->SetVisible(true);
}

void LockPromo::ShowBody()
{
    if (promo_data->locked_after_playing)
        view_lock_consumable->SetVisible(true);
    else if (promo_data->locked_with_time)
        LockWithTime();
    else
        view_lock_basic->SetVisible(true);
}

void LockPromo::SetImage()
{
    has_image = true;
    HideViews({view_lock_basic, view_lock_consumable});
}

void LockPromo::ResetImage()
{
    has_image = false;
    for (const Ref<Clip>& padlock : {view_lock_basic, view_lock_consumable})
        if (Holds(padlock.Get()))
            padlock->SetVisible(true);
}

// Opening

bool LockPromo::IsLocked() const
{
    // If the object waits for the animation, it stays locked while the lock springs open, until
    // `Update` sets `STAT_UNLOCKED`.
    return promo_data && (state == STAT_LOCKED || state == STAT_SHOWING_AD ||
                          (state == STAT_UNLOCKING && promo_data->wait_for_lock_animation));
}

void LockPromo::TryUnlock()
{
    if (state != STAT_LOCKED || !promo_data->do_not_show_promo)
        return;
    if (promo_data->unlock_with_video_ads && AreVideosOffered()) {
        if (AdServices::ShowAd(AdLocation::KEYWORD_PURCHASE_BRANCH))
            state = STAT_SHOWING_AD;
    } else if (promo_data->unlock_with_coins) {
        PayCoins(promo_data->price_coins, *view_coins_indicator);
    }
}

void LockPromo::VideoEnded()
{
    // Set first, so that after a broken-off video, or one that isn't the last, the player can tap
    // again.
    state = STAT_LOCKED;
    if (!AdServices::ad_completed)
        return;
    if (TakesSeveralVideos()) {
        // Read before the counter is told of this video: with 3 or 2 left the lock stays closed,
        // with 1 left it opens.
        const bool is_last = view_ads_multiple_indicator->videos_left <= 1;
        view_ads_multiple_indicator->AdCompleted();
        view_ads_multiple_indicator->SetAdShown(is_last);
        if (!is_last)
            return;
    } else {
        view_ads_once_indicator->AnimateOut();
    }
    Purchase();
}

void LockPromo::Purchase()
{
    // A lock that closes again after playing must not mark its product as purchased.
    if (promo_data && !promo_data->locked_after_playing) {
        const Ref<IAPData> entry = IAPList::GetProduct(promo_data->ProductId());
        if (entry && !entry->purchased)
            IAPList::SetPurchasedProd(entry);
    }
    Unlock();
}

void LockPromo::Unlock()
{
    if (IsOpening() || !promo_data)
        return;
    state = STAT_UNLOCKING;
    OpenViews(OpeningViews());
    if (!view_lock_time->IsProcessing())
        view_lock_time->Unlock();
    unlocking_callback();
    // Otherwise `Update` makes this call after the animation, so the end is reported once either
    // way.
    if (!promo_data->wait_for_lock_animation)
        unlocked_callback();
}

void LockPromo::Update(double dt)
{
    // `promo_data` is set before the state becomes `STAT_LOCKED`, so it can be used here without a
    // test.
    const Ref<IAPData> entry = state == STAT_LOCKED ? IAPList::GetProduct(promo_data->ProductId()) : nullptr;
    if (entry && entry->purchased) { // bought elsewhere, such as on the promo scene
        // With the callbacks cleared, the lock still plays its opening, but the controller isn't
        // notified. `Purchase` finds the product already purchased and doesn't record it again.
        unlocking_callback = unlocked_callback = nullptr;
        Purchase();
    }
    if (view_lock_time->IsVisible())
        view_lock_time->Update(dt);

    if (state == STAT_UNLOCKING && HaveOpened(OpeningViews())) {
        HideViews(OpeningViews());
        view_inactive->SetVisible(false);
        state = STAT_UNLOCKED;
        if (promo_data->wait_for_lock_animation)
            unlocked_callback();
    } else if (state == STAT_SHOWING_AD && AdServices::state != AdServices::STAT_SHOWING_AD) {
        VideoEnded();
    }
}

} // namespace Velm::Kivoro
