/*
 * Decides whether web pages can be shown here and opens them as a `WebProcess`. That takes an X11
 * window, whose id the child process receives, and the page program in the hub's folder.
 */
#include "runtime/web/WebView.h"

#include "runtime/device/Device.h"
#include "runtime/files/Files.h"
#include "runtime/loop/Application.h"
#include "runtime/screen/Screen.h"
#include "runtime/web/WebProcess.h"

#include <SDL_syswm.h>

namespace Runtime
{

namespace
{

std::string Program()
{
    return Files::Join(Device::ProgramFolder(), "web_page");
}

/// Returns the native id of the hub's window, or 0 if another process can't draw into it.
unsigned long SystemWindow()
{
#ifdef SDL_VIDEO_DRIVER_X11
    SDL_SysWMinfo facts;
    // SDL reads the version to learn the struct's layout, and the query fails without it.
    SDL_VERSION(&facts.version);
    const auto window = static_cast<SDL_Window*>(Application::Current()->GetScreen().Window());
    // A build with X11 support may still run on another window system, so this is checked at run
    // time.
    if (SDL_GetWindowWMInfo(window, &facts) && facts.subsystem == SDL_SYSWM_X11)
        return facts.info.x11.window;
#endif
    return 0;
}

} // namespace

bool WebView::IsSupported()
{
    return SystemWindow() != 0 && Files::Exists(Program());
}

Ref<WebView> WebView::Open(const Rect& view_port, Source source)
{
    if (!IsSupported())
        return nullptr;
    try {
        const auto view = Make<WebProcess>(Program(), SystemWindow(), source);
        // If this first message can't be sent, the view is returned already ended, not as null.
        view->SetViewPort(view_port);
        return view;
    } catch (const Error& error) {
        Log("WebView: " + error.Message());
        return nullptr;
    }
}

} // namespace Runtime
