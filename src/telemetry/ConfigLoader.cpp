/*
 * Downloads the configuration document and copies its values into Config. Init builds the
 * addresses, TryLoad requests one, and Update polls the request and hands over to SetLoaded or
 * TryNext. A failure leads to STAT_TIMEOUT and then to the next server. A usable document goes
 * through ReadInfo and then the KEYS table, whose functions set fields or start services, and ends
 * in STAT_LOADED. That order matters, because some keys compare the country that ReadInfo sets.
 */
#include "telemetry/ConfigLoader.h"

#include "ads/AirKivoro.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/DataLoader.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppConfig.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/ABTesting/ABTesting.h"
#include "telemetry/GoogleAnalytics.h"
#include "telemetry/ServiceIntegrations/AdjustAnalytics.h"
#include "telemetry/ServiceIntegrations/FirebaseService.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/base/Text.h"
#include "runtime/loop/Clock.h"

#include <functional>

namespace Velm
{

using namespace Runtime;

// The header only forward-declares DataLoader, so the member is defined here, where the type is
// complete. It is null until the first TryLoad.
Ref<DataLoader> ConfigLoader::config_loader;

namespace
{

constexpr double SHARE_OF_REPORTS = 0.1; // the fraction of devices that report which server they used

// Converters for the document's texts. Numbers are read either from the start of a text or from all of it.
std::string AsText(const std::string& text)
{
    return text;
}
// Stricter than the other flag readers: "2" is false here but true for AsFlag.
bool IsOne(const std::string& text)
{
    return text == "1";
}
// Reads the number at the start of the text, while AsWholeInt takes the text as a whole.
int AsInt(const std::string& text)
{
    return Numbers::Integer(text);
}
int AsAmount(const std::string& text)
{
    // Negative amounts become 0: "-5" gives 0, so a reward can't take anything away.
    return std::max(0, AsInt(text));
}
bool AsFlag(const std::string& text)
{
    return AsInt(text) > 0;
}
int AsWholeInt(const std::string& text)
{
    return Numbers::ToInt(Numbers::WholeReal(text));
}
bool AsWholeFlag(const std::string& text)
{
    return AsWholeInt(text) > 0;
}

// The first value that gets stored wins. Once ad_locks_enabled is in SavedData, the argument is
// ignored, so a device keeps its setting even when the configuration changes later.
void InitAdsLocks(bool enabled)
{
    if (const Value& stored = SavedData::Get("ad_locks_enabled"); !stored.IsNone())
        enabled = stored.Flag(stored.Whole() > 0);
    else
        SavedData::Set("ad_locks_enabled", enabled);
    // IAPList holds its own copy of the flag, so both have to be set together.
    Config::ad_locks_enabled = Kivoro::IAPList::ads_locks_enabled = enabled;
}

void StartAnalytics(const Xml& key)
{
    // Both services receive the same key. Flurry is initialized before its first event is sent.
    FirebaseService::Init(key.Text());
    FlurryAnalytics::Init(key.Text());
    FlurryAnalytics::TrackEvent("Game started");
}

void EnableStatsTrackerIn(const Xml& countries)
{
    // Can switch the tracker on but never off: with "US;DE" and the country "DE" it becomes true,
    // and without a match it keeps its value. This key must therefore follow
    // stats_tracker_enabled, whose assignment would undo the result.
    for (const std::string& country : Text::Split(countries.Text(), ";"))
        Config::stats_tracker_enabled |= country == Config::country;
}

void SetDebugMode(const Xml& value)
{
    Config::dravik_debug_mode = AsWholeFlag(value.Text());
    Kivoro::AirKivoro::GetInstance()->SetDebugMode(Config::dravik_debug_mode);
}

void ReadNotifications(const Xml& xml)
{
    // Collected in a local list first, so an exception while reading leaves the configured list as
    // it was.
    std::vector<Kivoro::Notification> list;
    for (const Xml& notification : xml.Children("notification"))
        list.push_back({notification.Attribute("keyword"), AsInt(notification.Attribute("id")),
                        notification.Child("title").Text(), notification.Child("description").Text()});
    Config::notification_list = std::move(list);
}

// INDEX is the gift's slot in timed_gift_items, from 0 for frequent to 3 for special.
template <size_t INDEX>
void SetGift(const Xml& item)
{
    // Grows the list just far enough, so the gift keys work in any order. Starting from an empty
    // list, slot 3 makes room for four entries.
    if (Config::timed_gift_items.size() <= INDEX)
        Config::timed_gift_items.resize(INDEX + 1);
    Config::timed_gift_items[INDEX] = item.Text();
}

/// Parses "2021-3-4 09:05:07" in local time to milliseconds since 1970. Returns NaN for any other format.
double ReadMoment(const std::string& text)
{
    const std::vector<std::string> halves = Text::Split(text, " ");
    if (halves.size() != 2)
        return Numbers::NONE;
    const std::vector<std::string> date = Text::Split(halves[0], "-");
    const std::vector<std::string> time = Text::Split(halves[1], ":");
    // The date needs exactly three parts, but further parts of the time are accepted and ignored.
    if (date.size() != 3 || time.size() < 3)
        return Numbers::NONE;
    // Serves only as a validity check. For "2021-3-4 09:05:07" it is 2021 + 3 + 4 + 9 + 5 + 7 =
    // 2049, and that number is not used further.
    double sum = 0; // becomes NaN if any part is NaN
    for (const std::string& part : {date[0], date[1], date[2], time[0], time[1], time[2]})
        sum += part.empty() ? Numbers::NONE : Numbers::WholeReal(part);
    // Written as a negation because comparisons with NaN are false; a plain "sum < 0" would let
    // NaN through.
    if (!(sum >= 0))
        return Numbers::NONE;
    return Clock::FromLocal(
        {AsInt(date[0]), AsInt(date[1]), AsInt(date[2]), AsInt(time[0]), AsInt(time[1]), AsInt(time[2])});
}

bool IsTracked(const Xml& tracker)
{
    const Xml amount = tracker.Child("track_amount");
    const double chance = Numbers::WholeReal(amount.Text());
    // A chance of 0 never tracks, even if the draw is exactly 0, and a chance of 1 tracks on every
    // draw. NaN fails the first comparison.
    if (!amount || !(chance > 0 && chance >= Random::Next()))
        return false;
    const Xml start = tracker.Child("track_date_start");
    const Xml end = tracker.Child("track_date_end");
    // The period counts only when both of its ends are given; a single date is ignored.
    if (!start || !end)
        return true;
    const double now = Clock::UnixMilliseconds();
    // Both ends are exclusive. A date in the wrong format is NaN, which makes its comparison false
    // and so turns tracking off.
    return ReadMoment(start.Text()) < now && now < ReadMoment(end.Text());
}

void ReadTouchTracker(const Xml& tracker)
{
    // The random draw happens once, when the key is applied, and its result then holds for the
    // rest of the run.
    Config::clicks_tracker_enabled = IsTracked(tracker);
}

// Decides what happens when a key is absent or repeated.
enum class Use
{
    // An absent key is skipped, so its default stays.
    WHEN_THERE,
    ONLY_ONE, // a second one is an error
    // The function is called even without an element and has to cope with a null one.
    ALWAYS
};

// One row of the KEYS table: the name of a child of settings and the function that receives that
// element.
struct Key
{
    const char* name;
    std::function<void(const Xml&)> apply;
    Use use = Use::WHEN_THERE;
};

// Makes a function that reads an element's text and assigns it to a field. The field is captured
// by reference, so it must outlive the table, as static members do. The explicit conversion lets
// the reader's result type differ from the field's.
template <class Field, class Result>
std::function<void(const Xml&)> Into(Field& field, Result (*read)(const std::string&))
{
    return [&field, read](const Xml& element) { field = Field(read(element.Text())); };
}

// For keys named exactly like their Config member. Keys with another name, such as tracker_link
// for tracker_url, are written out in the table.
#define FIELD(name, read)                                                                                    \
    {                                                                                                        \
#name, Into(Config::name, read)                                                                      \
    }
/// The keys are applied in this order, and an error stops the rest.
const Key KEYS[] = {
    {"tracker_link", Into(Config::tracker_url, AsText)},
    {"ad_tracker_link", Into(Config::ad_tracker_url, AsText)},
    FIELD(tracker_enabled, AsFlag),
    FIELD(ad_tracker_enabled, AsFlag),
    FIELD(branch_tracker_enabled, AsFlag),
    FIELD(more_apps_enabled, AsFlag),
    {"flurry_app_key", StartAnalytics},
    {"rate_dialog_interval",
     [](const Xml& value) { Config::rate_dialog_interval = Numbers::LeadingReal(value.Text()); }},
    {"adjust_app_token", [](const Xml& token) { AdjustAnalytics::Init(token.Text()); }},
    FIELD(branch_video_ad_count, AsInt),
    FIELD(unlock_all_video_ad_count, AsInt),
    {"forced_video_ad_interval", Into(Config::branch_end_video_ad_interval, AsInt)},
    FIELD(branch_lock_with_video_ad_timeout, AsInt),
    FIELD(stats_tracker_enabled, AsFlag),
    {"stats_tracker_countries", EnableStatsTrackerIn},
    FIELD(stats_tracker_path, AsText),
    FIELD(privacy_policy_link, AsText),
    FIELD(terms_of_use_link, AsText),
    FIELD(show_privacy_policy, AsFlag),
    FIELD(show_rate_us, AsFlag),
    FIELD(rewarded_video_reward, AsAmount),
    FIELD(playable_ad_show_timer, IsOne),
    FIELD(playable_ad_force_time, IsOne),
    FIELD(playable_ad_show_download, IsOne),
    FIELD(playable_ad_show_countdown, IsOne),
    {"playable_ad_time",
     [](const Xml& value) { Config::playable_ad_time = Numbers::WholeReal(value.Text()); }},
    FIELD(dravik_auto_interstitial_pre_cache, IsOne),
    FIELD(dravik_auto_interstitial_video_pre_cache, IsOne),
    FIELD(dravik_auto_rewarded_video_pre_cache, IsOne),
    FIELD(dravik_auto_playable_pre_cache, IsOne),
    FIELD(dravik_auto_panel_pre_cache, IsOne),
    FIELD(dravik_interstitial_pre_cache_limit, AsWholeInt),
    FIELD(dravik_interstitial_video_pre_cache_limit, AsWholeInt),
    FIELD(dravik_rewarded_video_pre_cache_limit, AsWholeInt),
    FIELD(dravik_playable_pre_cache_limit, AsWholeInt),
    FIELD(dravik_panel_pre_cache_limit, AsWholeInt),
    FIELD(dravik_precache_timeout_success, AsWholeInt),
    FIELD(dravik_precache_timeout_idle, AsWholeInt),
    FIELD(dravik_precache_timeout_failed, AsWholeInt),
    FIELD(dravik_connection_speed_limit, AsWholeInt),
    FIELD(dravik_capping_campaign_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_creative_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_game_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_campaigns_in_a_row_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_creative_in_a_row_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_game_in_a_row_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_max_campaigns_per_session_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_max_creative_per_session_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_max_game_per_session_capping_enabled, AsWholeFlag),
    FIELD(dravik_capping_campaigns_capped_by_ad_type, AsWholeFlag),
    FIELD(dravik_capping_creatives_capped_by_ad_type, AsWholeFlag),
    FIELD(dravik_capping_games_by_ad_type, AsWholeFlag),
    FIELD(dravik_capping_limit_campaigns_in_a_row, AsWholeInt),
    FIELD(dravik_capping_limit_creatives_in_a_row, AsWholeInt),
    FIELD(dravik_capping_limit_games_in_row, AsWholeInt),
    FIELD(dravik_capping_by_campaign_limit, AsWholeInt),
    FIELD(dravik_capping_by_creative_limit, AsWholeInt),
    FIELD(dravik_capping_by_game_limit, AsWholeInt),
    FIELD(dravik_closable_video_enabled, AsWholeFlag),
    FIELD(dravik_interstitial_video_duration, AsWholeInt),
    {"dravik_debug_mode", SetDebugMode},
    FIELD(ad_session_track_country, AsText),
    FIELD(track_config_url, IsOne),
    {"push_notifications", ReadNotifications, Use::ONLY_ONE},
    {"ab_tests", ABTesting::InitWithXML, Use::ONLY_ONE},
    {"gift_box_item_special", SetGift<3>},
    {"gift_box_item_very_rare", SetGift<2>},
    {"gift_box_item_infrequent", SetGift<1>},
    {"gift_box_item_frequent", SetGift<0>},
    FIELD(chartboost_restrict_data_collection, AsFlag),
    {"ad_locks_enabled", [](const Xml& value) { InitAdsLocks(!value || IsOne(value.Text())); }, Use::ALWAYS},
    {"touch_tracker", ReadTouchTracker},
};
#undef FIELD

/// What was applied before an error stays; the keys after it keep their defaults.
bool ApplyKeys(const Xml& settings)
{
    // Later rows may build on earlier ones: stats_tracker_countries and ab_tests can both switch
    // on the tracker after stats_tracker_enabled has set it.
    for (const Key& key : KEYS) {
        // The try block is inside the loop so that the report can name the key that failed.
        try {
            const Xml element = settings.Child(key.name);
            // Called just for its check: it throws if the key occurs more than once, and the
            // result is dropped.
            if (element && key.use == Use::ONLY_ONE)
                settings.Only(key.name);
            // The key with Use::ALWAYS is ad_locks_enabled; it treats a null element as enabled.
            if (element || key.use == Use::ALWAYS)
                key.apply(element);
        } catch (const std::exception& error) {
            ErrorLog::Report(std::string("ConfigLoader.SetLoaded ") + key.name + ": " + error.what());
            return false;
        }
    }
    return true;
}

// Must run before ApplyKeys, since EnableStatsTrackerIn and ABTesting compare Config::country. An
// absent child keeps the default, while one that is present but empty overwrites it.
void ReadInfo(const Xml& info)
{
    if (const Xml country = info.Child("country"))
        Config::country = country.Text();
    if (const Xml title = info.Child("title"))
        Config::app_title = title.Text();
    ErrorLog::Trace("ConfigLoader: Config Loaded: country: " + info.Child("country").Text() + ", platform: " +
                        info.Child("platform").Text() + ", updated: " + info.Child("updated_readable").Text(),
                    ErrorLog::INFORMATION);
}

/// Reports for a random sample of runs, so that the maker sees which servers are in use.
void ReportServer(const std::string& url)
{
    // Draws from 0.1 upwards stop here, so about one run in ten reports.
    if (Random::Next() >= SHARE_OF_REPORTS)
        return;
    // Keeps the part of the address before the file name, which also drops the query. If the name
    // isn't found, an empty label is sent.
    const size_t file = url.find("com.quibbo.app");
    Data::app_analytics->TrackEvent("App", "Config Loaded",
                                    file == std::string::npos ? "" : url.substr(0, file));
}

} // namespace

void ConfigLoader::Init()
{
    // One address is enough to go on. If all are empty, the state remains STAT_DISABLED and Update
    // does nothing.
    if (Config::config_url.empty() && Config::backup1_config_url.empty() &&
        Config::backup2_config_url.empty())
        return ErrorLog::Trace("ConfigLoader: no server is set, the defaults hold");
    const std::string file = Kivoro::AppConfig::BundleId() + "." + Config::platform_name + ".xml";
    // The order of the array is the order of the attempts. Only the first address carries the app
    // id and version as a query; the backups are asked for the plain file.
    xml_urls = {Config::config_url + file +
                    "?production_app_id=" + Numbers::ToText(Kivoro::AppConfig::ProductionAppId()) +
                    "&app_version=" + Kivoro::AppConfig::AppVersion(),
                Config::backup1_config_url + file, Config::backup2_config_url + file};
    xml_urls_iterator = 0;
    TryLoad();
}

// Expects xml_urls_iterator to be a valid index, which Init and TryNext ensure by setting it to 0
// at the start and after the last server.
void ConfigLoader::TryLoad()
{
    const std::string& url = xml_urls[size_t(xml_urls_iterator)];
    state = STAT_LOADING;
    ErrorLog::Trace("ConfigLoader.TryLoad: " + url, ErrorLog::SCREEN);
    // A new loader for each attempt, so Update never sees the error state of the previous one.
    config_loader = Make<DataLoader>();
    config_loader->full_url = true;
    config_loader->rand = false;
    config_loader->repeats_left = 1;
    // A request that stalls this long becomes an error, and Update then moves on to the next
    // server.
    config_loader->seconds_without_progress = longest_silence;
    config_loader->Load(url);
}

void ConfigLoader::TryNext()
{
    state = STAT_TIMEOUT;
    // The old value is used before it grows: the waits are 0, 1, 2 and so on, in seconds. The
    // second server is thus asked at the next update, and the third one second after the second
    // fails.
    timeout = load_interval++;
    ErrorLog::Trace("ConfigLoader failed to load", ErrorLog::INFORMATION);
    // With three servers the index runs 0, 1, 2 and then starts again at 0, without a limit on the
    // number of rounds.
    if (++xml_urls_iterator < int(xml_urls.size()))
        return;
    xml_urls_iterator = 0;
    // A whole round has failed, so the ad locks are settled without a document. If nothing was
    // stored before, this stores true, and a document that arrives later won't change it.
    InitAdsLocks(true);
}

void ConfigLoader::Update(double dt)
{
    // SetLoaded can itself end in TryNext. Since the branches exclude each other, the new wait
    // starts counting at the next update.
    if (state == STAT_LOADING) {
        if (config_loader->state == DataLoader::STAT_LOADED)
            SetLoaded();
        else if (config_loader->state == DataLoader::STAT_ERROR)
            TryNext();
    } else if (state == STAT_TIMEOUT) {
        timeout -= dt;
        if (timeout <= 0)
            TryLoad();
    }
}

void ConfigLoader::SetLoaded()
{
    ErrorLog::Trace("ConfigLoader.SetLoaded", ErrorLog::SCREEN);
    data = config_loader->data_xml;
    // A response without settings counts as a failed request and leads to the next server, unlike
    // an error in a single key, which is only reported.
    if (!data || !data.Child("settings")) {
        ErrorLog::Report(data ? "ConfigLoader.SetLoaded data.settings is null"
                              : "ConfigLoader.SetLoaded data is null");
        return TryNext();
    }
    try {
        // If reading the info throws, the settings are not applied at all.
        ReadInfo(data.Only("info"));
        // The server is reported only when all keys went through without an error.
        if (ApplyKeys(data.Only("settings")))
            ReportServer(xml_urls[size_t(xml_urls_iterator)]);
    } catch (const std::exception& error) {
        ErrorLog::Report(std::string("ConfigLoader.SetLoaded: ") + error.what());
    }
    // Also reached after an exception, so a faulty document is not requested again. Update does
    // nothing in this state.
    state = STAT_LOADED;
}

Xml ConfigLoader::WithoutKeys(const Xml& document)
{
    // The masking is done on a copy, because the original is still read for its real values.
    Xml copy = document.Copy();
    // Walks the tree with an explicit stack instead of recursion. Its entries refer to elements of
    // the copy, so SetText changes the text that is returned.
    for (std::vector<Xml> rest = {copy}; !rest.empty();) {
        Xml element = rest.back();
        rest.pop_back();
        // The names must match exactly, but the elements may be at any depth.
        if (const std::string name = element.Name(); name == "key1" || name == "key2" || name == "key3")
            element.SetText("***");
        for (const Xml& child : element.Children())
            rest.push_back(child);
    }
    return copy;
}

std::string ConfigLoader::GetConfigDataAsString()
{
    // There is no loader before the first attempt, and none at all if no server is set.
    if (!config_loader)
        return "ERROR: ConfigLoader::GetConfigDataAsString() config_loader == null";
    // The loader exists but has no document, for instance while the request is still running.
    if (!config_loader->data_xml)
        return "ERROR: ConfigLoader::GetConfigDataAsString() config_loader.data_xml == null";
    return "\n" + xml_urls[size_t(xml_urls_iterator)] + "\n" + WithoutKeys(config_loader->data_xml).ToText();
}

} // namespace Velm
