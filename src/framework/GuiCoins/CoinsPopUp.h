#pragma once

#include "framework/GuiCoins/GuiCoin.h"
#include "framework/PopUps/PopUpBase.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// The button that offers coins for a video.
class BtnWatchAd : public Runtime::Clip
{
public:
    explicit BtnWatchAd(const Runtime::Symbol& art);

    const Runtime::Ref<Runtime::TextField> t_reward;
    const Runtime::Ref<GuiCoin> gui_coin;
};

/// Offers coins for a video; the ad location pays them. It is shown only if `ads_quibbo` is set, which the
/// hub never does. Otherwise it becomes the active pop-up but stays hidden.
class CoinsPopUp : public PopUpBase
{
public:
    enum
    {
        STAT_SHOWING_VIDEO_AD = 4,
        STAT_REWARDING
    };
    static constexpr const char* START_SHOW_ANIM_LABEL = "start";
    static constexpr const char* END_SHOW_ANIM_LABEL = "visible";
    static constexpr const char* WATCHED_AD_ANIM_LABEL = "got_coins";
    static constexpr const char* REWARDED_ANIM_LABEL = "rewarded";
    static constexpr const char* END_ANIM_LABEL = "end";

    explicit CoinsPopUp(const Runtime::Symbol& art);

    void Show() override;
    void Hide() override;
    bool isShowing() const { return state == STAT_SHOWING || state == STAT_WAITING; }
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    bool ads_quibbo = false;
    const Runtime::Ref<BtnWatchAd> btn_get_coins;

protected:
    void HandleShowing(double dt) override;
    void HandleHiding(double dt) override;

private:
    void RequestVideo();
    void WaitForVideo();
};

} // namespace Velm::Kivoro
