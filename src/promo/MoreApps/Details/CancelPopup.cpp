#include "promo/MoreApps/Details/CancelPopup.h"

namespace Velm::Quibbo::MoreApps::Details
{

using namespace Runtime;

namespace
{
const ClipClass<CancelPopup> REGISTERED("Velm.Quibbo.MoreApps.Details.CancelPopup");
}

CancelPopup::CancelPopup(const Symbol& art)
    : Clip(art)
    , btn_yes(RequiredChild<Button>("btn_yes"))
    , btn_no(RequiredChild<Button>("btn_no"))
{
    Stop();
    SetVisible(false);
}

void CancelPopup::Show()
{
    if (std::exchange(state, STAT_ENABLED) == STAT_ENABLED)
        return;
    btn_yes->Reset(); // a tap while it last faded out must not answer this question
    btn_no->Reset();
    GoToAndPlay("anim_in");
    SetVisible(true);
}

void CancelPopup::Hide(bool animate)
{
    if (std::exchange(state, STAT_DISABLED) == STAT_ENABLED)
        animate ? GoToAndPlay("anim_out") : GoToAndStop(1); // the first frame hides it
}

} // namespace Velm::Quibbo::MoreApps::Details
