/*
 * Opens and closes a panel by showing and hiding its parts, with `ui_state` recording how far it
 * has got. After `InitContent`, `Show` displays the button, `Expand` starts the opening animation
 * and `ApplyUpdate` notices its end. That step is driven either by the application's frames or by
 * the owner's calls to `Update`. Choose the mode before `Show`, because `Show` and `Hide` use it
 * to decide whether to register and unregister the frame handler.
 */
#include "framework/ExpandablePanel/ExpandablePanel.h"

#include "core/Storage/Data.h"

#include "runtime/loop/Application.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double OVERLAY_SPARE = 20; // beyond each edge of the screen
}

ExpandablePanel::ExpandablePanel(const Symbol& art)
    : Clip(art)
    , content(Child("content"))
    , bg_overlay(Child("bg_overlay"))
    , btn_close(Child<Button>("btn_close"))
    , btn_expand(Child<ExpandablePanelButton>("btn_expand"))
{
}

void ExpandablePanel::InitContent()
{
    if (bg_overlay) {
        // Covers the side borders too: with a border of 50 it starts at -70 and ends 70 beyond the
        // default width.
        bg_overlay->SetWidth(Data::default_width + 2 * (Data::border_x + OVERLAY_SPARE));
        bg_overlay->SetHeight(Data::default_height + 2 * OVERLAY_SPARE);
        bg_overlay->SetPosition(-OVERLAY_SPARE - Data::border_x, -OVERLAY_SPARE);
    }
    ShowParts(false);
    ui_state = UI_STAT_DISABLED;
}

void ExpandablePanel::SetTitle(const std::string& text)
{
    if (btn_expand)
        btn_expand->SetTitle(text);
}

void ExpandablePanel::SetIcon(const Ref<DisplayObject>& icon)
{
    if (btn_expand)
        btn_expand->SetIcon(icon);
}

void ExpandablePanel::AlignLeft()
{
    if (btn_expand)
        btn_expand->align_left = true;
}

void ExpandablePanel::ShowParts(bool shown)
{
    // The close button is converted by hand, because the elements of the list must have one type.
    for (const Ref<DisplayObject>& part : {bg_overlay, content, Ref<DisplayObject>(btn_close)})
        if (part)
            part->SetVisible(shown);
}

void ExpandablePanel::ShowExpandButton()
{
    if (!btn_expand)
        return;
    // Set each time, since `Expand` clears it.
    btn_expand->callback_click = {this, &ExpandablePanel::ExpandClicked};
    btn_expand->Show();
}

void ExpandablePanel::Show()
{
    SetVisible(true);
    ShowExpandButton();
    ShowParts(false);
    if (update_mode == UPDATE_MODE_ENTER_FRAME)
        Application::Current()->on_frame.Add(this, &ExpandablePanel::UpdateEnterFrame);
}

void ExpandablePanel::Hide()
{
    SetVisible(false);
    if (btn_expand)
        btn_expand->Hide();
    Collapse();
    if (const auto application = Application::Current();
        application && update_mode == UPDATE_MODE_ENTER_FRAME)
        application->on_frame.Remove(this, &ExpandablePanel::UpdateEnterFrame);
}

void ExpandablePanel::Collapse(const Ref<Button>& button)
{
    if (ui_state == UI_STAT_DISABLED)
        return;
    ShowParts(false);
    if (button)
        button->callback_click = nullptr;
    ShowExpandButton();
    // Called before the state changes, so the callback still sees the previous one.
    collapse_callback();
    ui_state = UI_STAT_COLLAPSED;
}

void ExpandablePanel::Expand(bool wait)
{
    if (IsExpanded())
        return;
    expand_callback();
    // Adds the panel to its own parent again, to bring it in front of its siblings.
    if (const Ref<Container> parent = Parent())
        parent->Add(this);
    if (btn_close)
        btn_close->callback_click = {this, &ExpandablePanel::CloseClicked};
    if (btn_expand) {
        // Keeps further clicks on the button from starting `Expand` again during the animation.
        btn_expand->callback_click = nullptr;
        btn_expand->Hide();
    }
    ShowParts(true);
    // Without `wait` the panel counts as expanded at once, although the animation still plays.
    if (wait)
        ui_state = UI_STAT_EXPANDING;
    else
        HandleExpanded();
    AnimateIn();
}

void ExpandablePanel::HandleExpanded()
{
    ui_state = UI_STAT_EXPANDED;
}

void ExpandablePanel::AnimateIn()
{
    GoToAndPlay(1);
}

void ExpandablePanel::Destroy()
{
    RemoveFromParent();
}

bool ExpandablePanel::CheckTouch(const Ref<InputPoint>& point)
{
    // Until the panel is fully open, only a touch on its active button is consumed. After that
    // every touch is, including the one that closes it.
    if (!IsExpanded())
        return btn_expand && btn_expand->IsActive() && btn_expand->HitsBox(point->Position());
    if (bg_overlay && bg_overlay->HitsBox(point->Position()))
        OverlayClickHandler();
    return true;
}

void ExpandablePanel::OverlayClickHandler()
{
    Collapse();
}

void ExpandablePanel::Update(double dt)
{
    if (update_mode == UPDATE_MODE_CALLS)
        ApplyUpdate(dt);
}

void ExpandablePanel::UpdateEnterFrame(double /*dt*/)
{
    // Tested again because the mode may have changed since `Show` registered this handler.
    if (update_mode == UPDATE_MODE_ENTER_FRAME)
        ApplyUpdate(0);
}

void ExpandablePanel::ApplyUpdate(double dt)
{
    // The end of the animation is found by checking the label at each update. The callback runs
    // before `HandleExpanded`, so it still sees `UI_STAT_EXPANDING`.
    if (ui_state == UI_STAT_EXPANDING && CurrentLabel() == "anim_static") {
        expand_callback();
        HandleExpanded();
    }
    if (btn_close)
        btn_close->Update(dt);
    if (btn_expand)
        btn_expand->Update(dt);
}

} // namespace Velm::Kivoro
