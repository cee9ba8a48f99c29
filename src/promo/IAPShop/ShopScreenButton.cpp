/*
 * Shows one product and keeps a small state machine for it. A locked card updates its buttons,
 * then looks at `purchased` and at their clicks, and sets a request that the next Update() clears.
 * An unlocked card follows a touch until its release and asks to be opened if it was a tap.
 * Prepare(), SetIcon() and Init() are to be called in this order, and Show() needs the product
 * that Init() stores.
 */
#include "promo/IAPShop/ShopScreenButton.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "framework/IAPShop/IAPList.h"

#include "runtime/base/Numbers.h"

#include <ranges>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<ShopScreenButton> REGISTERED("Velm.Kivoro.ShopScreenButton");

// A touch that has travelled 16 opens the card, one that has travelled 17 does not.
constexpr double TAP_DISTANCE = 17; // a touch that travels this far is a scroll

} // namespace

ShopScreenButton::ShopScreenButton(const Symbol& art)
    : Clip(art)
    , shop_buttons(Child<ShopObjButtons>("shop_buttons"))
    , t_title(RequiredChild<TextObj>("t_title"))
{
    // Going backwards through the children puts the topmost icon first, so SetIcon() fills that
    // one first. Each stays hidden until it has a picture.
    for (const Ref<DisplayObject>& child : Children() | std::views::reverse)
        if (const Ref<ShopBtnIcon> icon = child.As<ShopBtnIcon>())
            icons.emplace_back(icon)->SetVisible(false);
    t_title->SetTouchable(false);
}

void ShopScreenButton::Prepare()
{
    state = STAT_ACTIVE;
    icon_num = 0;
    for (const Ref<ShopBtnIcon>& icon : icons)
        icon->Reset();
}

void ShopScreenButton::SetIcon(const Ref<IAPData>& product)
{
    if (icon_num == icons.size() || !product || !product->promo_data)
        return;
    icons[icon_num]->GoToAndStop(1);
    // The slot counts as filled only if the picture could be set; otherwise the next call tries
    // the same one.
    if (icons[icon_num]->SetImage(product->promo_data->purchase_resource))
        icons[icon_num++]->SetVisible(true);
}

void ShopScreenButton::Init(const Ref<IAPData>& product)
{
    if (!product)
        return ErrorLog::Report("ShopScreenButton.Init no product");
    prod = product;
    Show();
    // Checked after Show(), which may itself unlock the product. No animation is played, as the
    // card is only being built.
    if (prod->purchased)
        SetPurchased(false);
    Update(0);
}

void ShopScreenButton::Show()
{
    // A touch or request left from before must not open a scene when the shop is shown again.
    if (state == STAT_OPEN || state == STAT_TOUCH)
        state = STAT_PURCHASED;
    t_title->Show(prod->title && !prod->title->empty() ? *prod->title : prod->id_short);
    if (!shop_buttons)
        return;
    // The videos are counted before the buttons are shown, because this can change `purchased`.
    if (shop_buttons->btn_unlock_with_video && prod->ads_active && prod->promo_data)
        CountVideos(*shop_buttons->btn_unlock_with_video);
    shop_buttons->btn_buy_with_coins->t_price->SetText(Numbers::ToText(prod->price_coins));
    shop_buttons->ShowButtons(prod->purchased, HasPrice(), prod->facebook_active, prod->ads_active);
}

/// No videos are left if all have been watched elsewhere, or if ads were off. Then a product with a price
/// shows its coin button. One without a price is unlocked, since no other button could do it.
void ShopScreenButton::CountVideos(BtnLockedWithVideo& counter)
{
    counter.Init(prod->promo_data->VideosLeftKey(), prod->price_ads);
    if (counter.locked || prod->purchased || HasPrice())
        return;
    IAPList::SetPurchasedProd(prod, false);
    SavedData::SaveLater();
}

bool ShopScreenButton::HasPrice() const
{
    // A price of 0 counts as none, even with coins active.
    return prod->coins_active && prod->price_coins > 0;
}

void ShopScreenButton::Disable()
{
    if (shop_buttons)
        shop_buttons->Disable();
}

void ShopScreenButton::SetPurchased(bool animate)
{
    state = STAT_PURCHASED;
    SetHandCursor(true);
    Disable();
    if (animate)
        GoToAndPlay("anim_purchased");
    else
        GoToAndStop("purchased");
}

bool ShopScreenButton::CheckTouch(const Ref<InputPoint>& point)
{
    // The buttons of a locked card are told of the touch, but the card does not claim it.
    if (state == STAT_ACTIVE && shop_buttons)
        shop_buttons->WatchTouch(point);
    if (state != STAT_PURCHASED || !HitsShape(point->Position()))
        return false;
    state = STAT_TOUCH;
    touch = point;
    return true;
}

void ShopScreenButton::Update(double dt)
{
    for (const Ref<ShopBtnIcon>& icon : icons)
        icon->Update();
    switch (state) {
    case STAT_ACTIVE:
        UpdateLocked(dt);
        break;
    case STAT_TOUCH:
        // The touch is let go in the same step that reads its distance.
        if (touch->deleted)
            state = std::exchange(touch, nullptr)->distance < TAP_DISTANCE ? STAT_OPEN : STAT_PURCHASED;
        break;
    case STAT_OPEN:
        state = STAT_PURCHASED;
        break;
    case STAT_BUY_WITH_COINS:
    case STAT_BUY_WITH_FACEBOOK:
    case STAT_SHOW_VIDEO_AD:
        state = STAT_ACTIVE;
        break;
    }
}

void ShopScreenButton::UpdateLocked(double dt)
{
    if (!shop_buttons || !prod)
        return;
    shop_buttons->Update(dt);
    // This catches a purchase made in any way, by the screen or elsewhere, and skips the clicks of
    // a card that is no longer locked.
    if (prod->purchased)
        return SetPurchased(true);
    // If several are clicked in one update, the last test wins: video over like, like over coins.
    if (shop_buttons->btn_buy_with_coins->Clicked())
        state = STAT_BUY_WITH_COINS;
    if (shop_buttons->btn_buy_with_facebook->Clicked())
        state = STAT_BUY_WITH_FACEBOOK;
    if (shop_buttons->btn_unlock_with_video && shop_buttons->btn_unlock_with_video->Clicked())
        state = STAT_SHOW_VIDEO_AD;
}

} // namespace Velm::Kivoro
