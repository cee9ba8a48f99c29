/*
 * Gives the game static access to one shared promo panel. `Init` and `Instance` create it when it
 * is missing; the other calls never do, and without it they do nothing or return false. `Reset`
 * drops it, so that the next `Instance` builds a new one.
 */
#include "promo/Panel/MoreApps.h"

#include "promo/Panel/PromoPanel.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{
Ref<PromoPanel> instance;
}

void MoreApps::Init(const Ref<Container>& stage)
{
    Instance()->SetStage(stage);
}

Ref<PromoPanel> MoreApps::Instance()
{
    if (!instance)
        instance = Symbol::Named("Velm.Kivoro.MoreApps.MoreApps").New<PromoPanel>();
    return instance;
}

bool MoreApps::Exists()
{
    return bool(instance);
}

void MoreApps::Reset()
{
    // The panel has to be hidden while `instance` still refers to it, since `Hide` does nothing
    // afterwards.
    Hide();
    instance = nullptr;
}

void MoreApps::Show()
{
    if (instance)
        instance->Show();
}

void MoreApps::Hide()
{
    if (instance)
        instance->Hide();
}

bool MoreApps::Pause()
{
    return instance && instance->Pause();
}

bool MoreApps::Resume()
{
    return instance && instance->Resume();
}

void MoreApps::EnableExpandButton()
{
    if (instance)
        instance->WantExpandButton(true);
}

void MoreApps::DisableExpandButton()
{
    if (instance)
        instance->WantExpandButton(false);
}

void MoreApps::ExpandInstance()
{
    if (instance)
        instance->Expand();
}

void MoreApps::ForceStaticAnim()
{
    if (instance)
        instance->list->GoToAndPlay("anim_static");
}

bool MoreApps::IsExpanded()
{
    return instance && instance->IsExpanded();
}

bool MoreApps::CoversGame()
{
    // An open panel that has no parent is not on display, and so does not count.
    return instance && instance->Parent() && instance->IsOpen();
}

bool MoreApps::ShowsDetails()
{
    // Every state of the details page but `STAT_DISABLED` counts as showing it.
    return instance && instance->details->state != Details::MoreAppsDetails::STAT_DISABLED;
}

bool MoreApps::CheckTouch(const Ref<InputPoint>& point)
{
    return instance && instance->CheckTouch(point);
}

void MoreApps::UpdateInstance(double dt)
{
    if (instance)
        instance->Update(dt);
}

void MoreApps::Resize()
{
    if (instance)
        instance->Resize();
}

} // namespace Velm::Kivoro::MoreApps
