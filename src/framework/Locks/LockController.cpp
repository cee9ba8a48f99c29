/*
 * Creates one of four kinds of lock for a scene object and passes frames, taps and appearance
 * changes on to it. Each initializer makes the lock clip, reads the element if there is one, and
 * lets the lock test its condition; the lock is then either dropped or shown above the picture.
 * The lock reports its opening back to the controller, which forwards it to the object's
 * callbacks. A picture may be set before or after the lock exists, so `has_image` keeps that
 * choice until a lock can use it.
 */
#include "framework/Locks/LockController.h"

#include "core/Configuration/Config.h"
#include "core/VelmSound.h"

namespace Velm::Kivoro
{

using namespace Runtime;

LockController::LockController(const Ref<PlayObj>& locked_obj)
    : locked_obj(locked_obj)
{
}

// Making the lock

void LockController::MakeLock(const char* clip)
{
    // The clip name selects the subclass that is registered under it. The editor flag must be set
    // before the lock's own Init method runs, because the condition is tested there.
    lock = Symbol::Named(clip).New<LockBase>();
    lock->is_editor_lock = is_editor_mode;
    lock->unlocking_callback = {this, &LockController::OnUnlocking};
    lock->unlocked_callback = {this, &LockController::OnUnlocked};
}

bool LockController::DropLock()
{
    // `SetImage` may already have added the lock, so clearing the reference alone could leave the
    // clip in place. Without a lock, the controller counts as unlocked.
    lock->RemoveFromParent();
    lock = nullptr;
    return false;
}

bool LockController::InitPromoLock(const Xml& xml, const Ref<PromoTemplateData>& promo, bool force_scale)
{
    MakeLock("Velm.Kivoro.LockPromo");
    Init(xml);
    if (!lock->InitWithPromoData(promo))
        return DropLock();
    if (!xml || force_scale)
        ScaleAsAssets();
    ShowLock();
    return true;
}

bool LockController::InitLevelLockWithPromoData(const Xml& xml, const Ref<PromoTemplateData>& promo)
{
    MakeLock("Velm.Kivoro.LockLevel");
    Init(xml);
    if (!lock->InitWithPromoData(promo))
        return DropLock();
    if (!xml)
        ScaleAsAssets();
    ShowLock();
    ReadDisplayLevel();
    lock->UpdateTextScale();
    return true;
}

bool LockController::InitItemLockWithLockData(const Xml& xml, const LockData& lock_data)
{
    MakeLock("Velm.Kivoro.LockItem");
    if (xml)
        Init(xml);
    // Comes after `Init`, so that the position in the data replaces the one from the element.
    if (lock_data.ignore_init && !is_editor_mode) {
        if (!transf)
            transf = Make<TouchTransform>(this);
        StandUpright(*transf, lock_data);
    }
    if (!lock->InitWithLockData(lock_data))
        return DropLock();
    if (!image_obj && settings)
        ReadDisplayLevel();
    ShowLock();
    return true;
}

bool LockController::InitSceneLockWithState(const Xml& xml, int scene_lock_state)
{
    MakeLock("Velm.Kivoro.LockScene");
    Init(xml);
    if (!lock->InitWithState(scene_lock_state))
        return DropLock();
    if (!xml)
        ScaleAsAssets();
    ShowLock();
    return true;
}

void LockController::StandUpright(TouchTransform& transform, const LockData& lock_data)
{
    const Point place = lock_data.converted_position.value_or(Point());
    transform.pos_x = place.x;
    transform.pos_y = place.y;
    // A parent with just one negative scale is mirrored, which reverses the direction of turns.
    // Under a parent turned by 30, an unturned lock gets -30, or 30 if the parent is mirrored.
    const bool is_mirrored = (lock_data.parent_scale_x < 0) != (lock_data.parent_scale_y < 0);
    transform.rotation =
        is_mirrored ? lock_data.parent_rotation : transform.rotation - lock_data.parent_rotation;
    // A zero scale can't be undone by division, so the lock keeps its own. Otherwise a parent
    // scale of 0.5 turns a lock scale of 1 into 2.
    if (lock_data.parent_scale_x == 0 || lock_data.parent_scale_y == 0)
        return;
    transform.scale_x /= lock_data.parent_scale_x;
    transform.scale_y /= lock_data.parent_scale_y;
}

void LockController::ScaleAsAssets()
{
    transf->scale_x *= Config::global_assets_scale;
    transf->scale_y *= Config::global_assets_scale;
}

/// Above the picture, below the sparks of a tap.
void LockController::ShowLock()
{
    Add(lock);
    if (Holds(obj_effects.Get()))
        Add(obj_effects);
    if (has_image)
        lock->SetImage();
}

void LockController::ReadDisplayLevel()
{
    SetDisplayLevel(settings->GetInt("display_level", "value", 1) > 0);
}

void LockController::SetCallbacks(const Notification& unlocking, const Notification& unlocked)
{
    if (!lock)
        return;
    unlocking_callback = unlocking;
    unlocked_callback = unlocked;
}

// Opening

void LockController::Update(double dt)
{
    PlayObj::Update(dt);
    if (lock)
        lock->Update(dt);
}

void LockController::SetClicked()
{
    PlayClickAnim();
    PlayClickEffect();
    if (click_sound && click_sound->state != VelmSound::STAT_PLAYING)
        click_sound->Play();
}

void LockController::TryUnlock()
{
    if (lock)
        lock->TryUnlock();
}

void LockController::Purchase()
{
    if (lock)
        lock->Purchase();
}

void LockController::Unlock()
{
    if (lock)
        lock->Unlock();
}

void LockController::OnUnlocking()
{
    unlocking_callback(locked_obj.Lock());
}

void LockController::OnUnlocked()
{
    // The picture goes first, so the callback finds it already removed.
    if (image_obj)
        image_obj->RemoveFromParent();
    unlocked_callback(locked_obj.Lock());
}

// Appearance

void LockController::SetImage(const Ref<Resource>& resource)
{
    PlayObj::SetImage(resource);
    if (!resource)
        return;
    has_image = true;
    if (lock)
        ShowLock();
}

void LockController::SetLockImage()
{
    has_image = true;
    if (lock)
        lock->SetImage();
}

void LockController::ResetLockImage()
{
    has_image = false;
    if (lock)
        lock->ResetImage();
}

void LockController::SetDisplayLevel(bool visible)
{
    // Without a lock the subtype is 0, so this test also guards the pointer.
    if (GetLockSubtype() == LockBase::SUBTYPE_LEVEL_LOCK)
        lock->SetDisplayLevel(visible);
}

void LockController::SetInactive(bool on)
{
    if (lock)
        lock->SetInactive(on);
}

} // namespace Velm::Kivoro
