/*
 * Shows a crash in a clip that starts hidden, is filled and shown by ShowCrashDialog, and hides
 * again when CheckTouch gets a point on the close button.
 */
#include "core/Debugging/CrashReporterDialog.h"

#include "core/Input/InputPoint.h"

namespace Velm
{

using namespace Runtime;

namespace
{
const ClipClass<CrashReporterDialog> REGISTERED("Velm.CrashReporterDialog");
}

CrashReporterDialog::CrashReporterDialog(const Symbol& art)
    : Clip(art)
    , btn_close(RequiredChild<Clip>("btn_close"))
    , title(RequiredChild<TextField>("title"))
    , msg(RequiredChild<TextField>("msg"))
{
    SetVisible(false);
}

void CrashReporterDialog::ShowCrashDialog(const std::string& crash_title, const std::string& message)
{
    title->SetText("BUG! SHOW TO PROGRAMMERS ASAP!\n" + crash_title);
    msg->SetText(message);
    SetVisible(true);
}

// The dialog listens to no input itself, so the caller has to pass the touches here.
bool CrashReporterDialog::CheckTouch(const Ref<InputPoint>& point)
{
    if (!btn_close->HitsBox(point->Position()))
        return false;
    SetVisible(false);
    return true;
}

} // namespace Velm
