/*
 * Shows one pop-up in two forms: a question with a price and two buttons, or a warning with only a
 * close button. Both activation methods go through Open, which sets every part's visibility, so
 * nothing carries over from the form shown before. A confirmed purchase runs the callback, the
 * sound and the closing in that order. Hiding starts an animation, and HandleHiding leaves once
 * that has ended.
 */
#include "framework/PopUps/PopUpBuyWithCoins.h"

#include "core/UI/FitPicture.h"
#include "telemetry/SceneTesting/PreviewControl.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<PopUpBuyWithCoins> REGISTERED("Velm.Kivoro.PopUpBuyWithCoins");

constexpr Point PICTURE_BOX = {348, 204};
constexpr double REPLAY_SECONDS = 2;

} // namespace

PopUpBuyWithCoins::PopUpBuyWithCoins(const Symbol& art)
    : PopUpBase(art)
    , btn_confirm(RequiredChild<ButtonProtected>("btn_confirm"))
    , btn_cancel(RequiredChild<Button>("btn_cancel"))
    , img_obj(RequiredChild<Container>("img_obj"))
    , price_obj(RequiredChild<Container>("price_obj"))
    , not_enough_text_obj(RequiredChild("not_enough_text_obj"))
    , buy_sound(Make<VelmSound>(Sound::Named("SoundBuy")))
{
    btn_confirm->callback_click = {this, &PopUpBuyWithCoins::OnConfirm};
    btn_cancel->callback_click = {this, &PopUpBuyWithCoins::OnCloseClick};
}

void PopUpBuyWithCoins::SetImage(const Ref<DisplayObject>& picture)
{
    // Emptied before the null test, so a null picture leaves the box empty instead of showing the
    // previous item.
    img_obj->RemoveAll();
    if (!picture)
        return;
    FitPicture(*picture, PICTURE_BOX);
    img_obj->Add(picture);
}

void PopUpBuyWithCoins::ActivateAsConfirm(int price)
{
    last_price = price;
    price_obj->Child<TextField>("price_txt")->SetText(Numbers::ToText(price));
    Open(true);
}

void PopUpBuyWithCoins::ActivateAsWarning()
{
    Open(false);
}

void PopUpBuyWithCoins::Open(bool can_buy)
{
    timer = REPLAY_SECONDS;
    price_obj->SetVisible(can_buy);
    btn_cancel->SetVisible(can_buy);
    btn_confirm->SetVisible(can_buy);
    btn_confirm->Reset();
    not_enough_text_obj->SetVisible(!can_buy);
    btn_close->SetVisible(!can_buy);
    Activate(true);
}

void PopUpBuyWithCoins::OnConfirm(ButtonProtected&)
{
    // The button is still there while the pop-up goes away: a second tap must not buy again.
    if (state != STAT_SHOWING && state != STAT_WAITING)
        return;
    callback_confirm();
    buy_sound->Play();
    Close();
}

void PopUpBuyWithCoins::Hide()
{
    // Only the first call starts the animation, so a repeated one cannot set it back to its
    // beginning.
    if (state != STAT_HIDING)
        GoToAndPlay("anim_out");
    state = STAT_HIDING;
}

void PopUpBuyWithCoins::HandleWaiting(double dt)
{
    // The timer runs down only while auto_buy_item is set. This path closes without calling
    // callback_confirm, so nothing is bought.
    if (SceneTesting::PreviewControl::auto_buy_item && (timer -= dt) <= 0)
        Close();
}

void PopUpBuyWithCoins::HandleHiding(double)
{
    // The last frame also counts, for art whose animation ends without the label "out".
    if (CurrentLabel() == "out" || IsOnLastFrame())
        Leave();
}

} // namespace Velm::Kivoro
