#pragma once

#include "ads/AirKivoroEvent.h"

#include "runtime/device/Extension.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// The maker's native library: its own ads with their caching and capping, local notifications, and checks
/// for other installed apps. Calls return at once, with false if the library gives no result. Later results
/// arrive as events.
///
///     AirKivoro::GetInstance()->On(AirKivoroEvent::PANEL_LOADED).Add(this, &InHouseAds::PanelLoaded);
class AirKivoro : public Runtime::Object
{
public:
    /// Throws on a device without the library.
    static Runtime::Ref<AirKivoro> GetInstance();
    static void Reset(); // the next `GetInstance` makes a new one

    static constexpr const char* version = "2.0";
    std::string GetExtensionVersion() const { return version; }
    bool IsInstalled(const std::string& bundle_id);
    bool SetDebugMode(bool on);
    Runtime::Value Print(const std::string& tag, const std::string& message);

    Runtime::Signal<AirKivoroEvent&>& On(const std::string& type) { return listeners[type]; }

    // Notifications
    static constexpr int AM_LIMIT = 9; // a rescheduled one comes between these hours, both excluded
    static constexpr int PM_LIMIT = 21;
    /// Shows a notification after `time` seconds. With `reschedule`, one that would come at night comes
    /// twelve hours later. It replaces a pending notification with the same id.
    bool ScheduleNotification(int id, const std::string& title, const std::string& message, int time,
                              const std::string& ga_id, const std::string& cid,
                              const std::string& tracker_path, const std::string& tracker_prefix,
                              bool reschedule);
    static int ConfirmedTime(int seconds); // returns the delay after `reschedule` is applied to it now
    int GetNotificationID();
    int GetActiveNotificationCount();
    std::vector<std::string> GetActiveNotificationList(); // their ids
    bool CancelAllNotifations();
    bool CancelNotificationById(int id);

    // Ads
    bool SetConfigUrl(const std::string& config_url);
    bool InitDravik();
    bool SetGoogleAnalyticsId(const std::string& google_analytics_id);
    bool LoadInterstitial();
    bool LoadInterstitialVideo();
    bool LoadRewardedVideo();
    bool LoadPlayable();
    bool LoadPanel();
    bool ShowInterstitial();
    bool ShowInterstitialVideo();
    bool ShowRewardedVideo();
    bool ShowPanel(bool animated);
    bool HidePanel(bool animated);
    bool SetInterstitialVideoDuration(int duration);
    bool SetCloseableVideo(bool status);
    bool PlayableCompleted(const std::string& data);
    bool PlayableClicked(const std::string& data);
    bool PlayableRelease(const std::string& data);
    bool PlayableReportError(const std::string& data);

    // What the library preloads, and how often it retries
    bool AutoCacheInterstitial(bool status);
    bool AutoCacheInterstitialVideo(bool status);
    bool AutoCacheRewardedVideo(bool status);
    bool AutoCachePlayable(bool status);
    bool AutoCachePanel(bool status);
    bool InterstitialCacheLimit(int limit);
    bool InterstitialVideoCacheLimit(int limit);
    bool RewardedVideoCacheLimit(int limit);
    bool PlayableCacheLimit(int limit);
    bool PanelCacheLimit(int limit);
    bool AutoCacheDelaySuccessTimeout(int delay);
    bool AutoCacheDelayIdleTimeout(int delay);
    bool AutoCacheDelayFailedTimeout(int delay);
    bool ConnectionSpeedLimit(int limit);

    // Limits on repeating the same ad; the library does the counting
    bool SetCampaignCappingState(bool state);
    bool SetCreativeCappingState(bool state);
    bool SetGameCappingState(bool state);
    bool SetCampaignInRowCappingState(bool state);
    bool SetCreativeInRowCappingState(bool state);
    bool SetGameInRowCappingState(bool state);
    bool SetCampaignMaxLoadsCappingState(bool state);
    bool SetCreativeMaxLoadsCappingState(bool state);
    bool SetGameMaxLoadsCappingState(bool state);
    bool SetCampaignsCappedByAdType(bool state);
    bool SetCreativeCappedByAdType(bool state);
    bool SetGamesCappedByAdType(bool state);
    bool SetCampaignsInRowLimit(int capping);
    bool SetCreativeInRowLimit(int capping);
    bool SetGameInRowLimit(int capping);
    bool SetCappingPerCampaign(int capping);
    bool SetCappingPerCreative(int capping);
    bool SetCappingPerGame(int capping);

    // The library's codes in its events
    static constexpr const char* EXT_RESULT_INTERSTITIAL_LOADED = "INTERSTITIAL_LOADED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_OPENED = "INTERSTITIAL_OPENED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_CLICKED = "INTERSTITIAL_CLICKED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_CLOSED = "INTERSTITIAL_CLOSED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_NOFILL = "INTERSTITIAL_NOFILL";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_ERROR = "INTERSTITIAL_ERROR";
    static constexpr const char* EXT_RESULT_REWARDED_VIDEO_LOADED = "REWARDED_VIDEO_LOADED";
    static constexpr const char* EXT_RESULT_REWARDED_VIDEO_OPENED = "REWARDED_VIDEO_OPENED";
    static constexpr const char* EXT_RESULT_REWARDED_VIDEO_CLOSED = "REWARDED_VIDEO_CLOSED";
    static constexpr const char* EXT_RESULT_REWARDED_VIDEO_COMPLETED = "REWARDED_VIDEO_COMPLETED";
    static constexpr const char* EXT_RESULT_REWARDED_VIDEO_CLICKED = "REWARDED_VIDEO_CLICKED";
    static constexpr const char* EXT_RESULT_REWARDED_VIDEO_NOFILL = "REWARDED_VIDEO_NOFILL";
    static constexpr const char* EXT_RESULT_REWARDED_VIDEO_ERROR = "REWARDED_VIDEO_ERROR";
    static constexpr const char* EXT_RESULT_PLAYABLE_LOADED = "PLAYABLE_LOADED";
    static constexpr const char* EXT_RESULT_PLAYABLE_NOFILL = "PLAYABLE_NOFILL";
    static constexpr const char* EXT_RESULT_PLAYABLE_ERROR = "PLAYABLE_ERROR";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_VIDEO_LOADED = "INTERSTITIAL_VIDEO_LOADED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_VIDEO_OPENED = "INTERSTITIAL_VIDEO_OPENED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_VIDEO_CLOSED = "INTERSTITIAL_VIDEO_CLOSED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_VIDEO_COMPLETED = "INTERSTITIAL_VIDEO_COMPLETED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_VIDEO_CLICKED = "INTERSTITIAL_VIDEO_CLICKED";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_VIDEO_NOFILL = "INTERSTITIAL_VIDEO_NOFILL";
    static constexpr const char* EXT_RESULT_INTERSTITIAL_VIDEO_ERROR = "INTERSTITIAL_VIDEO_ERROR";
    static constexpr const char* EXT_RESULT_PANEL_LOADED = "PANEL_LOADED";
    static constexpr const char* EXT_RESULT_PANEL_SHOW = "PANEL_SHOW";
    static constexpr const char* EXT_RESULT_PANEL_CLICK = "PANEL_CLICK";
    static constexpr const char* EXT_RESULT_PANEL_NOFILL = "PANEL_NOFILL";
    static constexpr const char* EXT_RESULT_PANEL_ERROR = "PANEL_ERROR";

private:
    template <class T, class... Args>
    friend Runtime::Ref<T> Runtime::Make(Args&&... args);
    AirKivoro();

    bool Ask(const std::string& function, const std::vector<Runtime::Value>& arguments = {});
    void StatusEvent(const std::string& code, const std::string& level);

    Runtime::Ref<Runtime::Extension> ext_context;
    std::map<std::string, Runtime::Signal<AirKivoroEvent&>> listeners; // by the event's type
};

} // namespace Velm::Kivoro
