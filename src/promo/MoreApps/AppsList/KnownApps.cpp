/*
 * Compares the tiles with a saved list of app ids, and decides which are shown as new, put into an
 * egg or hidden. `CheckNewApps` loads the list, sorts each tile and saves the ids that need no
 * egg. The id of an app in an egg is held back until `AddHatched` puts it at the front, so an egg
 * that was not opened can come again at the next check.
 */
#include "promo/MoreApps/AppsList/KnownApps.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "promo/MoreApps/Analytics.h"
#include "promo/MoreApps/AppsData.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

namespace Velm::Quibbo::MoreApps::AppsList
{

using namespace Runtime;

using Numbers::ToText;

namespace
{

constexpr const char* FIRST_GAME_KEY = "first_game_hatching";
constexpr const char* HATCHED_COUNT_KEY = "hatched_games_count";
constexpr double SECONDS_A_DAY = 86400;

void TraceComingApp(const AppData& app)
{
    // `date_added` is in seconds, the clock in milliseconds.
    const LocalTime date = Clock::Local(app.date_added * 1000);
    ErrorLog::Trace("AppData::DateFromXML() App title: " + app.title + " date_added: " + ToText(date.year) +
                        " " + ToText(date.month) + " " + ToText(date.day),
                    ErrorLog::INFORMATION);
}

} // namespace

void KnownApps::Init()
{
    all_apps = {};
    // Debug mode ignores the stored first game; 0 stands for none.
    first_game_hatching_id = Data::quibbo_debug_mode ? 0 : SavedData::GetGlobalInt(FIRST_GAME_KEY);
}

bool KnownApps::Knows(const AppData& app) const
{
    return std::ranges::find(all_apps.Items(), Value(app.app_id)) != all_apps.Items().end();
}

KnownApps::Tiles KnownApps::CheckNewApps(const Tiles& icons)
{
    all_apps = SavedData::GetGlobal(QuibboConfig::all_apps_key);
    // Without a stored list every app would look unknown and the whole grid would arrive in eggs,
    // so the first check treats no app as new.
    const bool is_first_check = !all_apps.IsList();
    if (is_first_check)
        all_apps = Value::NewList();
    // A first-time user still gets one egg, for the app of the first tile. Its id is stored, so
    // the egg outlasts a restart until it is hatched.
    if (is_first_check && QuibboConfig::first_time_user && !icons.empty()) {
        first_game_hatching_id = icons.front()->data->app_id;
        SavedData::SetGlobal(FIRST_GAME_KEY, first_game_hatching_id);
    }

    Tiles in_eggs;
    for (const Ref<AppIcon>& tile : icons) {
        // Whether the app is known must be settled here, before its id is added below.
        SortIconsState(tile, !is_first_check && !Knows(*tile->data), in_eggs);
        // An app that is too old to hatch becomes known without an egg, since only known apps get a slot.
        if (!tile->in_egg && (is_first_check || !tile->disabled) && !Knows(*tile->data))
            all_apps.Items().emplace_back(tile->data->app_id);
    }
    SavedData::SetGlobal(QuibboConfig::all_apps_key, all_apps);
    if (is_first_check)
        SavedData::Save();
    return in_eggs;
}

void KnownApps::SortIconsState(const Ref<AppIcon>& tile, bool is_new, Tiles& in_eggs)
{
    const AppData& app = *tile->data;
    if (app.downloaded) // whatever its date or the device's clock says
        return;
    const bool is_first_game = first_game_hatching_id != 0 && first_game_hatching_id == app.app_id;
    // Negative for a date in the past. With a lapse time of 7, an app added 3 days ago gives -3
    // and is recent, one added 10 days ago is left as it is, and one due in 2 days gives 2 and is
    // hidden.
    const double days_until = (app.date_added - double(Data::GetTime())) / SECONDS_A_DAY;
    const bool is_recent = days_until < 0 && -days_until < AppsData::list.new_app_lapse_time;
    // The first game gets its egg whatever its date; other apps must be both recent and unknown.
    if (is_first_game || (is_recent && is_new)) {
        tile->ShowNew(true);
        in_eggs.push_back(tile);
    } else if (is_recent) {
        tile->ShowNew();
    } else if (days_until > 0) {
        if (days_until < AppsData::list.new_app_hatching_time)
            TraceComingApp(app);
        HideIcon(*tile);
    }
}

void KnownApps::HideIcon(AppIcon& tile)
{
    tile.disabled = true;
    tile.RemoveFromParent();
    std::erase(all_apps.Items(), Value(tile.data->app_id));
}

void KnownApps::AddHatched(const AppData& app)
{
    TrackHubEvent("GAMES | Egg", "Egg Hatched", app.Describe() + ", free");
    const int count = SavedData::GetGlobalInt(HATCHED_COUNT_KEY) + 1;
    SavedData::SetGlobal(HATCHED_COUNT_KEY, count);
    SavedData::SetGlobal("current_egg_hatched", 1);
    TrackHubEvent("GAMES | Egg", "Eggs Count", ToText(count));

    Value::List& ids = all_apps.Items();
    ids.emplace_back(app.app_id);
    // Brings the id just appended to the front and keeps the order of the rest: 5, 8, 3 and the
    // new 9 become 9, 5, 8, 3.
    std::rotate(ids.begin(), ids.end() - 1, ids.end());
    SavedData::SetGlobal(QuibboConfig::all_apps_key, all_apps);
    // Without this, the next check would put the first game into an egg again, unless it had been
    // downloaded.
    if (app.app_id == first_game_hatching_id) {
        first_game_hatching_id = 0;
        SavedData::SetGlobal(FIRST_GAME_KEY, 0);
    }
    SavedData::Save();
}

} // namespace Velm::Quibbo::MoreApps::AppsList
