/*
 * Shows interstitials and rewarded videos through the Chartboost library and turns its events into
 * the state, log entries and tracking of AdService. SetData must run before Init, which needs both
 * credentials, and Init before ads are loaded or shown. OnEvent passes each event by name to three
 * handlers. An ad ends through Dismissed, or through Update when its screen was destroyed and no
 * dismissal followed in time; is_completed carries the result from the events to that end.
 */
#include "ads/Networks/ChartboostWrapper.h"

#include "ads/Chartboost.h"
#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Entry = AdServiceLogData;
using Events = ChartboostEvents;

namespace
{

const std::string INTERSTITIAL = AdLocation::TYPE_INTERSTITIAL;
const std::string VIDEO = AdLocation::TYPE_VIDEO;
const std::string EVENT_LINE = "ChartboostWrapper::Event: ";

std::string TrackerSwitch()
{
    // Starts with a space because it is appended to a finished log sentence.
    return " Config.ad_tracker_enabled = " + Value(Config::ad_tracker_enabled).ToText();
}

} // namespace

ChartboostWrapper::ChartboostWrapper()
    : AdService(SERVICE_CHARTBOOST)
{
}

ChartboostWrapper::~ChartboostWrapper() = default;

void ChartboostWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&cb_id, &cb_sig});
}

void ChartboostWrapper::Init()
{
    const bool restricts = Config::chartboost_restrict_data_collection;
    LogEvent("ChartboostWrapper::Init() Initializing SDK... credentials: cb_id: " + cb_id +
             " restrict data collection: " + Value(restricts).ToText());
    // With either credential empty, chartboost stays null, no listener is added, and LoadAd
    // refuses whatever it is given.
    if (cb_id.empty() || cb_sig.empty())
        return;
    chartboost = Chartboost::GetInstance();
    chartboost->Init(cb_id, cb_sig, restricts);
    for (const char* type : Events::ALL)
        chartboost->On(type).Add(this, &ChartboostWrapper::OnEvent);
    LogEvent("ChartboostWrapper::Init() added listeners, starting Chartboost!");
    AdService::Init();
}

bool ChartboostWrapper::LoadAd(AdData& ad)
{
    // A null library means that Init has not run or had no credentials. Other ad types are refused
    // before anything is logged.
    if (!chartboost || (ad.type != INTERSTITIAL && ad.type != VIDEO))
        return false;
    const bool is_video = ad.type == VIDEO;
    const std::string& key = ad.GetLoadKey();
    LogEvent(std::string("ChartboostWrapper::LoadAd() Chartboost is requested for an ") +
             (is_video ? "Rewarded Video" : "Interstitial ") + "with ad id:" + key);
    is_video ? chartboost->CacheRewardedVideo(key) : chartboost->CacheInterstitial(key);
    return true;
}

bool ChartboostWrapper::ShowAd()
{
    const std::string type = location_showing->GetActiveType();
    const std::string key = location_showing->GetActiveAd()->GetShowKey();
    AddLogEntry(Entry::EVENT_PARAM_SHOW, type, location_showing->keyword);
    // The show call is part of the condition, so a refusal by the library falls through to the
    // last branch, which returns false and leaves state and the flags below as they were.
    if (type == INTERSTITIAL && chartboost->ShowInterstitial(key)) {
        LogEvent("ChartboostWrapper::ShowAd() Chartboost is showing an interstitial with ad id:" + key);
    } else if (type == VIDEO && chartboost->ShowRewardedVideo(key)) {
        LogEvent("ChartboostWrapper::ShowAd() Chartboost is showing an Rewarded Video with ad id:" + key);
        // Only the completion event fills this in again, so a video that is dismissed early leaves
        // no reward from the one before.
        video_reward = 0;
    } else {
        return false;
    }
    // Clears what the last ad left behind. With activity_destroyed still set, Update would start
    // counting against the new ad at once.
    is_completed = false;
    activity_destroyed = false;
    activity_destroy_timer = 0;
    state = STAT_SHOWING_AD;
    return true;
}

void ChartboostWrapper::Update(double dt)
{
    AdService::Update(dt);
    if (state != STAT_SHOWING_AD || !activity_destroyed)
        return;
    // The timer is tested before dt is added. With updates of 0.5 seconds it reads 0, 0.5 and then
    // 1, so the third update after the destroy event ends the ad as not completed. The wait gives
    // a dismissal event time to arrive first.
    if (activity_destroy_timer >= ACTIVITY_DESTROY_TIMEOUT)
        AdCompleted(false);
    activity_destroy_timer += dt;
}

// Events

void ChartboostWrapper::OnEvent(ChartboostEvents& event)
{
    const std::string key = event.result[Events::RESULT_LOCATION].ToText();
    LogEvent(EVENT_LINE + event.type + " Message: " + event.result[Events::RESULT_MESSAGE].ToText() +
             " Location " + key);
    // The handlers each see the event, and one that does not know the name does nothing.
    MiscellaneousEvents(event.type);
    InterstitialEvents(event.type, key);
    RewardedVideoEvents(event.type, key);
}

void ChartboostWrapper::MiscellaneousEvents(const std::string& name)
{
    // The network counts as enabled once the library reports that it has initialized.
    if (name == Events::DID_INITIALIZE)
        state = STAT_ENABLED;
    else if (name == Events::DID_DESTROY_ACTIVITY)
        activity_destroyed = true;
}

// A tracked address is attached to the newest entry of the event log, so the order of the two matters.
void ChartboostWrapper::InterstitialEvents(const std::string& name, const std::string& key)
{
    if (name == Events::WILL_DISPLAY_INTERSTITIAL) {
        is_completed = false;
        // Comes before the tracking, which needs location_showing; an ad that ShowAd did not start
        // has none yet.
        FindLocationShowing(key, EVENT_LINE + name + " location found." + TrackerSwitch());
        // Added before the tracking, so the tracked address goes to this entry.
        AddLogEntry(Entry::EVENT_PARAM_OPENED, INTERSTITIAL);
        TrackEvent(EVENT_SHOW, location_showing);
        AdStarted();
    } else if (name == Events::DID_DISPLAY_INTERSTITIAL) {
        // An interstitial has no separate completion event here, so being displayed is enough for
        // Dismissed to report success.
        is_completed = true;
    } else if (name == Events::DID_DISMISS_INTERSTITIAL) {
        Dismissed();
    } else if (name == Events::DID_CLOSE_INTERSTITIAL) {
        AddLogEntry(Entry::EVENT_PARAM_CLOSED, INTERSTITIAL);
    } else if (name == Events::DID_CACHE_INTERSTITIAL) {
        MatchCachedAd(name, key, INTERSTITIAL);
    } else if (name == Events::DID_FAIL_TO_LOAD_INTERSTITIAL) {
        AddLogEntry(Entry::EVENT_PARAM_ERROR, INTERSTITIAL);
    }
}

void ChartboostWrapper::RewardedVideoEvents(const std::string& name, const std::string& key)
{
    if (name == Events::WILL_DISPLAY_VIDEO) {
        is_completed = false;
        // ShowAd has set this already for its own ads. Setting it here lets Update and Dismissed
        // also end a video that did not come from ShowAd.
        state = STAT_SHOWING_AD;
        FindLocationShowing(key, "ChartboostWrapper:::Event: " + name + " location found," + TrackerSwitch());
        TrackEvent(EVENT_SHOW, location_showing);
        AdStarted();
        AddLogEntry(Entry::EVENT_PARAM_OPENED, VIDEO);
    } else if (name == Events::DID_COMPLETE_REWARDED_VIDEO) {
        AddLogEntry(Entry::EVENT_PARAM_COMPLETED, VIDEO);
        // Set before the dismissal, so the reward is in place when Dismissed reports the result.
        video_reward = Config::rewarded_video_reward;
        is_completed = true;
    } else if (name == Events::DID_DISMISS_REWARDED_VIDEO) {
        Dismissed();
        AddLogEntry(Entry::EVENT_PARAM_CANCELED, VIDEO);
    } else if (name == Events::DID_CACHE_REWARDED_VIDEO) {
        // Clock values are in milliseconds and the report in seconds: a load begun at 2000 and
        // cached at 5000 is sent as 3.
        if (Data::app_analytics)
            Data::app_analytics->TrackEvent("Ad Wrapper Event", "Video Load Time", "Chartboost",
                                            (Clock::Milliseconds() - load_start_time) / 1000);
        MatchCachedAd(name, key, VIDEO);
    } else if (name == Events::DID_FAIL_TO_LOAD_REWARDED_VIDEO) {
        AddLogEntry(Entry::EVENT_PARAM_ERROR, VIDEO);
    }
}

/// For an ad that the library shows by itself.
void ChartboostWrapper::FindLocationShowing(const std::string& key, const std::string& log_line)
{
    // A location chosen for ShowAd is kept, even if the key would also match another one.
    if (location_showing)
        return;
    // The search does not stop at a match: each ad with the key is marked as used, and the last
    // location found is kept.
    for (const Ref<AdLocation>& location : locations)
        for (const Ref<AdData>& ad : location->ads_data)
            if (ad->HasKey(key)) {
                location_showing = location;
                ad->SetUsed();
                LogEvent(log_line);
            }
}

void ChartboostWrapper::MatchCachedAd(const std::string& name, const std::string& key,
                                      const std::string& type)
{
    // Separates the work due for each matching ad from the work due once for the event.
    bool has_matched = false;
    for (const Ref<AdLocation>& location : locations)
        for (const Ref<AdData>& ad : location->ads_data) {
            if (!ad->HasKey(key))
                continue;
            ad->SetLoaded();
            ResetLoadLock(type);
            if (type == INTERSTITIAL)
                LogEvent(EVENT_LINE + name + " Interstitial cached with _key: " + key);
            // Returns the old value while setting the flag, so only the first match goes on. If
            // three ads share a key, all three are set loaded, but the load is tracked once.
            if (std::exchange(has_matched, true))
                continue;
            TrackEvent(EVENT_LOADED, location);
            if (type == VIDEO)
                LogEvent(EVENT_LINE + name + " set loaded");
        }
    if (!has_matched)
        LogEvent(EVENT_LINE + name + " location not found. _key = " + key);
    // Written whether or not an ad matched, with the key to tell which load it was.
    AddLogEntry(Entry::EVENT_PARAM_LOADED, type, key);
}

void ChartboostWrapper::Dismissed()
{
    // Tracked for each dismissal, including one that the test below keeps from ending the ad.
    TrackEvent(EVENT_FINISHED, location_showing);
    if (state == STAT_SHOWING_AD || ad_started) // an ad that has ended already must not pay again
        AdCompleted(is_completed);
}

} // namespace Velm::Kivoro
