#pragma once

#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/Locks/CoinIndicator.h"
#include "framework/Locks/LevelLock.h"
#include "framework/Locks/LockBase.h"

namespace Velm::Kivoro
{

/// The lock on a tool or a card. It is opened by one video, by coins or by the player's level.
class LockItem : public LockBase
{
public:
    static constexpr int STAT_SHOWING_AD = 100;

    explicit LockItem(const Runtime::Symbol& art);

    bool InitWithLockData(const LockData& data) override;
    bool IsLocked() const override { return lock_data && (state == STAT_LOCKED || state == STAT_SHOWING_AD); }
    void TryUnlock() override;
    bool CanBeOpened() const override;
    void Purchase() override;
    void SetDisplayLevel(bool visible) override { view_lock_level->SetLockLevelTextVisibility(visible); }
    void Unlock() override;
    void Update(double dt) override;

    std::optional<LockData> lock_data;
    const Runtime::Ref<Clip> view_lock_basic;
    const Runtime::Ref<Clip> view_lock_consumable;
    const Runtime::Ref<LevelLock> view_lock_level;
    const Runtime::Ref<CoinIndicator> view_coins_indicator;
    /// Shown instead of the padlock when `is_legacy` is set.
    const Runtime::Ref<BtnLockedWithVideoSimple> view_ads_once_indicator_legacy;
    /// Never shown; it only counts the video.
    const Runtime::Ref<BtnLockedWithVideoSimple> view_ads_once_indicator;

private:
    // These three return false if there is nothing to lock, for example because the condition is already met.
    bool LockWithVideo();
    bool LockWithCoins();
    bool LockWithLevel();
    bool IsBought() const; // true if the saved data say that it was opened with coins
    void ShowPadlock();
    void VideoEnded();

    Views OpeningViews() const;
    Views AllViews() const;
};

} // namespace Velm::Kivoro
