/*
 * Puts a test ad on the screen as an ordinary clip: Show fills in the texts and arms the close
 * button, and closing hides the clip and reports through end_callback.
 */
#include "ads/DebugAd/DebugAd.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<DebugAd> REGISTERED("Velm.Kivoro.GamePlay.Ads.DebugAd.DebugAd");
}

DebugAd::DebugAd(const Symbol& art)
    : Clip(art)
    , btn_close(Child<Button>("btn_close"))
    , txt_type(Child<TextField>("txt_type"))
    , txt_location(Child<TextField>("txt_location"))
{
    instance = this;
    Hide();
}

void DebugAd::Init()
{
    fail_on_show = fail_on_load = fail_on_complete = false;
    SetPosition(0, 0);
    Hide();
}

bool DebugAd::Show(const std::string& type, const std::string& location)
{
    if (fail_on_show)
        return false;
    SetVisible(true);
    if (btn_close)
        btn_close->callback_click = {this, &DebugAd::OnClose};
    if (txt_type)
        txt_type->SetText(type);
    if (txt_location)
        txt_location->SetText(location);
    return true;
}

void DebugAd::OnClose(Button&)
{
    // Disarmed before the report, so one showing reports one close; Show arms the button again.
    btn_close->callback_click = nullptr;
    Hide();
    end_callback(!fail_on_complete);
}

bool DebugAd::IsInstanceVisible()
{
    // The weak reference is tested first because the clip may be gone.
    return instance && instance.Peek()->IsVisible();
}

} // namespace Velm::Kivoro
