#pragma once

#include "framework/Locks/BranchData.h"
#include "framework/Locks/PromoTemplateData.h"
#include "framework/Object/PlayObj.h"

#include <unordered_map>

namespace Velm::Kivoro
{

/// A link on a branch's map that leads to a chain of scenes. It decides whether a tap counts, and the map
/// decides how to open the link. `Init` also works outside a map.
class Template25PlayButton : public PlayObj
{
public:
    Template25PlayButton();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Adds the lock of the first promo scene on the link's chain, or else a lock that waits for other scenes
    /// to be completed.
    void InitLock(const std::unordered_map<int, Runtime::Ref<TemplateData>>& scenes);
    void SetCallbacks(const Runtime::Callback<Template25PlayButton&>& opening) { opening_callback = opening; }

    bool IsLocked() const;
    bool HasLevelLock() const;
    void TryUnlock();
    void Purchase();
    /// Points the link at its own scene again instead of the borrowed promo scene.
    void RestorePromoLink();
    void PlayClickEffects();

    void Update(double dt) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void UpdateStatusBarLocks() override;
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    bool PlayObjectAnimation(const std::string& keyword) override;
    void PlayObjectIdleAnimation() override;
    /// The hand passes over a link that still waits for other scenes or for a level.
    bool CanShowHint() override;

    /// The scene of the link that was touched last among those that borrow a promo scene, or 0. The next
    /// promo scene leads there instead of to its own next scene, and clears it.
    static inline int override_next_scene = 0;

    BranchData branch_data; // its `link_scene_id` is what the link opens now
    int original_branch_link_id = 0;
    int borrowed_promo_scene_id = 0; // opened instead of its own scene while it is locked
    Runtime::Ref<PromoTemplateData> promo_data;
    std::string branch_title;
    double scrollRate = 1; // 1 moves with the map
    double startPos_x = 0;
    bool invisible_while_locked = false;

private:
    bool InitPromoLock(LockController& lock);
    void HandleClick();
    /// Returns the first bar that is too low for this link, or null.
    Runtime::Ref<PlayStatusBar> LockingStatusBar() const;

    Runtime::Callback<Template25PlayButton&> opening_callback;
    bool inactive = false; // it leads to the movie theatre, but ads are off
};

} // namespace Velm::Kivoro
