/*
 * Opens and closes the web panel in step with the clip's animation. Show starts the opening,
 * Update enables the panel at the label "anim_in", and the panel's hide callback starts the
 * closing and informs the owner.
 */
#include "framework/WebView/WebViewController.h"

#include "ads/Ads/AdServices.h"

namespace Velm::Controllers
{

using namespace Runtime;

namespace
{

const ClipClass<WebViewController> REGISTERED("Velm.Controllers.WebViewController");

constexpr int CLOSED_FRAME = 1;
constexpr int OPEN_FRAME = 31;

} // namespace

WebViewController::WebViewController(const Symbol& art)
    : Clip(art)
    , panel(RequiredChild<WebViewPanel>("panel"))
{
    AddStop(CLOSED_FRAME);
    AddStop(OPEN_FRAME);
}

void WebViewController::Show(const std::string& address)
{
    // A refused address leaves the clip, the panel and the ads as they are.
    if (!WebViewPanel::Admit(address))
        return;
    GoToAndPlay("anim_start");
    panel->Show(address);
    panel->SetOnHideCallback({this, &WebViewController::HideCallback});
    // Adding itself again brings the window in front of its siblings.
    if (const Ref<Container> parent = Parent())
        parent->Add(this);
    Kivoro::AdServices::HidePanelAds();
}

void WebViewController::Hide()
{
    if (panel->state != WebViewPanel::STAT_DISABLED)
        panel->Hide();
}

bool WebViewController::CheckTouch(const Ref<InputPoint>& point)
{
    return panel->CheckTouch(point);
}

void WebViewController::Update(double dt)
{
    panel->Update(dt);
    if (FrameLabel() == "anim_in")
        panel->Enable();
}

void WebViewController::HideCallback()
{
    GoToAndPlay("intro");
    closed_callback();
}

} // namespace Velm::Controllers
