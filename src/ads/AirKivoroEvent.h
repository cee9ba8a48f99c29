/*
 * Defines the event that AirKivoro hands to its listeners, together with the names of its types.
 * AirKivoro::StatusEvent fills one in for each report it recognises and passes it to the signal
 * registered under the same type. Listeners should subscribe with these constants rather than
 * typed text, because types are matched as exact strings and their spelling is not uniform.
 */
#pragma once

#include "runtime/base/Signal.h"

#include <string>

namespace Velm::Kivoro
{

/// What the maker's native library reports.
struct AirKivoroEvent : Runtime::Event
{
    // Also the key under which AirKivoro::On finds the listeners.
    std::string type;  // one of the constants
    std::string code;  // the library's own code, a constant of `AirKivoro`
    // Passed on exactly as the library sent it.
    std::string level; // details, usually an error message

    // Each constant below is paired with one library code in the STATUSES table of AirKivoro.cpp,
    // so a new type needs a row there before it can occur.
    static constexpr const char* INTERSTITIAL_LOADED = "interstitial_loaded";
    static constexpr const char* INTERSTITIAL_OPENED = "interstitial_opened";
    static constexpr const char* INTERSTITIAL_CLICKED = "interstitial_clicked";
    static constexpr const char* INTERSTITIAL_CLOSED = "interstitial_closed";
    static constexpr const char* INTERSTITIAL_NOFILL = "interstitial_nofill";
    static constexpr const char* INTERSTITIAL_ERROR = "interstitial_error";
    static constexpr const char* REWARDED_VIDEO_LOADED = "rewarded_video_loaded";
    static constexpr const char* REWARDED_VIDEO_OPENED = "rewarded_video_opened";
    static constexpr const char* REWARDED_VIDEO_CLOSED = "rewarded_video_closed";
    static constexpr const char* REWARDED_VIDEO_COMPLETED = "rewarded_video_completed";
    static constexpr const char* REWARDED_VIDEO_CLICKED = "rewarded_video_clicked";
    static constexpr const char* REWARDED_VIDEO_NOFILL = "rewarded_video_nofill";
    static constexpr const char* REWARDED_VIDEO_ERROR = "rewarded_video_error";
    // Playables report only how loading went; their later steps are told to the library through
    // AirKivoro's Playable methods.
    static constexpr const char* PLAYABLE_LOADED = "playable_loaded";
    static constexpr const char* PLAYABLE_NOFILL = "playable_nofill";
    static constexpr const char* PLAYABLE_ERROR = "playable_error";
    static constexpr const char* INTERSTITIAL_VIDEO_LOADED = "interstitial_video_loaded";
    static constexpr const char* INTERSTITIAL_VIDEO_OPENED = "interstitial_video_opened";
    /// Note the leading "r".
    static constexpr const char* INTERSTITIAL_VIDEO_CLOSED = "rinterstitial_video_closed";
    static constexpr const char* INTERSTITIAL_VIDEO_COMPLETED = "interstitial_video_completed";
    static constexpr const char* INTERSTITIAL_VIDEO_CLICKED = "interstitial_video_clicked";
    static constexpr const char* INTERSTITIAL_VIDEO_NOFILL = "interstitial_video_nofill";
    static constexpr const char* INTERSTITIAL_VIDEO_ERROR = "interstitial_video_error";
    // The panel types are in capitals and equal the library's own codes, so type and code are the
    // same text in these events.
    static constexpr const char* PANEL_LOADED = "PANEL_LOADED";
    static constexpr const char* PANEL_SHOW = "PANEL_SHOW";
    static constexpr const char* PANEL_CLICK = "PANEL_CLICK";
    static constexpr const char* PANEL_NOFILL = "PANEL_NOFILL";
    static constexpr const char* PANEL_ERROR = "PANEL_ERROR";
};

} // namespace Velm::Kivoro
