/*
 * Lays out a shop card's buttons for coins, Facebook and videos, and keeps them in one list for
 * hiding, disabling and following touches. `ShowButtons` decides which are visible and in which
 * slot they stand. `WatchTouch` ties a pressed button to its input point, and `Update` lets go of
 * the point once it is deleted. The video button is optional, so code that names it checks for
 * null first.
 */
#include "promo/IAPShop/ShopObjButtons.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<BtnBuyWithCoins> REGISTERED_COINS("Velm.Kivoro.BtnBuyWithCoins");
const ClipClass<ShopObjButtons> REGISTERED("Velm.Kivoro.ShopObjButtons");

constexpr double VIDEO_BUTTON_X = 187;
constexpr Point LOCKED_SHIFT = {-55, -50}; // of a button from its slot
constexpr Point UNLOCKED_SHIFT = {-55, 0};

} // namespace

BtnBuyWithCoins::BtnBuyWithCoins(const Symbol& art)
    : Button(art)
    , t_price(RequiredChild<TextField>("t_price"))
    , coin_anim(Child<Clip>("coin_anim"))
{
}

void BtnBuyWithCoins::ShowNotEnough()
{
    if (coin_anim)
        coin_anim->GoToAndPlay("anim_not_enough");
}

// `pos2` is read from the coin button before `ShowButtons` can move it, so the slots stay as the
// art has them however often the layout changes.
ShopObjButtons::ShopObjButtons(const Symbol& art)
    : Clip(art)
    , btn_buy_with_coins(RequiredChild<BtnBuyWithCoins>("btn_buy_with_coins"))
    , btn_buy_with_facebook(RequiredChild<ButtonProtected>("btn_buy_with_facebook"))
    , btn_unlock_with_video(Child<BtnLockedWithVideoSmall>("btn_unlock_with_video"))
    , buttons{btn_buy_with_coins, btn_buy_with_facebook}
    , pos1(RequiredChild("first_slot")->Position())
    , pos2(btn_buy_with_coins->Position())
{
    // The clock is not put into `buttons`, and nothing else in this class shows it again.
    if (const Ref<DisplayObject> clock = Child("btn_unlock_with_time"))
        clock->SetVisible(false);
    if (btn_unlock_with_video) {
        btn_unlock_with_video->SetX(VIDEO_BUTTON_X);
        buttons.push_back(btn_unlock_with_video);
    }
}

void ShopObjButtons::ShowButtons(bool unlocked, bool coins, bool like, bool videos)
{
    // Videos take the place of coins: when this holds, the coin button stays hidden even if
    // `coins` is true.
    const bool counts_videos = !unlocked && videos && btn_unlock_with_video && btn_unlock_with_video->locked;
    // Needed for the video button, which the code below only ever shows; one left from an earlier
    // call would stay.
    Hide();
    btn_buy_with_coins->SetVisible(coins && !counts_videos);
    btn_buy_with_facebook->SetVisible(like);
    if (counts_videos)
        btn_unlock_with_video->SetVisible(true);

    if (!unlocked) {
        btn_buy_with_coins->SetPosition(pos1 + LOCKED_SHIFT);
        // Takes the second slot when a coin or video button is offered, and moves up to the first
        // when it stands alone.
        btn_buy_with_facebook->SetPosition((coins || counts_videos ? pos2 : pos1) + LOCKED_SHIFT);
    } else if (coins != like) {
        // Just one of the two is visible here, so both can be given the same place.
        btn_buy_with_coins->SetPosition(pos2 + UNLOCKED_SHIFT);
        btn_buy_with_facebook->SetPosition(pos2 + UNLOCKED_SHIFT);
    }
}

void ShopObjButtons::Hide()
{
    for (const Ref<ButtonBase>& button : buttons)
        button->SetVisible(false);
}

void ShopObjButtons::Disable()
{
    for (const Ref<ButtonBase>& button : buttons)
        button->active = false;
}

void ShopObjButtons::WatchTouch(const Ref<InputPoint>& point)
{
    // A button that already has a touch keeps it, so a second finger cannot replace the first.
    for (const Ref<ButtonBase>& button : buttons)
        if (button->down && !button->touch)
            button->touch = point;
}

void ShopObjButtons::Update(double dt)
{
    btn_buy_with_facebook->Update(dt);
    // Once the reference is dropped, `WatchTouch` can give the button a new point at the next
    // press.
    for (const Ref<ButtonBase>& button : buttons)
        if (button->touch && button->touch->deleted)
            button->touch = nullptr;
}

} // namespace Velm::Kivoro
