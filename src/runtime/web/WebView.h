#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Signal.h"

#include <string>

namespace Runtime
{

/// A web page over a part of the window, above everything that the hub draws.
///
/// The page runs in its own process, so a hang or crash doesn't affect the hub. What it may open is fixed
/// when the view is created.
class WebView : public Object
{
public:
    enum class Source
    {
        NETWORK, // opens only http and https addresses, and follows their links
        /// Opens one "file://" page of our own, whose media may autoplay, and runs "javascript:" addresses in
        /// it. Every navigation is reported and cancelled.
        LOCAL_PAGE
    };

    static bool IsSupported();

    /// Opens a view over a rectangle of the window, in device pixels. Returns null if web views are not
    /// supported.
    static Ref<WebView> Open(const Rect& view_port, Source source = Source::NETWORK);

    virtual void SetViewPort(const Rect& view_port) = 0;
    virtual void Load(const std::string& address) = 0;
    virtual void Dispose() = 0; // no callback is called afterwards

    Callback<> on_complete;                   // a page has loaded
    Callback<const std::string&> on_location; // the page is about to go to that address
};

} // namespace Runtime
