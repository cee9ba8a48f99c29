#pragma once

#include "runtime/base/Ref.h"

#include <string>
#include <utility>
#include <vector>

namespace Velm
{

class DataLoader;

/// The batched tracker. Events become lines of text that are sent together every 40 seconds, and are kept in
/// a file while the application is in the background. The hub doesn't start it, and before `Init` every call
/// does nothing.
class StatsTrackerV2
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_INITIALIZING, // until the remote configuration switches it on
        STAT_ENABLED,
        STAT_ENABLED_ERR // the last batch could not be sent
    };
    static constexpr const char* TRACKER_VERSION = "8";
    static constexpr double SEND_STATS_TIMER = 40; // seconds
    static constexpr double RETRY_SEND_STATS_TIMER = 60;

    static void Init();
    static void Disable() { state = STAT_DISABLED; }
    static void Update(double dt);
    static void Activate(); // the game comes back to the foreground
    static void Deactivate();
    /// Returns true if the tracker will send its events and then exit the application.
    static bool OnAppClose();
    static void WriteDataToFile();
    static std::string GetMessagePrefix(); // what each of its messages begins with

    static void TrackStartApp();
    static void TrackDataLoaded(); // a branch was read
    static void TrackStartScene(int scene_id);
    static void TrackExitScene();
    static void TrackCloseApp();
    static void TrackStartTest(int test_id, int option_id, const std::string& option_params);
    static void TrackShowAd(const std::string& service, const std::string& type, const std::string& location);
    static void TrackOpenShop();
    static void TrackIDFA(const std::string& advertising_id);
    static void TrackInstallReferrer(const std::string& referrer);
    static void TrackAppActivate();
    static void TrackAppDeactivate();
    static void TrackShareImage(bool shared);
    static void TrackPromoButtonClick(int app_id, bool opened);
    static void TrackPromoAppDownload(int app_id);
    static void TrackAverageFPS(int minutes, int fps);

    static inline int state = STAT_DISABLED;
    static inline std::string events_data;      // not yet sent
    static inline std::string events_data_temp; // being sent
    static inline double timer = 0;             // seconds since the last batch
    static inline bool app_closing = false;
    static inline std::string user_id;
    static inline std::string session_id;
    static inline std::string rand_str; // the server's number, picked at random for the first batch
    static Runtime::Ref<DataLoader> loader;
};

} // namespace Velm
