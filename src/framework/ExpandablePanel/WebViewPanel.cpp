/*
 * Opens an expandable panel and shows a web page once the opening has finished. Expand runs the
 * base opening, HandleExpanded then connects the page's callbacks and loads url, and Collapse
 * closes the page along with the panel. A page that reports being hidden collapses the panel in
 * turn. Each address the page reports is searched for the registered phrases.
 */
#include "framework/ExpandablePanel/WebViewPanel.h"

#include "ads/Ads/AdServices.h"
#include "core/Debugging/ErrorLog.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<WebViewPanel> REGISTERED("Velm.Kivoro.WebViewPanel");
}

WebViewPanel::WebViewPanel(const Symbol& art)
    : ExpandablePanel(art)
    , web_view(Child<Controllers::WebViewPanel>("web_view"))
{
    Stop();
}

void WebViewPanel::InitContent()
{
    try {
        ExpandablePanel::InitContent();
    } catch (const Error& error) {
        ErrorLog::Trace("WebViewPanel.InitContent: " + error.Message());
    }
}

void WebViewPanel::Collapse(const Ref<Button>& button)
{
    // Also reached through OnWebViewHide, so a call on a panel that is no longer active must do
    // nothing.
    if (!IsActive())
        return;
    ExpandablePanel::Collapse(button);
    if (web_view)
        web_view->Close(); // else the page would stay over the game
}

void WebViewPanel::Expand(bool wait)
{
    if (IsExpanded())
        return;
    ExpandablePanel::Expand(wait);
    if (!url.empty())
        web_view->SetVisible(true);
}

void WebViewPanel::HandleExpanded()
{
    ExpandablePanel::HandleExpanded();
    ShowWebContent();
}

void WebViewPanel::ShowWebContent()
{
    // Both callbacks are set before Show, so that nothing the page reports while loading is
    // missed.
    web_view->SetLocationChangingCallback({this, &WebViewPanel::OnWebViewLocationChanging});
    web_view->SetOnHideCallback({this, &WebViewPanel::OnWebViewHide});
    web_view->Show(url);
    web_view->Enable();
    AdServices::HidePanelAds();
}

void WebViewPanel::Destroy()
{
    if (!web_view)
        return;
    try {
        Hide();
        web_view->Hide();
        ExpandablePanel::Destroy();
    } catch (const Error& error) {
        ErrorLog::Trace("Velm.Kivoro.WebViewPanel.Destroy(): error -" + error.Message(), ErrorLog::SCREEN);
    }
}

bool WebViewPanel::CheckTouch(const Ref<InputPoint>& point)
{
    // The page is asked first, and a touch it takes doesn't reach the base panel.
    return web_view->CheckTouch(point) || ExpandablePanel::CheckTouch(point);
}

void WebViewPanel::ApplyUpdate(double dt)
{
    ExpandablePanel::ApplyUpdate(dt);
    web_view->Update(dt);
}

void WebViewPanel::AddLocationAction(const std::string& phrase, const LocationAction& action)
{
    // Each phrase is stored once. Adding it again replaces its action and keeps its place in the
    // calling order.
    const auto known = std::find_if(location_actions.begin(), location_actions.end(),
                                    [&](const auto& entry) { return entry.first == phrase; });
    if (known == location_actions.end())
        location_actions.emplace_back(phrase, action);
    else
        known->second = action;
}

void WebViewPanel::OnWebViewLocationChanging(const std::string& location)
{
    const auto actions = location_actions; // a copy, because an action may add another
    // A plain, case-sensitive search: the phrase "done" matches "page/done?x=1" but not
    // "page/Done". If several phrases match, their actions all run, in the order they were added.
    for (const auto& [phrase, action] : actions)
        if (!location.empty() && location.find(phrase) != std::string::npos)
            action(phrase, location);
}

} // namespace Velm::Kivoro
