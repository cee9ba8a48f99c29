/*
 * Shows a button that plays an entrance, loops an idle animation and hands clicks to
 * callback_click. One state field steers it: Show and Hide change it, Update moves it from
 * entrance to idle when the timeline reaches an end label, and a disabled button refuses Show
 * until Enable is called. Title and icon go into optional children of the art and are ignored
 * where those are absent.
 */
#include "framework/ExpandablePanel/ExpandablePanelButton.h"

#include "core/Storage/Data.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<ExpandablePanelButton> REGISTERED("Velm.Kivoro.ExpandablePanelButton");

/// Centres the icon in the box, as large as its proportions allow. The box is in the coordinates of the
/// icon's parent.
void Fit(DisplayObject& icon, const Rect& box)
{
    // Taken before either size is changed. A 200 by 100 icon has proportion 2, so a 100 by 100 box
    // makes it 100 by 50.
    const double proportion = icon.Width() / icon.Height();
    icon.SetWidth(proportion < 1 ? box.height * proportion : box.width);
    icon.SetHeight(proportion > 1 ? box.width / proportion : box.height);
    // Moves the icon by the gap between the two centres, because its origin need not be its
    // centre. The icon must already have a parent.
    icon.SetPosition(icon.Position() + box.Centre() - icon.BoundsIn(icon.Parent().Get()).Centre());
}

} // namespace

ExpandablePanelButton::ExpandablePanelButton(const Symbol& art)
    : Clip(art)
    , obj(Child<Clip>("obj"))
    , title_text(obj ? obj->Child<TextField>("title_text") : nullptr)
    , icon_obj(obj ? obj->Child("icon_obj") : nullptr)
{
    SetHandCursor(true);
    SetChildrenTouchable(false);
    Hide();
}

void ExpandablePanelButton::Show()
{
    if (state == STAT_DISABLED)
        return Hide();
    Pointer().click.Add(this, &ExpandablePanelButton::ClickHandler);
    Resize();
    if (HasLabel("anim_start")) {
        state = STAT_ANIM_IN;
        GoToAndPlay("anim_start");
    }
    SetVisible(true);
}

void ExpandablePanelButton::Hide()
{
    Pointer().click.Remove(this, &ExpandablePanelButton::ClickHandler);
    // Disable sets its state before it calls Hide, and that state must survive here.
    if (state != STAT_DISABLED)
        state = STAT_HIDDEN;
    Stop();
    SetVisible(false);
}

void ExpandablePanelButton::Enable()
{
    if (state == STAT_DISABLED)
        state = STAT_HIDDEN;
}

void ExpandablePanelButton::Disable()
{
    state = STAT_DISABLED;
    Hide();
}

void ExpandablePanelButton::Resize()
{
    // Stored once, so repeated calls don't add up: with x 20 and border 30, a right-aligned button
    // lands on 50 each time.
    if (!start_pos_x)
        start_pos_x = X();
    SetX(*start_pos_x + (align_left ? -Data::border_x : Data::border_x));
}

void ExpandablePanelButton::SetTitle(const std::string& text)
{
    if (title_text)
        title_text->SetText(text);
}

void ExpandablePanelButton::SetIcon(const Ref<DisplayObject>& icon)
{
    if (!icon_obj)
        return;
    // obj can't be null here, since icon_obj is only ever found through it.
    if (obj->Holds(icon_image.Get()))
        obj->Remove(icon_image);
    icon_image = icon;
    if (!icon)
        return;
    // Added before fitting, because Fit measures the icon in its parent.
    obj->Add(icon);
    Fit(*icon, icon_obj->BoundsIn(obj.Get()));
    icon_obj->SetVisible(false);
}

void ExpandablePanelButton::Update(double /*dt*/)
{
    if ((state == STAT_ANIM_IN && CurrentLabel() == "anim_start_end") ||
        (state == STAT_IDLE && CurrentLabel() == "anim_idle_end")) {
        state = STAT_IDLE;
        GoToAndPlay("anim_idle");
    }
}

void ExpandablePanelButton::ClickHandler(PointerEvent&)
{
    callback_click();
}

} // namespace Velm::Kivoro
