#pragma once

#include "core/UI/ButtonProtected.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"

namespace Velm::Kivoro
{

/// The button with a product's price in coins.
class BtnBuyWithCoins : public Button
{
public:
    explicit BtnBuyWithCoins(const Runtime::Symbol& art);

    void SetBuyStatus(bool status) { GoToAndStop(status ? 2 : 1); }
    void ShowNotEnough(); // shakes its coin

    const Runtime::Ref<Runtime::TextField> t_price;

private:
    const Runtime::Ref<Runtime::Clip> coin_anim; // may be null
};

/// The buttons of a shop card, one for each way of unlocking its product.
class ShopObjButtons : public Runtime::Clip
{
public:
    explicit ShopObjButtons(const Runtime::Symbol& art);

    /// Shows and places the buttons that a product offers. While videos remain to be watched, their counter
    /// takes the coin button's place.
    void ShowButtons(bool unlocked, bool coins, bool like, bool videos);
    void Hide();
    void Disable();
    /// The buttons are clicked by the pointer. This tells them of the same finger's touch, so that scrolling
    /// the shop with a finger on a price buys nothing.
    void WatchTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    const Runtime::Ref<BtnBuyWithCoins> btn_buy_with_coins;
    const Runtime::Ref<ButtonProtected> btn_buy_with_facebook;
    const Runtime::Ref<BtnLockedWithVideoSmall> btn_unlock_with_video; // may be null

private:
    std::vector<Runtime::Ref<ButtonBase>> buttons; // those of the three that exist
    const Runtime::Point pos1;                     // the two slots, as the art has them
    const Runtime::Point pos2;
};

} // namespace Velm::Kivoro
