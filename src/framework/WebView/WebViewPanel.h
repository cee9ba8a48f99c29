#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"
#include "runtime/web/WebView.h"

#include <string>

namespace Velm::Controllers
{

/// A rectangle of the screen that is covered by a web page. A tap outside it closes the page. On a device
/// that can't show web pages, a message is shown instead.
class WebViewPanel : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_AMIN_IN, // shown, and not yet loading
        STAT_ENABLED
    };

    explicit WebViewPanel(const Runtime::Symbol& art); // starts hidden

    /// Returns true if `address` is a web page. Side effect: a store link is opened by the system instead,
    /// and any other address is logged.
    static bool Admit(const std::string& address);

    void Show(const std::string& address);
    void Enable(); // loads the page; call it after `Show`
    void Hide();
    void Close(); // like `Hide`, but without the callback
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double /*dt*/) {}

    void SetOnHideCallback(const Runtime::Callback<>& callback) { hide_callback = callback; }
    void SetLocationChangingCallback(const Runtime::Callback<const std::string&>& callback);
    void SetOnCompletedCallback(const Runtime::Callback<>& callback) { completed_callback = callback; }

    int state = STAT_DISABLED;

    const Runtime::Ref<Runtime::DisplayObject> content; // the page's area, in design units
    const Runtime::Ref<Runtime::TextField> text_warning;
    const Runtime::Ref<Runtime::DisplayObject> bg;

private:
    void OnLoadCompleted() { completed_callback(); }
    void OnLocationChanging(const std::string& location);
    Runtime::Rect ViewPort() const;
    void OnResize();

    std::string url;
    Runtime::Callback<> hide_callback;
    Runtime::Callback<const std::string&> location_callback;
    Runtime::Callback<> completed_callback;
    Runtime::Ref<Runtime::WebView> web_view; // set from `Enable` until `Hide`
};

} // namespace Velm::Controllers
