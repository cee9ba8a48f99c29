#pragma once

#include "ads/Ads/AdData.h"
#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServiceLogData.h"

#include "runtime/display/Container.h"

#include <map>

namespace Velm::Kivoro
{

/// The base of all ad networks: their places and ads, the cycle of loading, the end of an ad, and reporting.
/// A subclass overrides `Init`, `LoadAd` and `ShowAd`.
///
/// To show a full-screen ad it sets `state` to `STAT_SHOWING_AD`, calls `AdStarted` once the ad is on the
/// screen, and calls `AdCompleted` when it has gone.
class AdService : public Runtime::Object
{
public:
    using OptionalText = AdData::OptionalText;

    enum // `service_id`, as in the configuration
    {
        SERVICE_NONE = 0,
        SERVICE_CHARTBOOST = 1,
        SERVICE_SUPER_AWESOME = 3,
        SERVICE_KIDOZ = 4,
        SERVICE_AD_MOB = 5,
        SERVICE_APP_LOVIN = 6,
        SERVICE_IRON_SOURCE = 7,
        SERVICE_FYBER = 8,
        SERVICE_AD_COLONY = 10,
        SERVICE_VUNGLE = 15,
        SERVICE_KIVORO = 17,
        SERVICE_POPJAM = 18,
        SERVICE_PLAYABLE = 19,
        SERVICE_DEBUG = 101
    };
    enum // `state`; the manager numbers its own differently
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_SHOWING_AD
    };
    static constexpr const char* EVENT_INITIALIZED = "initialized";
    static constexpr const char* EVENT_LOADED = "load";
    static constexpr const char* EVENT_SHOW = "show";
    static constexpr const char* EVENT_CLICK = "click";
    static constexpr const char* EVENT_FINISHED = "finished";
    static inline int LOAD_LOCK_TIMEOUT = 30; // seconds

    explicit AdService(int service_id);

    // Setting it up
    virtual void SetData(const Runtime::Xml& network);
    /// Returns the new place, or null if it has that keyword already or the element has no ad of its own.
    Runtime::Ref<AdLocation> AddLocation(const std::string& location_keyword, const std::string& location_id,
                                         const Runtime::Xml& location);
    void RemoveLocations();
    virtual void Init();

    // Loading
    /// Starts at most one load, trying its places from a random one on. Returns true if it did.
    bool TryLoadAd();
    /// Marks ads loaded, or used when `is_loaded` is false: those of that type that have the key, or all of
    /// the type when there is no key. Without a type the key decides it. Returns true if an ad has changed.
    bool SetAdLocationsData(OptionalText type, bool is_loaded, const OptionalText& key = {});
    void ResetLoadLock(const std::string& type);
    void ResetRewardedVideoLoadLock() { ResetLoadLock(AdLocation::TYPE_VIDEO); }
    void ResetInterstitialLoadLock() { ResetLoadLock(AdLocation::TYPE_INTERSTITIAL); }
    void ResetInterstitialVideoLoadLock() { ResetLoadLock(AdLocation::TYPE_INTERSTITIAL_VIDEO); }

    // Showing
    Runtime::Ref<AdLocation> FindLocation(const std::string& location_keyword) const; // null when it has none
    bool CanShow(const std::string& location_keyword);
    /// Shows the active ad of `location_showing`. Returns true if it is on its way.
    virtual bool ShowAd() { return false; }
    void AdStarted(bool hides_spinner = false);
    /// Ends the ad. A successful one pays coins if its place does.
    virtual void AdCompleted(bool success = true);
    virtual void HideAdForLocation(const std::string& /*location_keyword*/) {}
    virtual void HidePanelAd() {}

    virtual void Update(double dt);
    virtual void Activate() {}
    virtual void Deactivate() {}

    // The text log of the debug console. Lines are only kept while logging is on.
    void SetLogging(bool on);
    void LogEvent(const std::string& message);
    bool MessageExists() const { return !log_message.empty(); }
    void PrintLogMessage(); // and empties it

    int state = STAT_DISABLED;
    const int service_id;
    std::string title;   // for logs, analytics and the ad tracker
    std::string keyword; // for the batched tracker
    bool test_mode = false;
    std::string cb_id; // the Chartboost credentials
    std::string cb_sig;
    Runtime::Weak<Runtime::Container> stage;

    std::vector<Runtime::Ref<AdLocation>> locations; // at most one for each keyword
    Runtime::Ref<AdLocation> location_showing;       // it stays set after the ad
    Runtime::Ref<AdLocation> location_loading;
    std::map<std::string, int> ad_show_counts; // by keyword

    bool ad_was_shown = false; // the last ad ended successfully
    bool ad_started = false;
    int video_reward = 0;
    bool hide_gui_waiting = false; // the manager leaves its spinner alone
    bool dont_show_loader = false; // the manager hides its spinner
    bool allow_recycle = false;    // a shown ad stays loaded
    bool continue_loading = false; // loaded ads are asked to load again

    bool has_ad = false;        // a rewarded video was asked for at least once
    double load_start_time = 0; // when the last one was, in milliseconds
    const Runtime::Ref<AdServiceLogData> ad_session_log;

protected:
    virtual void AddedLocation(AdLocation&) {}
    virtual bool LoadAd(AdData&) { return false; }

    /// Copies the texts of "key1", "key2" ... of the network's settings into the fields, where they are
    /// there.
    static void ReadKeys(const Runtime::Xml& network, std::initializer_list<std::string*> fields);
    /// Tells the ad tracker and analytics. It does nothing without a place.
    void TrackEvent(const std::string& event, const Runtime::Ref<AdLocation>& location);
    void AddLogEntry(const std::string& event_type, const std::string& ad_type,
                     const OptionalText& location = {});

    std::vector<Runtime::Ref<AdData>> all_ads_data;

private:
    /// Keeps a second ad of a type from loading. Its timer runs whether it is held or not.
    struct LoadLock
    {
        bool is_held = false;
        double timer = 0;
    };

    bool TryLoad(const Runtime::Ref<AdLocation>& location);
    void CountFinishedAd(AdLocation& location) const;
    std::string TrackerAddress(const std::string& event, AdLocation& location) const;

    std::map<std::string, LoadLock> load_locks; // by the type of ad
    std::string log_message;
    int log_level = 0;
    double log_timer = 0; // its age in seconds
    bool log_services_enabled = false;
};

} // namespace Velm::Kivoro
