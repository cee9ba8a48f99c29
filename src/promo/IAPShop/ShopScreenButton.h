#pragma once

#include "framework/IAPShop/IAPData.h"
#include "promo/IAPShop/ShopBtnIcon.h"
#include "promo/IAPShop/ShopObjButtons.h"

namespace Velm::Kivoro
{

/// The shop's card of one product. It tells the screen what the player wants by a state that lasts one
/// update, and turns to its unlocked look by itself once the product is unlocked.
class ShopScreenButton : public Runtime::Clip
{
public:
    enum
    {
        STAT_ACTIVE = 0, // locked
        STAT_TOUCH = 1,  // unlocked and pressed
        STAT_BUY_WITH_COINS = 3,
        STAT_BUY_WITH_FACEBOOK = 4,
        STAT_PURCHASED = 5,
        STAT_OPEN = 6,
        STAT_SHOW_VIDEO_AD = 7
    };

    explicit ShopScreenButton(const Runtime::Symbol& art);

    void Prepare(); // locked and empty
    /// Puts the product's picture into the next free slot.
    void SetIcon(const Runtime::Ref<IAPData>& product);
    void Init(const Runtime::Ref<IAPData>& product);
    void Show();
    void Disable();
    /// Only an unlocked card takes a touch; the buttons of a locked one hear the pointer.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_ACTIVE;
    Runtime::Ref<IAPData> prod;
    std::vector<Runtime::Ref<ShopBtnIcon>> icons;    // the topmost first
    const Runtime::Ref<ShopObjButtons> shop_buttons; // may be null

private:
    void CountVideos(BtnLockedWithVideo& counter);
    bool HasPrice() const; // in coins
    void UpdateLocked(double dt);
    void SetPurchased(bool animate);

    const Runtime::Ref<TextObj> t_title;
    size_t icon_num = 0; // slots that are filled
    Runtime::Ref<InputPoint> touch;
};

} // namespace Velm::Kivoro
