/*
 * Reports play days, promotion views and clicks, and frame rates as requests whose data is in the
 * URL. The public methods build an address, most of them through `TrackEvent`, which also traces
 * it; `CallURL` then fills in the common parameters and passes it to `SendHit` if tracking is on.
 * The last reported play day is kept in the saved data, so that a day is not reported twice.
 */
#include "telemetry/ServiceIntegrations/StatsTracker.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppConfig.h"
#include "data/AppData/AppData.h"
#include "telemetry/QueryValue.h"
#include "telemetry/ServiceIntegrations/Hit.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr double SECOND = 1000; // milliseconds
constexpr double MINUTE = 60 * SECOND;
constexpr double HOUR = 60 * MINUTE;
constexpr double DAY = 24 * HOUR;

/// Returns the day's number by the device's calendar; the day of installation is 1.
int PlayDay(double installed, double now)
{
    const LocalTime time = Clock::Local();
    const double midnight = now - time.hour * HOUR - time.minute * MINUTE - time.second * SECOND;
    // Days are counted by midnights passed, not by full 24 hours. Installed at 15:00, the same
    // evening gives ceil(-15/24) = 0 and day 1; the next morning gives ceil(9/24) = 1 and day 2.
    // The maximum below keeps day 1 when the clock stands before the installation.
    const double days = std::ceil((midnight - installed) / DAY);
    return 1 + Numbers::ToInt(std::max(0.0, days));
}

std::string PromoItem(int target_id, int promo_app_id, const std::string& type)
{
    return "target_id=" + Numbers::ToText(target_id) + "&promo_app_id=" + Numbers::ToText(promo_app_id) +
           "&type=" + QueryValue(type);
}

} // namespace

void StatsTracker::TrackPlayer()
{
    const double now = Clock::UnixMilliseconds();
    const std::string install_date = SavedData::GetGlobal("install_date").ToText();
    // Without an installation date, the player counts as being on day 1.
    const int day = install_date.empty() ? 1 : PlayDay(Numbers::LeadingReal(install_date), now);
    const Value& tracked = SavedData::Get(KEY_TRACKED_PLAY_DAYS);
    if (!tracked.IsNone() && tracked != Value(day))
        ErrorLog::Trace("StatsTracker days: " + Numbers::ToText(day) + ", days_tracked: " + tracked.ToText() +
                            ", time now: " + Numbers::ToText(now) + ", time installed: " + install_date,
                        ErrorLog::INFORMATION);
    // The comparison is "not later" rather than "equal", so a clock that has been set back reports
    // nothing. Days without play are not made up for: after day 3, a start on day 7 sends only
    // day=7.
    if (day <= SavedData::GetInt(KEY_TRACKED_PLAY_DAYS))
        return;
    TrackEvent("track_active_players", "day=" + Numbers::ToText(day) + "&fake=0");
    // The day is marked once the event is handed over, whether or not it arrives, because
    // `SendHit` reports nothing back.
    SavedData::Set(KEY_TRACKED_PLAY_DAYS, day);
}

void StatsTracker::TrackPromoItemView(int target_id, int promo_app_id, const std::string& type)
{
    TrackEvent("track_promo_item_view", PromoItem(target_id, promo_app_id, type));
}

void StatsTracker::TrackPromoItemClick(int target_id, int promo_app_id, const std::string& type)
{
    TrackEvent("track_promo_item_click", PromoItem(target_id, promo_app_id, type));
}

void StatsTracker::TrackAverageFPS(int seconds, int fps)
{
    CallURL(Config::tracker_url + "?action=track_game_performance&metric=fps&value=" + Numbers::ToText(fps) +
            "&period=" + Numbers::ToText(seconds) + "&method=avg");
}

void StatsTracker::TrackEvent(const std::string& action, const std::string& parameters)
{
    // `action` goes in as it stands, so it must need no encoding.
    const std::string url =
        Config::tracker_url + "?action=" + action + (parameters.empty() ? "" : "&" + parameters);
    ErrorLog::Trace("StatsTracker.TrackEvent: " + url, ErrorLog::SCREEN);
    CallURL(url);
}

void StatsTracker::CallURL(const std::string& address)
{
    std::string url = address;
    // The leading "&" matters: without it, "minor_version=" or "app_version=" would pass for
    // "version=" and the version would be left out. The lambda changes `url` itself, so later
    // searches see what earlier ones added.
    const auto complete = [&url](const std::string& name, const std::string& value) {
        if (url.find("&" + name + "=") == std::string::npos)
            url += "&" + name + "=" + QueryValue(value);
    };
    complete("platform", Config::platform_name);
    if (Data::current_app)
        complete("bundle_id", Kivoro::AppConfig::BundleId());
    complete("version", Numbers::ToText(Config::version));
    complete("minor_version", Numbers::ToText(Config::minor_version));
    if (Data::current_app)
        complete("app_version", Data::current_app->build_version);
    if (Config::debug)
        ErrorLog::Trace("Calling URL: " + url, ErrorLog::INFORMATION);
    // The switch is tested last, so a debug build logs the complete URL even when nothing is sent.
    if (Config::tracker_enabled)
        SendHit(url);
}

} // namespace Velm
