/*
 * Runs an item lock from its condition to the end of its opening animation. `InitWithLockData`
 * picks one condition and records it as `subtype`, which later decides what a tap does. Coins and
 * levels are settled within the tap, while a video leaves the lock in `STAT_SHOWING_AD` until
 * `Update` sees that it has ended. A met condition leads through `Purchase` to `Unlock`, and
 * `Update` then waits for the animation before it reports the lock as open.
 */
#include "framework/Locks/LockItem.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Translations.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/UI/GlobalMessage.h"
#include "data/AppData/AppData.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<LockItem> REGISTERED("Velm.Kivoro.LockItem");

} // namespace

LockItem::LockItem(const Symbol& art)
    : LockBase(art, TYPE_ITEM_LOCK)
    , view_lock_basic(RequiredChild<Clip>("view_lock_basic"))
    , view_lock_consumable(RequiredChild<Clip>("view_lock_consumable"))
    , view_lock_level(RequiredChild<LevelLock>("view_lock_level"))
    , view_coins_indicator(RequiredChild<CoinIndicator>("view_coins_indicator"))
    , view_ads_once_indicator_legacy(
          RequiredChild<BtnLockedWithVideoSimple>("view_ads_once_indicator_legacy"))
    , view_ads_once_indicator(RequiredChild<BtnLockedWithVideoSimple>("view_ads_once_indicator"))
{
    HideViews(AllViews());
}

LockBase::Views LockItem::OpeningViews() const
{
    // The level view is left out, so it plays no opening animation and stays until `Update` hides
    // all the views.
    return {view_lock_basic, view_lock_consumable, view_coins_indicator, view_ads_once_indicator_legacy,
            view_ads_once_indicator};
}

LockBase::Views LockItem::AllViews() const
{
    Views views = OpeningViews();
    views.push_back(view_lock_level);
    return views;
}

// The unlock condition

bool LockItem::InitWithLockData(const LockData& data)
{
    lock_data = data;
    if (!data.locked_with_ad && !data.locked_with_coins && !data.locked_with_level)
        return false;
    // Only the first condition that is set gets tried. With both video and coins set and no videos
    // offered, the result is no lock, not a lock that asks for coins.
    const bool locks = data.locked_with_ad      ? LockWithVideo()
                       : data.locked_with_coins ? LockWithCoins()
                                                : LockWithLevel();
    RemoveHiddenViews(AllViews());
    state = locks ? STAT_LOCKED : STAT_UNLOCKED;
    return locks;
}

bool LockItem::LockWithVideo()
{
    if (!AreVideosOffered())
        return false;
    BtnLockedWithVideo& counter =
        lock_data->is_legacy ? *view_ads_once_indicator_legacy : *view_ads_once_indicator;
    counter.Init(lock_data->ads_key);
    if (!counter.locked)
        return false;
    if (!lock_data->is_legacy) {
        // Hiding the counter lets `RemoveHiddenViews` take it out of the clip. The member still
        // refers to it, so it can record the video later.
        counter.SetVisible(false);
        ShowPadlock();
    }
    subtype = SUBTYPE_ADS_LOCK;
    return true;
}

bool LockItem::LockWithCoins()
{
    // If no app is loaded, coins count as enabled.
    const bool has_coins = !Data::current_app || Data::current_app->coins_enabled; // or nobody could pay
    if (!has_coins || IsBought())
        return false;
    ShowPadlock();
    view_coins_indicator->SetPrice(Numbers::ToText(lock_data->coins_to_unlock));
    view_coins_indicator->SetVisible(true);
    subtype = SUBTYPE_COINS_LOCK;
    return true;
}

bool LockItem::LockWithLevel()
{
    const bool is_open = !is_editor_lock && !AreLevelsGained();
    // Reaching the level exactly is enough: a lock for level 5 holds at level 4, but isn't created
    // at level 5.
    if (is_open || lock_data->level_to_unlock <= SavedData::level)
        return false;
    view_lock_level->SetLevelValue(lock_data->level_to_unlock);
    view_lock_level->SetVisible(true);
    subtype = SUBTYPE_LEVEL_LOCK;
    return true;
}

void LockItem::ShowPadlock()
{
    (lock_data->is_consumable ? view_lock_consumable : view_lock_basic)->SetVisible(true);
}

bool LockItem::IsBought() const
{
    return SavedData::GetInt(lock_data->coins_key) == 1;
}

// Opening

void LockItem::TryUnlock()
{
    if (state != STAT_LOCKED) // a second tap while it springs open must not pay again
        return;
    if (subtype == SUBTYPE_COINS_LOCK) {
        PayCoins(lock_data->coins_to_unlock, *view_coins_indicator);
    } else if (subtype == SUBTYPE_LEVEL_LOCK) {
        if (TestLevel(lock_data->level_to_unlock))
            Purchase();
    } else if (AdServices::ShowAd(lock_data->ads_keyword)) {
        // The result isn't known yet. `Update` polls for the end of the video, and until then
        // further taps are ignored.
        state = STAT_SHOWING_AD;
    } else {
        GlobalMessage::Show(Translations::Get("template_39_no_movies"));
    }
}

// Tells whether a tap could lead anywhere, without starting anything. With a price of 50 and 30
// coins, the answer depends on whether there is a video placement for missing coins.
bool LockItem::CanBeOpened() const
{
    if (state != STAT_LOCKED) // it is opening, or its video is playing
        return true;
    // A video that isn't loaded yet will be.
    if (subtype == SUBTYPE_COINS_LOCK)
        return lock_data->coins_to_unlock <= SavedData::coins ||
               AdServices::HasLocation(AdLocation::KEYWORD_NOT_ENOUGH_COINS);
    if (subtype == SUBTYPE_LEVEL_LOCK)
        return lock_data->level_to_unlock <= SavedData::level;
    return AdServices::HasLocation(lock_data->ads_keyword);
}

void LockItem::VideoEnded()
{
    // A video that was broken off returns the lock to its former state, so the player can tap
    // again.
    if (!AdServices::ad_completed) {
        state = STAT_LOCKED;
        return;
    }
    if (lock_data->is_legacy)
        view_ads_once_indicator_legacy->SetAdShown();
    else if (!lock_data->is_consumable)
        view_ads_once_indicator->SetAdShown();
    Purchase();
}

void LockItem::Purchase()
{
    // The record is written only for a permanent coin lock. Other locks go straight on to
    // `Unlock`.
    if (subtype == SUBTYPE_COINS_LOCK && !lock_data->is_consumable)
        SavedData::Set(lock_data->coins_key, 1);
    Unlock();
}

void LockItem::Unlock()
{
    // A repeated call must not restart the animation or notify the controller twice.
    if (IsOpening())
        return;
    state = STAT_UNLOCKING;
    OpenViews(OpeningViews());
    unlocking_callback();
}

void LockItem::Update(double)
{
    // At most one branch runs per frame, so an opening that starts here is tested for its end in a
    // later frame at the earliest.
    if (state == STAT_SHOWING_AD && AdServices::state != AdServices::STAT_SHOWING_AD) {
        VideoEnded();
    } else if (state == STAT_LOCKED && subtype == SUBTYPE_COINS_LOCK && IsBought()) {
        Unlock(); // tools of one scene may share a record
    } else if (state == STAT_UNLOCKING && HaveOpened(OpeningViews())) {
        HideViews(AllViews());
        state = STAT_UNLOCKED;
        unlocked_callback();
    }
}

} // namespace Velm::Kivoro
