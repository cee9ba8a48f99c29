#pragma once

#include "core/Input/InputPoint.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPData.h"
#include "framework/Locks/PromoTemplateData.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class BtnLockedWithVideo;
class VideoAdClock;

/// A button of the promo screen. Each subclass in `UnlockButtons.cpp` is one way to open a promo; this class
/// handles taps and videos, and the video counter and the clock of the kinds whose clips have them.
class Template3BtnBuy : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_PURCHASING, // its video is running
        STAT_PURCHASED
    };

    struct Offer
    {
        Runtime::Ref<PromoTemplateData> promo_data;
        Runtime::Ref<IAPData> iap_data; // null if the registry has no product for the promo
        Runtime::Ref<GuiCoins> gui_coins;
    };

    explicit Template3BtnBuy(const Runtime::Symbol& art);

    /// A button whose wait is over, or that has no videos left, is `STAT_PURCHASED` at once.
    virtual void Init(const Offer& offer);
    /// Reads the count of videos again, which the shop and the map's locks share.
    void Activate();
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    bool Clicked(); // true once for each tap
    void Update(double dt);

    int state = STAT_DISABLED;
    const Runtime::Ref<BtnLockedWithVideo> obj; // the video counter; may be null
    const Runtime::Ref<VideoAdClock> ads_clock; // may be null

protected:
    ~Template3BtnBuy() override;

    // For subclasses to override. The first two are called only in `STAT_ENABLED`.
    virtual void Tapped() {}
    virtual void Idle() {} // in every frame without a tap
    virtual void VideoWatched() { Open(); }

    void ShowVideo(const char* placement);
    /// Unlocks the promo: for good, or for this visit if it locks again after playing.
    void Open();
    void ForgetWait(); // the saved wait counts as over
    bool IsWaiting() const;
    bool CanPay() const;
    void ShowWhetherAffordable();

    Offer offer;

private:
    void WaitForVideo();

    bool is_clicked = false;
};

} // namespace Velm::Kivoro
