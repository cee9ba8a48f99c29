#pragma once

#include "framework/Locks/LockBase.h"
#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The lock on a scene object: an object of its own, placed, pictured and animated by the lock's element
/// inside that of the locked object.
///
///     auto lock = Make<LockController>(this);
///     if (lock->InitItemLockWithLockData(lock_promo_data, terms)) {
///         lock->SetCallbacks({this, &PlayTool::Unlocking}, {this, &PlayTool::Unlocked});
///         Add(lock_controller = lock);
///     }
///
/// The locked object updates it, and on a tap calls `SetClicked`, then `TryUnlock`. Without a lock it is
/// open and does nothing.
class LockController : public PlayObj
{
public:
    enum // what completed scenes say of an object
    {
        SCENE_LOCK_STATE_UNLOCKED,
        SCENE_LOCK_STATE_UNLOCK, // completed since it was last seen: the opening shows once
        SCENE_LOCK_STATE_LOCKED
    };
    using Notification = Runtime::Callback<const Runtime::Ref<PlayObj>&>; // gets the locked object

    explicit LockController(const Runtime::Ref<PlayObj>& locked_obj = nullptr);

    void SetEditorMode(bool on) { is_editor_mode = on; } // before one of the next four

    // One of these makes the lock. The element may be absent. False when there is nothing to lock.
    bool InitPromoLock(const Runtime::Xml& xml, const Runtime::Ref<PromoTemplateData>& promo,
                       bool force_scale = false);
    bool InitLevelLockWithPromoData(const Runtime::Xml& xml, const Runtime::Ref<PromoTemplateData>& promo);
    bool InitItemLockWithLockData(const Runtime::Xml& xml, const LockData& lock_data);
    bool InitSceneLockWithState(const Runtime::Xml& xml, int scene_lock_state);
    void SetCallbacks(const Notification& unlocking, const Notification& unlocked); // after them

    void Update(double dt) override;

    bool IsLocked() const { return lock && lock->IsLocked(); }
    void SetClicked(); // its animation, effect and sound for a tap
    void TryUnlock();
    void Purchase();
    void Unlock();

    int GetLockType() const { return lock ? lock->type : 0; } // see `LockBase`
    int GetLockSubtype() const { return lock ? lock->subtype : 0; }
    Runtime::Ref<PromoTemplateData> GetPromoData() const { return lock ? lock->promo_data : nullptr; }
    Runtime::Point GetLockSize() const { return lock ? lock->GetLockSize() : Runtime::Point{1, 1}; }

    // Its look
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    void SetLockImage(); // as with a picture of its own
    void ResetLockImage();
    void SetDisplayLevel(bool visible); // the number on a lock that a level opens
    void SetInactive(bool on);

private:
    void MakeLock(const char* clip);
    bool DropLock(); // there is nothing to lock; always false
    void StandUpright(const LockData& lock_data);
    void ScaleAsAssets();
    void ShowLock();
    void ReadDisplayLevel();
    void OnUnlocking();
    void OnUnlocked();

    Notification unlocking_callback;
    Notification unlocked_callback;
    Runtime::Weak<PlayObj> locked_obj;
    Runtime::Ref<LockBase> lock;
    bool is_editor_mode = false;
    bool has_image = false;
};

} // namespace Velm::Kivoro
