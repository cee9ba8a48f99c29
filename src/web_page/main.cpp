// Shows one web page inside the hub's window. The hub starts it with that window's number and speaks to it as
// runtime/web/WebMessages.h says. Nothing of a visit is kept, downloaded or opened in another window.

#include "runtime/web/WebMessages.h"

#include <gdk/gdkx.h>
#include <glib-unix.h>
#include <sstream>
#include <utility>
#include <webkit2/webkit2.h>

namespace Messages = Runtime::WebMessages;

namespace
{

// The state that the callbacks share. It lives on the stack of `main` for as long as the loop
// runs, and two of the callbacks get a plain pointer to it. Its last two flags only ever turn
// true.
struct Page
{
    GtkWidget* window = nullptr;
    WebKitWebView* view = nullptr;
    Messages::Reader reader;
    bool is_local = false;   // it shows one page from a file, and nothing from the network
    bool is_loaded = false;  // the hub has named that page
    bool is_reached = false; // the view has been let through to it
};

bool IsWebAddress(const char* address)
{
    const char* scheme = g_uri_peek_scheme(address);
    return !g_strcmp0(scheme, "http") || !g_strcmp0(scheme, "https");
}

// Reads "x y width height": "10 20 300 200" puts a 300 by 200 window at 10, 20 of the hub's
// window. Missing numbers, a side below 1 or one above the limit leave the window as it was. The
// window first becomes visible here, so a page stays unseen until the hub has placed it.
void Place(Page& page, const std::string& numbers)
{
    constexpr int LONGEST_SIDE = 16384;
    int x, y, width, height;
    if (!(std::istringstream(numbers) >> x >> y >> width >> height) || std::min(width, height) < 1 ||
        std::max(width, height) > LONGEST_SIDE)
        return;
    gtk_window_move(GTK_WINDOW(page.window), x, y);
    gtk_window_resize(GTK_WINDOW(page.window), width, height);
    gtk_widget_show_all(page.window);
}

// A local page takes one "file" address and drops later ones; otherwise each web address replaces
// the page shown.
void Load(Page& page, const char* address)
{
    const bool is_allowed = page.is_local ? !g_strcmp0(g_uri_peek_scheme(address), "file") && !page.is_loaded
                                          : IsWebAddress(address);
    if (!is_allowed)
        return;
    page.is_loaded = true;
    webkit_web_view_load_uri(page.view, address);
}

// Runs in the main loop whenever the descriptor has something to read or has been closed. Without
// a result from `Read` the loop ends, and the program with it.
gboolean OnMessages(gint socket, GIOCondition, gpointer data)
{
    Page& page = *static_cast<Page*>(data);
    const auto messages = page.reader.Read(socket);
    if (!messages) {
        gtk_main_quit();
        return G_SOURCE_REMOVE;
    }
    // Handled in the order they came. A script for a page that is not local matches no branch and
    // is dropped, and so is an unknown word.
    for (const Messages::Message& message : *messages) {
        if (message.word == Messages::PLACE)
            Place(page, message.text);
        else if (message.word == Messages::LOAD)
            Load(page, message.text.c_str());
        else if (message.word == Messages::SCRIPT && page.is_local)
            webkit_web_view_evaluate_javascript(page.view, message.text.c_str(), -1, nullptr, nullptr,
                                                nullptr, nullptr, nullptr);
    }
    return G_SOURCE_CONTINUE;
}

/// Only web pages are followed. The hub hears of other links when a finger has asked for them.
gboolean OnDecision(WebKitWebView* view, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type)
{
    if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE)
        return false;
    // Valid for navigations and new windows only, which is why responses have left above; `false`
    // gives those to the library's own handling.
    WebKitNavigationAction* action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    const std::string address = webkit_uri_request_get_uri(webkit_navigation_action_get_request(action));
    const bool is_page = IsWebAddress(address.c_str());
    const bool is_asked_for = webkit_navigation_action_is_user_gesture(action);

    if (is_page && type == WEBKIT_POLICY_DECISION_TYPE_NAVIGATION_ACTION) {
        Messages::Send(Messages::DESCRIPTOR, Messages::LOCATION, address);
        webkit_policy_decision_use(decision);
        return true;
    }
    // From here on the view does not go where it was asked to. A tapped link that wanted a new
    // window is loaded in this view instead, and comes through here again as an ordinary
    // navigation, which reports it. A tapped "mailto:" link is only reported, and one that a
    // script opens unasked is dropped.
    webkit_policy_decision_ignore(decision);
    if (is_asked_for && is_page) // meant for a new window
        webkit_web_view_load_uri(view, address.c_str());
    else if (is_asked_for)
        Messages::Send(Messages::DESCRIPTOR, Messages::LOCATION, address);
    return true;
}

/// A local page is never left. It speaks to the hub by trying to.
gboolean OnLocalDecision(WebKitWebView*, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                         Page* page)
{
    if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE)
        return false;
    // The first decision is for the page that `Load` has named, so it passes. Each later one is
    // turned into a message and refused, which leaves the page in place.
    if (!std::exchange(page->is_reached, true)) {
        // With this policy the page may play sound before anybody has touched it.
        WebKitWebsitePolicies* policies =
            webkit_website_policies_new_with_policies("autoplay", WEBKIT_AUTOPLAY_ALLOW, nullptr);
        webkit_policy_decision_use_with_policies(decision, policies);
        g_object_unref(policies);
        return true;
    }
    WebKitNavigationAction* action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    Messages::Send(Messages::DESCRIPTOR, Messages::LOCATION,
                   webkit_uri_request_get_uri(webkit_navigation_action_get_request(action)));
    webkit_policy_decision_ignore(decision);
    return true;
}

// The library also reports a load as finished after an error, so this message does not tell that
// the page is there.
void OnLoadChanged(WebKitWebView*, WebKitLoadEvent event)
{
    if (event == WEBKIT_LOAD_FINISHED)
        Messages::Send(Messages::DESCRIPTOR, Messages::COMPLETE);
}

void OnDownload(WebKitWebContext*, WebKitDownload* download)
{
    webkit_download_cancel(download);
}

/// Keys come here while the pointer is over the page, but the back key is the hub's.
gboolean OnKey(GtkWidget*, GdkEventKey* key, GdkWindow* hub)
{
    if (key->keyval != GDK_KEY_Escape)
        return false;
    // A copy of the key for the hub's window. With no event mask the X server hands it to the
    // client that created that window, whatever events it has selected. Returning true then keeps
    // the key from the page.
    XEvent event = {};
    event.xkey.type = key->type == GDK_KEY_PRESS ? KeyPress : KeyRelease;
    event.xkey.window = GDK_WINDOW_XID(hub);
    event.xkey.time = key->time;
    event.xkey.keycode = key->hardware_keycode;
    XSendEvent(GDK_WINDOW_XDISPLAY(hub), event.xkey.window, false, NoEventMask, &event);
    return true;
}

/// Unasked, the library would let a page lock the pointer: nobody could tap beside it any more.
gboolean OnPermission(WebKitWebView*, WebKitPermissionRequest* request)
{
    webkit_permission_request_deny(request);
    return true;
}

// Serves signals with different arguments, as it reads none. True means "handled", so the library
// leaves out its own menu, full screen, file chooser or print dialog.
gboolean Refuse()
{
    return true;
}

// `page.is_local` must be set before this call, because it decides here, once, which policy
// handler the view gets.
WebKitWebView* NewView(Page& page)
{
    WebKitWebContext* context = webkit_web_context_new_ephemeral();
    g_signal_connect(context, "download-started", G_CALLBACK(OnDownload), nullptr);
    const auto view = WEBKIT_WEB_VIEW(webkit_web_view_new_with_context(context));
    webkit_settings_set_hardware_acceleration_policy(webkit_web_view_get_settings(view),
                                                     WEBKIT_HARDWARE_ACCELERATION_POLICY_NEVER);
    g_signal_connect(view, "decide-policy",
                     page.is_local ? G_CALLBACK(OnLocalDecision) : G_CALLBACK(OnDecision), &page);
    g_signal_connect(view, "load-changed", G_CALLBACK(OnLoadChanged), nullptr);
    g_signal_connect(view, "permission-request", G_CALLBACK(OnPermission), nullptr);
    g_signal_connect(view, "web-process-terminated", G_CALLBACK(gtk_main_quit), nullptr);
    for (const char* way_out : {"context-menu", "enter-fullscreen", "run-file-chooser", "print"})
        g_signal_connect(view, way_out, G_CALLBACK(Refuse), nullptr);
    return view;
}

} // namespace

// Expects the number of the hub's window in decimal and, for a local page, a second argument.
// Returns 1 if there is no number, no display or no such window.
int main(int argc, char** argv)
{
    // The environment and the backend have to be set before GTK starts, which reads them then. X11
    // is required, as the hub's window is known by its X number.
    g_setenv("GDK_SCALE", "1", true); // the hub speaks in pixels
    g_setenv("NO_AT_BRIDGE", "1", false);
    gdk_set_allowed_backends("x11");
    if (argc < 2 || !gtk_init_check(nullptr, nullptr))
        return 1;
    GdkWindow* hub = gdk_x11_window_foreign_new_for_display(gdk_display_get_default(),
                                                            g_ascii_strtoull(argv[1], nullptr, 10));
    if (!hub)
        return 1;

    Page page;
    page.is_local = argc > 2 && argv[2] == Messages::LOCAL_PAGE;
    page.window = gtk_window_new(GTK_WINDOW_POPUP);
    page.view = NewView(page);
    gtk_container_add(GTK_CONTAINER(page.window), GTK_WIDGET(page.view));
    for (const char* doing : {"key-press-event", "key-release-event"})
        g_signal_connect(page.window, doing, G_CALLBACK(OnKey), hub);
    // Realizing creates the X window without showing it, so that it is already inside the hub's
    // window when `Place` first shows it.
    gtk_widget_realize(page.window);
    GdkWindow* own = gtk_widget_get_window(page.window);
    XReparentWindow(GDK_WINDOW_XDISPLAY(own), GDK_WINDOW_XID(own), GDK_WINDOW_XID(hub), 0, 0);

    g_unix_fd_add(Messages::DESCRIPTOR, GIOCondition(G_IO_IN | G_IO_HUP | G_IO_ERR), OnMessages, &page);
    gtk_main();
    return 0;
}
