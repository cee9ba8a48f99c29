/*
 * Shows a web page in a native view laid over the panel's "content" child. `Show` stores the
 * address and makes the panel visible, and a later `Enable` opens the view and loads the page. The
 * shared `state` keeps this order: `Enable` does nothing unless `Show` has set STAT_AMIN_IN, and a
 * tap outside closes the panel once it is enabled. Hiding the panel and removing it from the
 * display both end in `Close`, which disposes of the view.
 */
#include "framework/WebView/WebViewPanel.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"

#include "runtime/base/Text.h"
#include "runtime/device/Device.h"
#include "runtime/loop/Application.h"

namespace Velm::Controllers
{

using namespace Runtime;

namespace
{
const ClipClass<WebViewPanel> REGISTERED("Velm.Controllers.WebViewPanel");
}

WebViewPanel::WebViewPanel(const Symbol& art)
    : Clip(art)
    , content(RequiredChild("content"))
    , text_warning(RequiredChild<TextField>("text_warning"))
    , bg(Child("bg"))
{
    SetVisible(false);
    // The page is above everything and would cover what comes next.
    on_removed.Add(this, &WebViewPanel::Close);
}

bool WebViewPanel::Admit(const std::string& address)
{
    if (Text::IsWebAddress(address))
        return true;
    if (!Device::OpenAddress(address))
        ErrorLog::Trace("WebViewPanel: \"" + address + "\" is not opened");
    return false;
}

void WebViewPanel::Show(const std::string& address)
{
    Close();
    url = address;
    text_warning->SetText("");
    SetVisible(true);
    state = STAT_AMIN_IN;
}

void WebViewPanel::Enable()
{
    if (state != STAT_AMIN_IN)
        return;
    // The state changes before the address is checked, so a tap outside can close the panel even
    // when no page is loaded.
    state = STAT_ENABLED;
    if (!Admit(url))
        return;
    web_view = WebView::Open(ViewPort());
    if (!web_view)
        return text_warning->SetText("Web pages can't be shown on this device.");
    web_view->on_complete = {this, &WebViewPanel::OnLoadCompleted};
    web_view->on_location = {this, &WebViewPanel::OnLocationChanging};
    web_view->Load(url);
    Application::Current()->on_resize.Add(this, &WebViewPanel::OnResize);
}

void WebViewPanel::Hide()
{
    hide_callback();
    Close();
}

void WebViewPanel::Close()
{
    // The field is emptied before `Dispose` runs, so a `Close` that comes during disposal finds no
    // view to dispose of again.
    if (web_view)
        std::exchange(web_view, nullptr)->Dispose();
    SetVisible(false);
    state = STAT_DISABLED;
}

bool WebViewPanel::CheckTouch(const Ref<InputPoint>& point)
{
    if (!IsVisible() || state == STAT_DISABLED)
        return false;
    // In STAT_AMIN_IN a tap is taken but closes nothing.
    if (state == STAT_ENABLED && !content->HitsBox(point->Position()))
        Hide();
    return true;
}

void WebViewPanel::SetLocationChangingCallback(const Callback<const std::string&>& callback)
{
    location_callback = callback;
}

void WebViewPanel::OnLocationChanging(const std::string& location)
{
    Admit(location); // the view itself follows only links to web pages
    location_callback(location);
}

Rect WebViewPanel::ViewPort() const
{
    const Rect area = content->BoundsIn(this);
    return Data::GetViewPort(area.x, area.y, area.width, area.height);
}

void WebViewPanel::OnResize()
{
    if (web_view)
        web_view->SetViewPort(ViewPort());
}

} // namespace Velm::Controllers
