/*
 * Shows progress by stretching a child clip along x.
 */
#include "framework/Intro/GuiLoading.h"

namespace Velm::Kivoro
{

const Runtime::ClipClass<GuiLoading> REGISTERED("Velm.Kivoro.GuiLoading");

GuiLoading::GuiLoading(const Runtime::Symbol& art)
    : Clip(art)
    , obj(RequiredChild<Clip>("obj"))
{
    SetValue(0);
    obj->Stop();
}

void GuiLoading::SetValue(double share)
{
    // The comparison is false for NaN, so that leaves the bar empty.
    obj->SetScaleX(share > 0 ? share : 0);
}

} // namespace Velm::Kivoro
