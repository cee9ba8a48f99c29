/*
 * Runs one purchase dialog at a time, from the opening animation to the closing one. Open fills it
 * from a card and picks the mode by comparing the price with the saved coins; ReadButtons is then
 * polled to learn the answer and start "anim_out", and HasClosed turns true at the label "out". No
 * coins are taken here.
 */
#include "framework/CategoryPanel/Template31Window.h"

#include "core/Storage/SavedData.h"
#include "core/UI/FitPicture.h"
#include "framework/CategoryPanel/Template31Placeholder.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<Template31Window> REGISTERED(Template31Window::SYMBOL);
const ClipClass<Template31Placeholder> REGISTERED_HOLDER(Template31Placeholder::SYMBOL);

constexpr int OPEN_FRAME = 8;

} // namespace

Template31Window::Template31Window(const Symbol& art)
    : Clip(art)
    , price_obj(RequiredChild<TextObj>("price_obj"))
    , msg_mc(RequiredChild("msg_mc"))
    , img_obj(RequiredChild<Container>("img_obj"))
    , buy_btn(RequiredChild<ButtonProtected>("buy_btn"))
    , cancel_btn(RequiredChild<Button>("cancel_btn"))
    , ok_btn(RequiredChild<Button>("ok_btn"))
{
    GoToAndStop(OPEN_FRAME); // the scene centres it by its full size
}

void Template31Window::Open(const Ref<PanelCard>& card)
{
    // A second tap while the window was closing must not count for this item.
    buy_btn->Reset();
    cancel_btn->Reset();
    ok_btn->Reset();
    buy_btn->locked = false;
    is_closing = false;

    // The old picture goes first, since the bounds of img_obj measured below would include it.
    if (img)
        img->RemoveFromParent();
    img = card->resource ? card->resource->GetBitmap() : nullptr;
    if (img) {
        const Rect box = img_obj->Bounds();
        FitPicture(*img, {box.width, box.height}, PanelCard::PICTURE_SHARE);
        img_obj->Add(img);
    }
    GoToAndPlay("anim_in");
    price_obj->t_text->SetText(card->priceObj->t_text->Text());
    item_target = card;
    // Having exactly the price is enough: 50 coins buy an item for 50.
    if (card->Price() <= SavedData::coins)
        SetBuy();
    else
        SetWarning();
}

void Template31Window::SetMode(bool can_buy)
{
    price_obj->GoToAndStop(1);
    msg_mc->SetVisible(!can_buy);
    buy_btn->SetVisible(can_buy);
    cancel_btn->SetVisible(can_buy);
    ok_btn->SetVisible(!can_buy);
}

bool Template31Window::CheckTouch(const Ref<InputPoint>& touch)
{
    return buy_btn->CheckTouch(touch) || cancel_btn->CheckTouch(touch);
}

bool Template31Window::ReadButtons(double dt)
{
    buy_btn->Update(dt);
    if (is_closing)
        return false;
    // The buy button is read first and decides the result. After any click is_closing stops
    // further reads until Open clears it, so one opening cannot sell twice.
    const bool buys = buy_btn->Clicked();
    is_closing = buys || cancel_btn->Clicked() || ok_btn->Clicked();
    if (is_closing)
        GoToAndPlay("anim_out");
    return buys;
}

} // namespace Velm::Kivoro
