#pragma once

#include "framework/Locks/LevelLock.h"
#include "framework/Locks/LockBase.h"

namespace Velm::Kivoro
{

/// The lock on a link to a promo scene that requires a level.
class LockLevel : public LockBase
{
public:
    explicit LockLevel(const Runtime::Symbol& art);

    bool InitWithPromoData(const Runtime::Ref<PromoTemplateData>& promo) override;
    /// Opens at once, without an animation, if the player has the level.
    void TryUnlock() override;
    void SetDisplayLevel(bool visible) override { view_lock_level->SetLockLevelTextVisibility(visible); }
    void SetImage() override;
    void ResetImage() override;
    void SetInactive(bool on) override { view_inactive->SetVisible(on); }
    void UpdateTextScale() override { view_lock_level->UpdateTextScale(); }

    const Runtime::Ref<LevelLock> view_lock_level;
    const Runtime::Ref<Clip> view_inactive;

private:
    int level_to_unlock = 0;
};

} // namespace Velm::Kivoro
