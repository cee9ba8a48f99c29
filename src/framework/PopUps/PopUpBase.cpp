/*
 * Keeps one active pop-up on the stage and runs its life cycle. Init sets the stage,
 * SetActivePopUp swaps the pop-up in, and the static functions forward touches and updates to it.
 * Show and Hide only set the state; Update calls the handler for it, which by default moves
 * showing to waiting and hiding to Leave.
 */
#include "framework/PopUps/PopUpBase.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PopUpBase::PopUpBase(const Symbol& art)
    : Clip(art)
    , btn_close(Child<Button>("btn_close"))
{
    SetVisible(false);
    if (btn_close)
        btn_close->callback_click = {this, &PopUpBase::OnCloseClick};
}

// The active pop-up

void PopUpBase::Init(const Ref<Container>& stage)
{
    RemoveActive();
    main_stage = stage;
    enabled = true;
}

void PopUpBase::SetActivePopUp(const Ref<PopUpBase>& pop_up, bool autoshow)
{
    if (!pop_up)
        return;
    // Without a stage the previous pop-up stays active.
    const Ref<Container> stage = main_stage.Lock();
    if (!stage)
        return ErrorLog::Trace("PopUpBase.SetActivePopUp: MainStage is not set.", ErrorLog::WARNING);
    RemoveActive();
    // This reference is weak, so the stage's child list is what keeps the pop-up in use.
    active_popup = pop_up;
    stage->Add(pop_up);
    if (autoshow)
        pop_up->Show();
}

void PopUpBase::RemoveActive()
{
    if (const Ref<PopUpBase> pop_up = std::exchange(active_popup, nullptr).Lock())
        pop_up->RemoveFromParent();
}

bool PopUpBase::IsAnyActive()
{
    // A pop-up that has left may still be referenced, so its state decides.
    return active_popup && active_popup.Peek()->isActive();
}

bool PopUpBase::CheckTouchActive(const Ref<InputPoint>& touch)
{
    if (!enabled || !IsAnyActive())
        return false;
    // The strong reference keeps the pop-up alive even if its handler removes it.
    const Ref<PopUpBase> pop_up = active_popup.Lock();
    if (pop_up->CheckTouch(touch))
        return true;
    if (pop_up->hide_on_misclick)
        pop_up->Hide();
    // A miss that hides the pop-up counts as handled; otherwise the touch is reported as unused.
    return pop_up->hide_on_misclick;
}

void PopUpBase::UpdateActive(double dt)
{
    if (const Ref<PopUpBase> pop_up = active_popup.Lock(); pop_up && enabled)
        pop_up->Update(dt);
}

void PopUpBase::CloseActive()
{
    if (const Ref<PopUpBase> pop_up = active_popup.Lock())
        pop_up->Close();
}

// Each pop-up

void PopUpBase::Activate(bool autoshow)
{
    SetActivePopUp(this, autoshow);
}

void PopUpBase::Show()
{
    SetVisible(true);
    state = STAT_SHOWING;
    Align(ALIGN_CENTER);
    GoToAndPlay(1);
}

void PopUpBase::Hide()
{
    // Hiding a disabled pop-up would make the next Update run Leave again.
    if (isActive())
        state = STAT_HIDING;
}

void PopUpBase::Remove()
{
    RemoveFromParent();
}

void PopUpBase::Leave()
{
    SetVisible(false);
    Remove();
    state = STAT_DISABLED;
}

bool PopUpBase::CheckTouch(const Ref<InputPoint>& touch)
{
    return HitsBox(touch->Position());
}

void PopUpBase::Align(int alignment)
{
    // The origin is the centre, so a pop-up 400 wide aligned left gets x = 200. Side alignments
    // change one axis only.
    switch (alignment) {
    case ALIGN_LEFT:
        return SetX(Width() / 2);
    case ALIGN_RIGHT:
        return SetX(Data::default_width - Width() / 2);
    case ALIGN_TOP:
        return SetY(Height() / 2);
    case ALIGN_BOTTOM:
        return SetY(Data::default_height - Height() / 2);
    default:
        return SetPosition(Data::default_width / 2.0, Data::default_height / 2.0);
    }
}

void PopUpBase::Update(double dt)
{
    // States from 4 up match no case, so a subclass must handle them in its own Update.
    switch (state) {
    case STAT_DISABLED:
        return HandleDisabled(dt);
    case STAT_SHOWING:
        return HandleShowing(dt);
    case STAT_WAITING:
        return HandleWaiting(dt);
    case STAT_HIDING:
        return HandleHiding(dt);
    }
}

} // namespace Velm::Kivoro
