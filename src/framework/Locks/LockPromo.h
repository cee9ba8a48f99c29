#pragma once

#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/Locks/CoinIndicator.h"
#include "framework/Locks/LockBase.h"
#include "framework/Locks/TimeLock.h"

namespace Velm::Kivoro
{

/// The lock on a link to a promo scene that is opened by videos, coins or waiting. It only ever locks in the
/// builder.
class LockPromo : public LockBase
{
public:
    static constexpr int STAT_SHOWING_AD = 101;

    explicit LockPromo(const Runtime::Symbol& art);

    bool InitWithPromoData(const Runtime::Ref<PromoTemplateData>& promo) override;
    bool IsLocked() const override;
    /// Does nothing unless the promo has `do_not_show_promo`; otherwise the link leads to the promo scene.
    void TryUnlock() override;
    void Purchase() override;
    void SetImage() override;
    void ResetImage() override;
    void SetInactive(bool on) override { view_inactive->SetVisible(on); }
    void Unlock() override;
    void Update(double dt) override;

    const Runtime::Ref<Clip> view_lock_basic;
    const Runtime::Ref<Clip> view_lock_consumable;
    const Runtime::Ref<TimeLock> view_lock_time;
    const Runtime::Ref<CoinIndicator> view_coins_indicator;
    const Runtime::Ref<BtnLockedWithVideoSimple> view_ads_once_indicator;
    const Runtime::Ref<BtnLockedWithVideoSmall> view_ads_multiple_indicator;
    const Runtime::Ref<Clip> view_inactive;

private:
    void LockWithVideos();
    void LockWithCoins();
    void LockWithTime();
    void ShowBody();
    void VideoEnded();
    bool TakesSeveralVideos() const { return promo_data->price_ads > 1; }

    Views OpeningViews() const;
};

} // namespace Velm::Kivoro
