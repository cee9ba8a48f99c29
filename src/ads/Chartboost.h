#pragma once

#include "runtime/device/Extension.h"

#include <array>
#include <map>

namespace Velm::Kivoro
{

/// What the Chartboost library reports.
struct ChartboostEvents : Runtime::Event
{
    std::string type;      // one of the names below
    Runtime::Value result; // a map that may hold these two keys

    static constexpr const char* RESULT_LOCATION = "resultLocation"; // the network's key of the ad
    static constexpr const char* RESULT_MESSAGE = "resultMessage";

    static constexpr const char* WILL_DISPLAY_INTERSTITIAL = "ChartboostWillDisplayInterstitial";
    static constexpr const char* DID_DISMISS_INTERSTITIAL = "ChartboostDidDismissInterstitial";
    static constexpr const char* DID_CLOSE_INTERSTITIAL = "ChartboostDidCloseInterstitial";
    static constexpr const char* DID_CLICK_INTERSTITIAL = "ChartboostDidClickInterstitial";
    static constexpr const char* DID_DISPLAY_INTERSTITIAL = "ChartboostDidDisplayInterstitial";
    static constexpr const char* WILL_DISPLAY_VIDEO = "ChartboostWillDisplayVideo";
    static constexpr const char* DID_DISMISS_REWARDED_VIDEO = "ChartboostDidDismissRewardedVideo";
    static constexpr const char* DID_CLOSE_REWARDED_VIDEO = "ChartboostDidCloseRewardedVideo";
    static constexpr const char* DID_CLICK_REWARDED_VIDEO = "ChartboostDidClickRewardedVideo";
    static constexpr const char* DID_COMPLETE_REWARDED_VIDEO = "ChartboostDidCompleteRewardedVideo";
    static constexpr const char* DID_DISPLAY_REWARDED_VIDEO = "ChartboostDidDisplayRewardedVideo";
    static constexpr const char* DID_FAIL_TO_RECORD_CLICK = "ChartboostDidFailToRecordClick";
    static constexpr const char* SHOULD_REQUEST_INTERSTITIAL = "ChartboostShouldRequestInterstitial";
    static constexpr const char* SHOULD_DISPLAY_INTERSTITIAL = "ChartboostShouldDisplayInterstitial";
    static constexpr const char* DID_CACHE_INTERSTITIAL = "ChartboostDidCacheInterstitial";
    static constexpr const char* DID_FAIL_TO_LOAD_INTERSTITIAL = "ChartboostDidFailToLoadInterstitial";
    static constexpr const char* SHOULD_DISPLAY_REWARDED_VIDEO = "ChartboostShouldDisplayRewardedVideo";
    static constexpr const char* DID_CACHE_REWARDED_VIDEO = "ChartboostDidCacheRewardedVideo";
    static constexpr const char* DID_FAIL_TO_LOAD_REWARDED_VIDEO = "ChartboostDidFailToLoadRewardedVideo";
    static constexpr const char* DID_INITIALIZE = "ChartboostDidInitialize";
    static constexpr const char* DID_DESTROY_ACTIVITY = "ChartboostDidDestroyActivity";

    /// In the order in which they are looked for in a status code.
    static constexpr std::array ALL = {WILL_DISPLAY_INTERSTITIAL,
                                       DID_DISMISS_INTERSTITIAL,
                                       DID_CLOSE_INTERSTITIAL,
                                       DID_CLICK_INTERSTITIAL,
                                       DID_DISPLAY_INTERSTITIAL,
                                       WILL_DISPLAY_VIDEO,
                                       DID_DISMISS_REWARDED_VIDEO,
                                       DID_CLOSE_REWARDED_VIDEO,
                                       DID_CLICK_REWARDED_VIDEO,
                                       DID_COMPLETE_REWARDED_VIDEO,
                                       DID_DISPLAY_REWARDED_VIDEO,
                                       DID_FAIL_TO_RECORD_CLICK,
                                       SHOULD_REQUEST_INTERSTITIAL,
                                       SHOULD_DISPLAY_INTERSTITIAL,
                                       DID_CACHE_INTERSTITIAL,
                                       DID_FAIL_TO_LOAD_INTERSTITIAL,
                                       SHOULD_DISPLAY_REWARDED_VIDEO,
                                       DID_CACHE_REWARDED_VIDEO,
                                       DID_FAIL_TO_LOAD_REWARDED_VIDEO,
                                       DID_INITIALIZE,
                                       DID_DESTROY_ACTIVITY};
};

/// The native library of the Chartboost ad network. Calls return at once whether they were accepted; what
/// happens later comes as events.
class Chartboost : public Runtime::Object
{
public:
    static constexpr const char* EXTENSION_ID = "com.extensions.ads.chartboost";

    /// Throws on a device without the library.
    static Runtime::Ref<Chartboost> GetInstance();
    static void Reset(); // the next `GetInstance` makes a new one

    bool Init(const std::string& app_id, const std::string& app_signature, bool restrict_data_collection);
    bool CacheInterstitial(const std::string& location);
    bool CacheRewardedVideo(const std::string& location);
    bool ShowInterstitial(const std::string& location);
    bool ShowRewardedVideo(const std::string& location);

    Runtime::Signal<ChartboostEvents&>& On(const std::string& type) { return listeners[type]; }
    /// Turns a status report into at most one event. A report whose level holds no JSON is dropped.
    void ExtStatus(const std::string& code, const std::string& level);

private:
    template <class T, class... Args>
    friend Runtime::Ref<T> Runtime::Make(Args&&... args);
    Chartboost();

    const Runtime::Ref<Runtime::Extension> ext_context;
    std::map<std::string, Runtime::Signal<ChartboostEvents&>> listeners; // by the event's type
};

} // namespace Velm::Kivoro
