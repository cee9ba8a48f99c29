#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Signal.h"

#include <string>

namespace Runtime
{

/// A web page over a part of the window, above everything that the hub draws.
///
/// The page lives in a process of its own: one that hangs or crashes takes nothing with it. What it may open
/// is fixed when it is made.
class WebView : public Object
{
public:
    enum class Source
    {
        NETWORK, // it opens http and https addresses alone, and follows their links
        /// It opens one "file://" page of our own, whose media play unasked, and runs "javascript:" addresses
        /// in it. Every change of location is reported and cancelled.
        LOCAL_PAGE
    };

    static bool IsSupported();

    /// Over a rectangle of the window, in device pixels. None where pages are not supported.
    static Ref<WebView> Open(const Rect& view_port, Source source = Source::NETWORK);

    virtual void SetViewPort(const Rect& view_port) = 0;
    virtual void Load(const std::string& address) = 0;
    virtual void Dispose() = 0; // reports nothing any more

    Callback<> on_complete;                   // a page has loaded
    Callback<const std::string&> on_location; // the page is about to go to that address
};

} // namespace Runtime
