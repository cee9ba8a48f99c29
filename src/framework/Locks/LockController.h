#pragma once

#include "framework/Locks/LockBase.h"
#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The lock on a scene object. It is a `PlayObj` itself: its position, picture and animations come from the
/// lock's element inside the element of the locked object.
///
///     auto lock = Make<LockController>(this);
///     if (lock->InitItemLockWithLockData(lock_promo_data, terms)) {
///         lock->SetCallbacks({this, &PlayTool::Unlocking}, {this, &PlayTool::Unlocked});
///         Add(lock_controller = lock);
///     }
///
/// The locked object updates it, and on a tap calls `SetClicked` and then `TryUnlock`. A controller that has
/// no lock counts as unlocked and does nothing.
class LockController : public PlayObj
{
public:
    enum // the lock state that follows from completed scenes
    {
        SCENE_LOCK_STATE_UNLOCKED,
        SCENE_LOCK_STATE_UNLOCK, // newly completed: the opening animation is shown once
        SCENE_LOCK_STATE_LOCKED
    };
    using Notification = Runtime::Callback<const Runtime::Ref<PlayObj>&>; // receives the locked object

    explicit LockController(const Runtime::Ref<PlayObj>& locked_obj = nullptr);

    void SetEditorMode(bool on) { is_editor_mode = on; } // call before one of the four below

    // Call one of these to create the lock. `xml` may be absent. They return false if there is nothing to
    // lock.
    bool InitPromoLock(const Runtime::Xml& xml, const Runtime::Ref<PromoTemplateData>& promo,
                       bool force_scale = false);
    bool InitLevelLockWithPromoData(const Runtime::Xml& xml, const Runtime::Ref<PromoTemplateData>& promo);
    bool InitItemLockWithLockData(const Runtime::Xml& xml, const LockData& lock_data);
    bool InitSceneLockWithState(const Runtime::Xml& xml, int scene_lock_state);
    /// Sets the callbacks for the start and the end of the opening. Call it after the lock is created.
    void SetCallbacks(const Notification& unlocking, const Notification& unlocked);

    void Update(double dt) override;

    bool IsLocked() const { return lock && lock->IsLocked(); }
    /// Returns true while the object's link stays shut until other scenes are completed. The other locks lead
    /// to the promo scene that opens them.
    bool ShutsLink() const { return IsLocked() && lock->type == LockBase::TYPE_SCENE_LOCK; }
    /// Plays the animation, effect and sound for a tap.
    void SetClicked();
    void TryUnlock();
    bool CanBeOpened() const { return !lock || lock->CanBeOpened(); }
    void Purchase();
    void Unlock();

    int GetLockType() const { return lock ? lock->type : 0; } // see `LockBase`
    int GetLockSubtype() const { return lock ? lock->subtype : 0; }
    Runtime::Ref<PromoTemplateData> GetPromoData() const { return lock ? lock->promo_data : nullptr; }
    Runtime::Point GetLockSize() const { return lock ? lock->GetLockSize() : Runtime::Point{1, 1}; }

    // Appearance
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    /// Hides the padlock, as if the lock had its own picture.
    void SetLockImage();
    void ResetLockImage();
    /// Shows or hides the number on a level lock.
    void SetDisplayLevel(bool visible);
    void SetInactive(bool on);
    /// Places a lock as its data says, and undoes the turn and the scale of the object that it lies in.
    static void StandUpright(TouchTransform& transform, const LockData& lock_data);

private:
    void MakeLock(const char* clip);
    /// Discards the lock when there is nothing to lock. Always returns false.
    bool DropLock();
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
