#pragma once

#include "runtime/display/Clip.h"

#include <limits>
#include <string>

namespace Runtime
{
class Xml;
}

namespace Velm::Kivoro
{

class AdLocation;
class AdService;

/// The ad manager, which stands between the game and the ad networks. Scenes ask it for an ad by a keyword of
/// `AdLocation`:
///
///     if (AdServices::ShowAd(AdLocation::KEYWORD_TIMED_GIFT, true))
///         // wait while `state` is `STAT_SHOWING_AD`, then read and clear `ad_completed`
///
/// The hub never calls `Start`, so there it has no networks and refuses every request.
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
    static constexpr bool TRACK_TO_INTERNAL =
        false; // the first video is also reported to the maker's own tracker

    // Called by its owner
    static void Init(const Runtime::Ref<Runtime::Container>& /*stage*/) {}
    /// Enables showing, and makes `Update` wait for the remote configuration and read it.
    static void Start(const Runtime::Ref<Runtime::Container>& stage);
    /// These two start a network ahead of the configuration. It stays disabled until that is read.
    static void InitChartBoost(const std::string& app_id, const std::string& app_signature);
    static void InitDravik();
    /// Creates and starts the networks listed in the document. If it throws, the manager is disabled.
    static void ReadConfig(const Runtime::Xml& document);
    static Runtime::Ref<AdService> AddDebugNetwork(); // always null
    static void EnableShow();
    static void DisableShow();
    static void Update(double dt);
    static void Activate(); // the application came to the foreground
    static void Deactivate();
    static void Reset(); // restores the initial state

    // For scenes and the game window
    static bool HasLocation(const std::string& keyword);
    /// Returns true if a network has an ad loaded for that place. It doesn't look at the countdowns.
    static bool CanShowAd(const std::string& keyword);
    /// Returns true if an ad has started. With `display_warning` the player is told when there is none.
    static bool ShowAd(const std::string& keyword, bool display_warning = false);
    static void HideAdsForLocation(const std::string& keyword);
    static void HidePanelAds();
    static void ResetForcedAdTimeout(); // restarts the wait for the next ad between scenes

    // The choice among networks
    /// Builds and returns the list of loaded places, in the order in which `ShowAd` tries their networks.
    static const std::vector<Runtime::Ref<AdLocation>>& SelectLocations(const std::string& keyword);
    /// Orders places by priority, then by the fill-rate lottery, then by the priority lists, of which it uses
    /// up one entry.
    static void ArrangeLocationVector(std::vector<Runtime::Ref<AdLocation>>& locations);

    // For the debug console
    static void PrintStatus();
    static void EnableLogging();
    static void DisableLogging();

    static inline int state = STAT_DISABLED;
    static inline bool ad_completed = false; // the last one was watched to its end; the reader clears it
    static inline int video_reward = 0;      // coins that the kiosk's last ad gave
    static inline bool closing = false;      // set it to stop waiting for the ad
    static inline bool start_ad_shown = false;
    static inline bool ad_log_enabled = false;

    static constexpr double NEVER = std::numeric_limits<double>::quiet_NaN();
    static inline double ad_completed_timer = NEVER; // seconds since the last ad
    static inline double ad_show_interval = NEVER;   // seconds from one ad between scenes to the next

    // Set by the game window: what is shown while an ad loads, and how sounds are stopped for the ad.
    static inline Runtime::Weak<Runtime::Clip> gui_waiting;
    static inline Runtime::Weak<Runtime::DisplayObject> btn_waiting_close;
    static inline Runtime::Callback<> mute_app_sounds_function;
    static inline Runtime::Callback<> resume_app_sounds_function;

private:
    static bool TryShowAd(const std::string& keyword);
    static void UpdateServicesLogging();
};

} // namespace Velm::Kivoro
