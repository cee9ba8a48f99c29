/*
 * Holds what locks have in common: the way from locked to unlocked, helpers for groups of views,
 * and the tests for coins and level. `Unlock` starts the clip, and `Update` ends the unlocking on
 * its last frame. The helpers use visibility as the mark of which views are in use.
 */
#include "framework/Locks/LockBase.h"

#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/CoinIndicator.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

LockBase::LockBase(const Symbol& art, int type)
    : Clip(art)
    , type(type)
{
    Stop();
}

void LockBase::Unlock()
{
    if (state != STAT_LOCKED)
        return;
    Play();
    state = STAT_UNLOCKING;
}

void LockBase::Update(double)
{
    if (state != STAT_UNLOCKING || !IsOnLastFrame())
        return;
    Stop();
    state = STAT_UNLOCKED;
}

void LockBase::HideViews(const Views& views)
{
    for (const Ref<Clip>& view : views) {
        view->Stop();
        view->SetVisible(false);
    }
}

void LockBase::RemoveHiddenViews(const Views& views)
{
    for (const Ref<Clip>& view : views)
        if (!view->IsVisible())
            view->RemoveFromParent();
}

void LockBase::OpenViews(const Views& views)
{
    for (const Ref<Clip>& view : views)
        if (view->IsVisible())
            view->GoToAndPlay("anim_completed");
}

bool LockBase::HaveOpened(const Views& views)
{
    // Hidden views count as opened, since `OpenViews` never plays them. An empty list is open as
    // well.
    return std::ranges::all_of(
        views, [](const Ref<Clip>& view) { return !view->IsVisible() || view->IsOnLastFrame(); });
}

bool LockBase::AreVideosOffered()
{
    return IAPList::ads_enabled && IAPList::ads_locks_enabled;
}

bool LockBase::AreLevelsGained()
{
    // False only while there is a current app and levelling up is switched off.
    return !Data::current_app || Config::level_up_enabled;
}

// Refuses before anything changes: a price of 50 with 30 coins only plays the hints, while exactly
// 50 coins are enough. A negative price is charged as 0, so it never adds coins.
void LockBase::PayCoins(int price, CoinIndicator& tag)
{
    const Ref<GuiCoins> display = GuiCoins::instance.Lock();
    if (price > SavedData::coins) {
        if (tag.IsVisible())
            tag.NotEnoughCoinsAnim();
        display->NotEnoughCoins();
        return;
    }
    // One save for both: whenever the program ends, the child has either the coins or the item.
    display->AddCoins(-std::max(price, 0));
    Purchase();
    SavedData::Save();
}

bool LockBase::TestLevel(int level)
{
    // Reaching the exact level is enough; below it, the coin display shows the hint.
    if (SavedData::level >= level)
        return true;
    GuiCoins::instance.Lock()->NotEnoughExp();
    return false;
}

} // namespace Velm::Kivoro
