#pragma once

#include "framework/IAPShop/IAPData.h"
#include "framework/Locks/LockData.h"
#include "framework/Locks/PromoTemplateData.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class CoinIndicator;

/// The base class of locks, which keep an object closed until the player meets a condition. A
/// `LockController` creates and owns the lock. Its views (padlock, price tag, counter) are clips whose
/// opening animation starts at the label "anim_completed".
class LockBase : public Runtime::Clip
{
public:
    enum // `state`; subclasses number their own states from 100
    {
        STAT_DISABLED, // there is nothing to lock
        STAT_LOCKED,
        STAT_UNLOCKING, // the opening animation is playing
        STAT_UNLOCKED
    };
    enum // `type`
    {
        TYPE_PROMO_LOCK = 1,
        TYPE_SCENE_LOCK,
        TYPE_LEVEL_LOCK,
        TYPE_ITEM_LOCK
    };
    enum // `subtype`: what opens it
    {
        SUBTYPE_ADS_LOCK = 2,
        SUBTYPE_COINS_LOCK,
        SUBTYPE_LEVEL_LOCK,
        SUBTYPE_TIME_LOCK
    };

    explicit LockBase(const Runtime::Symbol& art = {}, int type = 0);

    // Each subclass overrides one of these. They return false if there is nothing to lock.
    virtual bool Init() { return false; }
    virtual bool InitWithState(int /*scene_lock_state*/) { return false; }
    virtual bool InitWithXML(const Runtime::Xml&) { return false; }
    virtual bool InitWithPromoData(const Runtime::Ref<PromoTemplateData>&) { return false; }
    virtual bool InitWithLockData(const LockData&) { return false; }

    virtual bool IsLocked() const { return state == STAT_LOCKED; }
    /// Called when the player taps the lock. Opens it if the condition can be met.
    virtual void TryUnlock() {}
    /// Returns false if the player can't open it as things are: the coins or the level are lacking, and there
    /// are no videos to earn them with.
    virtual bool CanBeOpened() const { return true; }
    /// Opens the lock, and records that in the saved data if this kind of lock is permanent.
    virtual void Purchase() {}

    // Appearance
    virtual void SetDisplayLevel(bool) {}
    /// Hides the padlock, because the controller shows a picture instead.
    virtual void SetImage() {}
    virtual void ResetImage() {}
    virtual void SetInactive(bool) {}
    virtual void UpdateTextScale() {}
    Runtime::Point GetLockSize() const { return {Width(), Height()}; }

    /// Opens the lock without checking its condition.
    virtual void Unlock();
    virtual void Update(double dt);

    int state = STAT_DISABLED;
    int type;
    int subtype = 0;
    Runtime::Ref<IAPData> product; // set for a promo lock
    Runtime::Ref<PromoTemplateData> promo_data;
    bool is_editor_lock = false; // for the builder: shown regardless of the player's progress
    bool has_image = false;
    Runtime::Callback<> unlocking_callback; // called when the opening starts
    Runtime::Callback<> unlocked_callback;

protected:
    using Views = std::vector<Runtime::Ref<Clip>>;
    static void HideViews(const Views& views);
    /// Removes the hidden views, which would otherwise add to the size of the locked object.
    static void RemoveHiddenViews(const Views& views);
    /// Starts the opening animation of the visible views.
    static void OpenViews(const Views& views);
    static bool HaveOpened(const Views& views);

    /// Charges the price, calls `Purchase` and saves. If the player has too few coins, plays the "not enough"
    /// feedback instead.
    void PayCoins(int price, CoinIndicator& tag);
    /// Returns true if the player has reached `level`. Otherwise plays the "not enough" feedback.
    static bool TestLevel(int level);
    static bool AreVideosOffered();
    static bool AreLevelsGained(); // if not, a lock that asks for a level could never open
    bool IsOpening() const { return state == STAT_UNLOCKING || state == STAT_UNLOCKED; }
};

} // namespace Velm::Kivoro
