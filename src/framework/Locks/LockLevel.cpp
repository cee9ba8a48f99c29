/*
 * Keeps a link closed until the player reaches the level in the promo data. Nothing is saved on
 * opening, since the condition is tested again each time a lock is set up.
 */
#include "framework/Locks/LockLevel.h"

#include "core/Storage/SavedData.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<LockLevel> REGISTERED("Velm.Kivoro.LockLevel");

} // namespace

LockLevel::LockLevel(const Symbol& art)
    : LockBase(art, TYPE_LEVEL_LOCK)
    , view_lock_level(RequiredChild<LevelLock>("view_lock_level"))
    , view_inactive(RequiredChild<Clip>("view_inactive"))
{
    subtype = SUBTYPE_LEVEL_LOCK;
    HideViews({view_lock_level, view_inactive});
}

bool LockLevel::InitWithPromoData(const Ref<PromoTemplateData>& promo)
{
    // Missing promo data gives level 0, which means that there is nothing to lock.
    level_to_unlock = promo ? promo->locked_with_level : 0;
    const bool is_reached = !AreLevelsGained() || level_to_unlock <= SavedData::level;
    if (level_to_unlock < 1 || (!is_editor_lock && is_reached))
        return false;
    view_lock_level->SetLevelValue(level_to_unlock);
    view_lock_level->SetVisible(true);
    // An editor lock is shown but keeps `STAT_DISABLED`, so `IsLocked` returns false for it.
    if (!is_editor_lock)
        state = STAT_LOCKED;
    return true;
}

void LockLevel::TryUnlock()
{
    if (!TestLevel(level_to_unlock))
        return;
    view_lock_level->RemoveFromParent();
    state = STAT_UNLOCKED;
    // There is no animation to announce, so only the callback for the end is called.
    unlocked_callback();
}

void LockLevel::SetImage()
{
    has_image = true;
    view_lock_level->SetLockBaseVisibility(false);
}

void LockLevel::ResetImage()
{
    has_image = false;
    view_lock_level->SetLockBaseVisibility(true);
}

} // namespace Velm::Kivoro
