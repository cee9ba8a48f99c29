/*
 * Runs the pop-up that offers to raise a low bar for coins or a video. The offer and its result
 * are static, so other code can set and read them without the instance, which the static methods
 * reach through `obj`. Taps only change `state`, and `Update` acts on it later: accepted coins are
 * granted in the next call, while a video first waits until it has been watched. Fill in the offer
 * after the window is built, since the constructor clears it.
 */
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Storage/SavedData.h"
#include "core/UI/FitPicture.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/PopUps/Offers.h"

#include "runtime/picture/Drawing.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<PopupStatusNotEnough> REGISTERED("Velm.Kivoro.PopupStatusNotEnough");

constexpr int VIDEO_FACE = 1; // frames of its button
constexpr int COINS_FACE = 2;
constexpr Rect PICTURE_AREA = {0, 0, 460, 360};
constexpr double PICTURE_CORNER = 100;
constexpr double ICON_SIZE = 40.55;

/// Centres a masked image in an area, replacing the holder's previous one.
void Replace(Ref<Container>& last, Container& holder, const Ref<DisplayObject>& image, const Rect& area,
             const Ref<Shape>& mask)
{
    // The width already includes the present scale, so the ratio is multiplied by it. The longer
    // side decides: 920 by 400 in an area of 460 by 360 is halved to 460 by 200. A picture of 480
    // by 460 becomes about 460 by 441, and the mask cuts off what sticks out.
    const double width = image->Width(), height = image->Height();
    image->SetScale(image->ScaleX() * (width > height ? area.width / width : area.height / height));
    CentrePicture(*image, area);
    image->SetMask(mask);
    if (last)
        last->RemoveFromParent();
    // Image and mask share a container, so that the next call removes both together.
    last = Make<Container>();
    last->Add(image);
    last->Add(mask);
    holder.Add(last);
}

} // namespace

// The button's children are looked up through `btn_watch_ad`, so that member has to stay declared
// before them.
PopupStatusNotEnough::PopupStatusNotEnough(const Symbol& art)
    : Clip(art)
    , btn_close(RequiredChild("btn_close"))
    , popup_image(RequiredChild<Container>("popup_image"))
    , btn_watch_ad(RequiredChild<Clip>("btn_watch_ad"))
    , buy_with_coins(btn_watch_ad->RequiredChild<Container>("buy_with_coins"))
    , t_price(buy_with_coins->Child<TextField>("t_price"))
    , status_image(btn_watch_ad->RequiredChild<Container>("status_image"))
{
    // Set before `Hide`, which finds the instance through it.
    obj = this;
    Forget();
    Hide();
}

PopupStatusNotEnough::~PopupStatusNotEnough()
{
    if (!obj) // the next window's instance may exist already
        Forget();
}

void PopupStatusNotEnough::Forget()
{
    state = STAT_DISABLED;
    price = status_increase = status_amount = 0;
    status_id.clear();
    timer = 0;
    link_to_scene = -1;
    go_to_link = false;
}

// Without an instance, or without the video asked for, `state` stays as it was. This doesn't
// choose what the button offers; `ShowPrice` or `ShowVideoOffer` does.
void PopupStatusNotEnough::Show(bool increase_with_ad)
{
    const Ref<PopupStatusNotEnough> clip = obj.Lock();
    if (!clip || (increase_with_ad && !AdServices::CanShowAd(AdLocation::KEYWORD_INCREASE_STATUS)))
        return;
    clip->GoToAndPlay("anim_in");
    clip->SetVisible(true);
    state = STAT_WAITING_FOR_ACTION;
    Offers::Track("Opened StatusNotEnough Popup");
}

// Leaves `status_amount` and `go_to_link` alone, so that they can still be read after the pop-up
// has closed.
void PopupStatusNotEnough::Hide()
{
    state = STAT_DISABLED;
    if (const Ref<PopupStatusNotEnough> clip = obj.Lock()) {
        clip->btn_watch_ad->GoToAndStop(COINS_FACE);
        clip->SetVisible(false);
    }
}

// Display

void PopupStatusNotEnough::ShowFace(int frame)
{
    // The frame is also the record of which offer is showing: `ShowVideoAd` reads it back to
    // decide what a tap means.
    btn_watch_ad->GoToAndStop(frame);
    buy_with_coins->SetVisible(frame == COINS_FACE);
    status_image->SetVisible(frame == VIDEO_FACE);
}

void PopupStatusNotEnough::ShowPrice(int coins)
{
    ShowFace(COINS_FACE);
    // `ShowVideoAd` reads the price back from this text, so it must remain a plain number.
    t_price->SetText(Numbers::ToText(coins));
}

void PopupStatusNotEnough::ShowVideoOffer(const Ref<DisplayObject>& icon)
{
    ShowFace(VIDEO_FACE);
    if (!icon)
        return;
    // The icon is drawn inside `status_image`, so its scale is divided out: at a scale of 0.5 the
    // size is 81.1 units, which shows as 40.55.
    const double size = ICON_SIZE / status_image->ScaleX();
    const auto mask = Make<Shape>();
    mask->GetDrawing().BeginFill(0);
    mask->GetDrawing().Circle(size / 2, size / 2, size / 2);
    mask->GetDrawing().EndFill();
    Replace(icon_cont, *status_image, icon, {0, 0, size, size}, mask);
}

void PopupStatusNotEnough::SetPicture(const Ref<DisplayObject>& picture)
{
    if (!picture)
        return;
    const auto [x, y, width, height] = PICTURE_AREA;
    image_mask = Make<Shape>();
    Drawing& drawing = image_mask->GetDrawing();
    drawing.BeginFill(0);
    drawing.RoundRectangle(x, y, width, height, PICTURE_CORNER, PICTURE_CORNER);
    drawing.EndFill();
    drawing.BeginFill(0);
    // Fills the strip from 260 to 360, over the two lower rounded corners.
    drawing.Rectangle(x, height - PICTURE_CORNER, width, PICTURE_CORNER); // the lower corners are square
    drawing.EndFill();
    Replace(image_cont, *popup_image, picture, PICTURE_AREA, image_mask);
}

// Input

bool PopupStatusNotEnough::CheckTouch(const Ref<InputPoint>& touch)
{
    const Point at = touch->Position();
    if (btn_watch_ad->HitsShape(at)) {
        ShowVideoAd();
        return true;
    }
    if (state == STAT_INCREASE_WITH_COINS) // a second finger must not close what the first is paying for
        return true;
    if (btn_close->HitsShape(at)) {
        Offers::Track("Clicked To Close StatusNotEnough Popup");
        state = STAT_CLOSE_POPUP;
        return true;
    }
    if (popup_image->HitsBox(at)) {
        // A tap on the picture closes the pop-up with or without a link; this only records whether
        // there is a scene to go to.
        go_to_link = link_to_scene != -1 && link_to_scene != 0;
        state = STAT_CLOSE_POPUP;
    }
    return HitsShape(at);
}

void PopupStatusNotEnough::ShowVideoAd()
{
    if (btn_watch_ad->CurrentFrame() == VIDEO_FACE) {
        // If no video starts, the pop-up stays open and the player can tap again.
        if (!AdServices::ShowAd(AdLocation::KEYWORD_INCREASE_STATUS, true))
            return;
        state = STAT_VIDEO_AD;
        return Offers::Track("Clicked To IncreaseStatusBar With Video Ad");
    }
    price = Numbers::Integer(t_price->Text());
    // Having exactly the price is enough. With fewer coins the pop-up closes and grants nothing.
    // No coins are taken here.
    if (SavedData::coins >= price)
        state = STAT_INCREASE_WITH_COINS;
    else
        Hide();
}

void PopupStatusNotEnough::Update(double dt)
{
    timer -= dt;
    switch (state) {
    case STAT_CLOSE_POPUP:
        Hide();
        break;
    case STAT_INCREASE_WITH_AD:
    case STAT_INCREASE_WITH_COINS:
        // Only announces the grant; the value of the bar isn't changed here. This happens even if
        // no bar has that id.
        status_amount = status_increase;
        if (const Ref<PlayStatusBar> bar = GuiStatusBar::GetStatusBarByID(status_id))
            GuiStatusBar::StoreStatus(*bar); // the price is taken in this frame: one save holds both
        Hide();
        break;
    case STAT_VIDEO_AD:
        if (Offers::TakeWatchedVideo()) {
            Hide();
            // Set after `Hide`, which resets the state. The next `Update` then makes the grant.
            state = STAT_INCREASE_WITH_AD;
        }
        break;
    }
}

} // namespace Velm::Kivoro
