/*
 * Keeps the places of one ad network next to a flat list of the ad records inside them, and drives
 * loading, showing and reporting over both. TryLoadAd walks the places, and an accepted LoadAd of
 * the subclass takes the lock of that ad type, which ResetLoadLock or the timer in Update frees
 * again. SetAdLocationsData marks records through the flat list, and CanShow asks the places. Log
 * entries are built up step by step on the last entry of ad_session_log, so the order of those
 * calls matters.
 */
#include "ads/Ads/AdService.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "telemetry/GoogleAnalytics.h"
#include "telemetry/ServiceIntegrations/FirebaseService.h"
#include "telemetry/ServiceIntegrations/StatsTracker.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/base/Text.h"
#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;
using Entry = AdServiceLogData;

namespace
{

constexpr double BACK_OFF = 5;      // each request that is not answered makes the wait so much longer
constexpr double LOG_DURATION = 30; // seconds in which a new service's lines are only collected
constexpr int FINISHED_STEP = 10;   // every tenth finished ad of the installation is reported ...
constexpr int LAST_FINISHED = 50;   // ... up to this one

} // namespace

// Only these three types get a lock. Ads of other types, such as banners, load without one.
AdService::AdService(int service_id)
    : service_id(service_id)
    , ad_session_log(Make<AdServiceLogData>())
    , load_locks{{AdLocation::TYPE_INTERSTITIAL, {}},
                 {AdLocation::TYPE_VIDEO, {}},
                 {AdLocation::TYPE_INTERSTITIAL_VIDEO, {}}}
{
    for (const std::string& each : AdLocation::ALL_KEYWORDS)
        ad_show_counts[each] = 0;
}

// Setting it up

void AdService::SetData(const Xml& network)
{
    title = network.Child("title").Text();
    keyword = network.Child("keyword").Text();
    test_mode = Numbers::Integer(network.Child("settings").Child("test_mode").Text()) > 0;
    // Places from an earlier configuration go away here, so AddLocation has to come after SetData.
    RemoveLocations();
}

// The position in the list picks the key, and the number goes up even where a key is absent.
// Without "key2" the second field keeps its old text and the third still reads "key3".
void AdService::ReadKeys(const Xml& network, std::initializer_list<std::string*> fields)
{
    int number = 0;
    for (std::string* field : fields)
        if (const Xml key = network.Child("settings").Child("key" + std::to_string(++number)))
            *field = key.Text();
}

Ref<AdLocation> AdService::AddLocation(const std::string& location_keyword, const std::string& location_id,
                                       const Xml& element)
{
    if (FindLocation(location_keyword))
        return nullptr;
    auto location = Make<AdLocation>(location_keyword, location_id, element, service_id);
    if (location->ads_data.empty())
        return nullptr;
    // The link back is weak because the service already owns the place through its list.
    location->active_service = this;
    locations.push_back(location);
    // Both lists refer to the same records, so they have to be filled and emptied together.
    all_ads_data.insert(all_ads_data.end(), location->ads_data.begin(), location->ads_data.end());
    AddedLocation(*location);
    return location;
}

void AdService::RemoveLocations()
{
    locations.clear();
    all_ads_data.clear();
}

void AdService::Init()
{
    ad_session_log->Init(service_id);
    ad_session_log->CreateNewEntry(Entry::PARAM_EVENT_TYPE, EVENT_INITIALIZED);
}

// Loading

bool AdService::TryLoadAd()
{
    if (state != STAT_ENABLED || locations.empty())
        return false;
    // A random start spreads the loads over the places. With 4 places and a draw of 0.6 the order
    // is 2, 3, 0, 1.
    const size_t start = size_t(Random::Next() * double(locations.size()));
    for (size_t i = 0; i < locations.size(); i++)
        if (TryLoad(locations[(start + i) % locations.size()]))
            return true;
    return false;
}

bool AdService::TryLoad(const Ref<AdLocation>& location)
{
    // CanPreload may switch the active record, so the ad and its type are read only after it.
    if (!location->needs_preload || !location->CanPreload())
        return false;
    const Ref<AdData> ad = location->GetActiveAd();
    const std::string type = location->GetActiveType();
    const auto lock = load_locks.find(type);
    const bool has_lock = lock != load_locks.end();
    // LoadAd comes last because it starts the request. When it refuses, the lock and the wait stay
    // as they were.
    if ((has_lock && lock->second.is_held) || (ad->IsLoaded() && !continue_loading) || !LoadAd(*ad))
        return false;

    if (has_lock)
        lock->second.is_held = true;
    if (type == AdLocation::TYPE_VIDEO) {
        load_start_time = Clock::Milliseconds();
        has_ad = true;
    }
    location_loading = location;
    // The wait grows until TrackEvent gets a load event. Two requests without one make it 5 * 5 =
    // 25 times as long.
    ad->load_timeout *= BACK_OFF;
    ad->load_time = 0;
    AddLogEntry(Entry::EVENT_PARAM_LOAD, type, location->keyword);
    return true;
}

bool AdService::SetAdLocationsData(OptionalText type, bool is_loaded, const OptionalText& key)
{
    const auto has_key = [&](const Ref<AdData>& ad) { return key && ad->HasKey(*key); };
    // The first record with the key supplies the type, and records of other types with that key
    // are left alone. With neither type nor key the answer is false.
    if (!type) {
        const auto first = std::ranges::find_if(all_ads_data, has_key);
        if (first == all_ads_data.end())
            return false;
        type = (*first)->type;
    }
    bool has_changed = false;
    for (const Ref<AdData>& ad : all_ads_data) {
        if (ad->type != type || (key && !has_key(ad)) || ad->IsLoaded() == is_loaded)
            continue;
        is_loaded ? ad->SetLoaded(key) : ad->SetUsed();
        has_changed = true;
    }
    return has_changed;
}

void AdService::ResetLoadLock(const std::string& type)
{
    // This also sets the timer to zero. A type without a lock makes at() throw std::out_of_range.
    load_locks.at(type) = {};
}

// A subclass that overrides this has to call it, or load locks no longer time out and log times
// stand still.
void AdService::Update(double dt)
{
    log_timer += dt;
    for (const Ref<AdData>& ad : all_ads_data)
        ad->Update(dt);
    for (auto& [type, lock] : load_locks) {
        lock.timer += dt;
        // Taking a lock doesn't restart its timer. With a limit of 30, a lock taken when the timer
        // stands at 20 is freed a little over 10 seconds later.
        if (lock.timer > LOAD_LOCK_TIMEOUT)
            lock = {};
    }
}

// Showing

Ref<AdLocation> AdService::FindLocation(const std::string& location_keyword) const
{
    for (const Ref<AdLocation>& location : locations)
        if (location->keyword == location_keyword)
            return location;
    return nullptr;
}

bool AdService::CanShow(const std::string& location_keyword)
{
    const Ref<AdLocation> location = FindLocation(location_keyword);
    // IsLoaded is asked last because it reorders the records; a service that is not enabled leaves
    // them alone.
    return state == STAT_ENABLED && location && location->IsLoaded();
}

void AdService::AdStarted(bool hides_spinner)
{
    ad_started = true;
    dont_show_loader = hides_spinner;
}

// Call it once for an ad: location_showing stays set, so a second successful call would reach the
// reward again.
void AdService::AdCompleted(bool success)
{
    ErrorLog::Trace("AdService.AdCompleted with status: " + Value(success).ToText(), ErrorLog::INFORMATION);
    state = STAT_ENABLED;
    ad_was_shown = success;
    ad_started = false;
    if (success && location_showing)
        location_showing->TryGiveCoinReward(Config::rewarded_video_reward);
}

// Reporting

void AdService::TrackEvent(const std::string& event, const Ref<AdLocation>& location)
{
    if (event.empty() || !location)
        return;
    if (event == EVENT_FINISHED)
        CountFinishedAd(*location);
    if (event == EVENT_LOADED) {
        // This undoes the lengthening in TryLoad, for the active record alone.
        location->GetActiveAd()->load_timeout = AdData::DEFAULT_LOAD_TIMEOUT;
        location->GetActiveAd()->load_time = 0;
    }
    // The steps above work with the tracker switched off as well; the analytics event below does
    // not.
    if (!Config::ad_tracker_enabled)
        return;
    const std::string address = TrackerAddress(event, *location);
    StatsTracker::CallURL(address);
    if (event == EVENT_SHOW && Data::app_analytics)
        Data::app_analytics->TrackEvent("Showing ad " + location->GetActiveType(), location->keyword, title);
    // The address goes into whatever entry is last, so the entry for the event has to be added
    // before this call.
    ad_session_log->UpdateLastEntry(Entry::EVENT_PARAM_TRACKED, address);
}

void AdService::CountFinishedAd(AdLocation& location) const
{
    constexpr const char* KEY = "total_ads_finished";
    // The networks share this count, as they use the same global key.
    const int count = Numbers::ToInt(SavedData::GetGlobalInt(KEY) + 1.0);
    SavedData::SetGlobal(KEY, count);
    // This holds at 10, 20, 30, 40 and 50; 60 is a multiple of ten too but lies past the limit.
    if (count % FINISHED_STEP == 0 && count <= LAST_FINISHED)
        FirebaseService::TrackAdFinishedEvent(count, title, location.GetActiveType(), location.keyword);
}

std::string AdService::TrackerAddress(const std::string& event, AdLocation& location) const
{
    const Ref<AdData> ad = location.GetActiveAd();
    const std::pair<const char*, std::string> fields[] = {
        {"?action=", event},
        {"&ad_network=", title},
        {"&ad_id=", AdData::OrNull(ad->ad_id)},
        {"&ad_key=", ad->GetShowKey()},
        {"&ad_location=", location.keyword},
        {"&ad_type=", AdData::OrNull(ad->type)},
        {"&ad_campaign_id=", AdData::OrNull(ad->campaign_id)}};
    std::string address = Config::ad_tracker_url;
    // The values are encoded, so an "&" in a title can't begin a new field.
    for (const auto& [name, value] : fields)
        address += name + Text::EncodeQuery(value, "-._");
    return address;
}

void AdService::AddLogEntry(const std::string& event_type, const std::string& ad_type,
                            const OptionalText& location)
{
    ad_session_log->CreateNewEntry(Entry::PARAM_EVENT_TYPE, event_type);
    ad_session_log->UpdateLastEntry(Entry::PARAM_AD_TYPE, ad_type);
    if (location)
        ad_session_log->UpdateLastEntry(Entry::PARAM_LOCATION, *location);
}

// The text log

void AdService::SetLogging(bool on)
{
    log_services_enabled = on;
    log_level = on ? ErrorLog::SCREEN : ErrorLog::LINE;
}

void AdService::LogEvent(const std::string& message)
{
    if (!log_services_enabled)
        return;
    const std::string line =
        "ADS LOG @[" + Numbers::ToText(std::trunc(log_timer * 100) / 100) + "] " + message;
    log_message += line + "\n";
    // Early lines wait in log_message for PrintLogMessage; later ones are traced at once and stay
    // there as well.
    if (log_timer > LOG_DURATION)
        ErrorLog::Trace(line, log_level);
}

void AdService::PrintLogMessage()
{
    ErrorLog::Trace(std::exchange(log_message, ""), log_level);
}

} // namespace Velm::Kivoro
