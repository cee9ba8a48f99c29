#pragma once

#include "runtime/display/Clip.h"

#include <limits>
#include <string>

namespace Velm::Kivoro
{

/// Whom scenes ask for an ad, by a keyword of `AdLocation`:
///
///     if (AdServices::ShowAd(AdLocation::KEYWORD_TIMED_GIFT, true))
///         // wait while `state` is `STAT_SHOWING_AD`, then read and clear `ad_completed`
///
/// The hub shows no ads: there are no networks, and everybody who asks hears no.
class AdServices
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING_CONFIG,
        STAT_ENABLED,
        STAT_SHOWING_AD
    };
    static constexpr bool TRACK_TO_INTERNAL = false; // ads are also told to the maker's own tracker

    static void Init() {}
    static bool CanShowAd(const std::string&) { return false; }
    /// True when an ad has started. With a warning the player is told when there is none.
    static bool ShowAd(const std::string&, bool /*warning*/ = false) { return false; }
    static void HideAdsForLocation(const std::string&) {}
    static void HidePanelAds() {}
    static void ResetForcedAdTimeout() {} // the wait for the next ad between scenes begins again
    static void Activate() {}             // the application came to the foreground
    static void Deactivate() {}

    static void PrintStatus(); // into the log, for the debug console
    static void EnableLogging() { ad_log_enabled = true; }
    static void DisableLogging() { ad_log_enabled = false; }

    static inline int state = STAT_DISABLED;
    static inline bool ad_completed = false; // the last one was watched to its end; the reader clears it
    static inline int video_reward = 0;      // coins that its network gave
    static inline bool closing = false;      // set to end the ad that is shown
    static inline bool start_ad_shown = false;
    static inline bool ad_log_enabled = false;

    static constexpr double NEVER = std::numeric_limits<double>::quiet_NaN();
    static inline double ad_completed_timer = NEVER; // seconds since the last ad
    static inline double ad_show_interval = NEVER;   // seconds from one ad between scenes to the next

    // The game window's: what is shown while an ad loads, and how sounds stop for it.
    static inline Runtime::Weak<Runtime::Clip> gui_waiting;
    static inline Runtime::Weak<Runtime::DisplayObject> btn_waiting_close;
    static inline Runtime::Callback<> mute_app_sounds_function;
    static inline Runtime::Callback<> resume_app_sounds_function;
};

} // namespace Velm::Kivoro
