/*
 * Shows progress by resizing a mask to a share of the width it had at construction, and hides the
 * waiting sign once progress passes one percent.
 */
#include "promo/Downloads/DownloadBar.h"

#include "runtime/display/TextField.h"

namespace Velm::Quibbo::GameLoader
{

using namespace Runtime;

namespace
{
const ClipClass<DownloadBar> REGISTERED("Velm.Quibbo.GameLoader.DownloadBar");
}

DownloadBar::DownloadBar(const Symbol& art)
    : Clip(art)
    , progress_mask(RequiredChild("progress_mask"))
    , gui_wait(Child("gui_wait"))
    , bar_width(progress_mask->Width())
{
}

void DownloadBar::Show()
{
    SetVisible(true);
    progress_mask->SetWidth(0);
    if (gui_wait)
        gui_wait->SetVisible(true);
    if (const auto text = Child<TextField>("_text"))
        text->SetText("Downloading");
}

void DownloadBar::SetProgress(double percent)
{
    // With a mask 300 wide in the art, 40 percent gives a width of 120.
    progress_mask->SetWidth(bar_width * percent / 100);
    if (gui_wait && percent > 1)
        gui_wait->SetVisible(false);
}

} // namespace Velm::Quibbo::GameLoader
