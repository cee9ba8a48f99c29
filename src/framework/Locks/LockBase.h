#pragma once

#include "framework/IAPShop/IAPData.h"
#include "framework/Locks/LockData.h"
#include "framework/Locks/PromoTemplateData.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class CoinIndicator;

/// What keeps an object closed until the player meets a term. A `LockController` makes and hosts it. Its
/// views, the padlock, a price tag, a counter, are clips that open from the label "anim_completed".
class LockBase : public Runtime::Clip
{
public:
    enum // `state`; kinds of locks have their own from 100 on
    {
        STAT_DISABLED, // nothing locks
        STAT_LOCKED,
        STAT_UNLOCKING, // the opening plays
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

    // Each kind takes one of these. False when there is nothing to lock.
    virtual bool Init() { return false; }
    virtual bool InitWithState(int /*scene_lock_state*/) { return false; }
    virtual bool InitWithXML(const Runtime::Xml&) { return false; }
    virtual bool InitWithPromoData(const Runtime::Ref<PromoTemplateData>&) { return false; }
    virtual bool InitWithLockData(const LockData&) { return false; }

    virtual bool IsLocked() const { return state == STAT_LOCKED; }
    virtual void TryUnlock() {} // the player has tapped it
    virtual void Purchase() {}  // opens it, and remembers that where the kind does

    // Its look
    virtual void SetDisplayLevel(bool) {}
    virtual void SetImage() {} // the controller shows a picture in place of the padlock
    virtual void ResetImage() {}
    virtual void SetInactive(bool) {}
    virtual void UpdateTextScale() {}
    virtual Runtime::Point GetLockSize() const { return {Width(), Height()}; }

    virtual void Unlock(); // without a test
    virtual void Update(double dt);

    int state = STAT_DISABLED;
    int type;
    int subtype = 0;
    Runtime::Ref<IAPData> product; // of a promo lock
    Runtime::Ref<PromoTemplateData> promo_data;
    bool is_editor_lock = false; // it shows whatever the player's progress
    bool has_image = false;
    Runtime::Callback<> unlocking_callback; // the opening starts
    Runtime::Callback<> unlocked_callback;

protected:
    using Views = std::vector<Runtime::Ref<Clip>>;
    static void HideViews(const Views& views);
    static void RemoveHiddenViews(const Views& views); // they would count in the size of the locked object
    static void OpenViews(const Views& views);         // those that are shown
    static bool HaveOpened(const Views& views);

    /// Takes the price and makes the `Purchase`, or shows that the player is short of coins.
    void PayCoins(int price, CoinIndicator& tag);
    static bool TestLevel(int level); // a player who is short of it is shown so
    static bool AreVideosOffered();
    bool IsOpening() const { return state == STAT_UNLOCKING || state == STAT_UNLOCKED; }
};

} // namespace Velm::Kivoro
