/*
 * Keeps usage totals in static fields and writes each change through to SavedData's global
 * storage. Init has to run first: it loads the fields, and a download or play time added earlier
 * would be summed from 0 and overwrite the saved total. Played games and videos are stored as
 * lists of ids whose length is the count, while downloads and play times are stored as plain sums.
 */
#include "telemetry/AnalyticsData.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr int MINUTE = 60; // seconds
constexpr int DAY = 24 * 60 * MINUTE;

int CountOf(const char* key)
{
    return int(SavedData::GetGlobal(key).Items().size());
}

void Save(const char* key, const Value& value)
{
    SavedData::SetGlobal(key, value);
    SavedData::SaveLater();
}

void AddTo(int& counter, const char* key, int amount)
{
    counter += amount;
    Save(key, counter);
}

void AddOnce(const std::string& id, const char* key, int& count)
{
    // Adding "b" to a saved list of "a" gives a count of 2; adding "a" again changes neither the
    // list nor the count.
    Value list = SavedData::GetGlobal(key);
    if (AnalyticsData::CheckIfContainID(id, list))
        return;
    // Before the first id is added there is no list to append to, so one is created.
    if (!list.IsList())
        list = Value::NewList();
    list.Items().push_back(id);
    count = int(list.Items().size());
    Save(key, list);
}

} // namespace

void AnalyticsData::Init()
{
    games_played = CountOf("games_played");
    videos_played = CountOf("videos_played");
    install_time = SavedData::GetGlobalInt("install_time");
    games_downloaded = SavedData::GetGlobalInt("games_downloaded");
    game_play_time = SavedData::GetGlobalInt("game_play_time");
    videos_downloaded = SavedData::GetGlobalInt("videos_downloaded");
    video_play_time = SavedData::GetGlobalInt("video_play_time");
    // 0 stands for an installation time that was never recorded. Both times get the same value, so
    // GetTimeAfterInstall below sees no jump in the clock.
    if (install_time == 0) {
        install_time = int(Data::GetTime());
        // Needs no SaveLater of its own, as the Save on the next line requests it for both values.
        SavedData::SetGlobal("install_time", install_time);
        Save("last_checked_time", install_time);
    }
    // Building this message calls GetTimeAfterInstall, so Init also updates last_checked_time.
    ErrorLog::Trace("AnalyticsData. Time after install: " + Numbers::ToText(GetTimeAfterInstall()) +
                        " Games played: " + Numbers::ToText(games_played) +
                        " Games downloaded: " + Numbers::ToText(games_downloaded) +
                        " Game play time: " + Numbers::ToText(game_play_time),
                    ErrorLog::INFORMATION);
    ErrorLog::Trace("AnalyticsData. Videos played: " + Numbers::ToText(videos_played) +
                        " Videos downloaded: " + Numbers::ToText(videos_downloaded) +
                        " Video play time: " + Numbers::ToText(video_play_time),
                    ErrorLog::INFORMATION);
}

int AnalyticsData::GetTimeAfterInstall()
{
    const int now = int(Data::GetTime());
    // If the last check was on day 10 and the clock now says day 7, the difference of three days
    // exceeds the tolerance. last_checked_time is then left alone, so the result stays -1 until
    // the clock comes back to within two days of it.
    if (SavedData::GetGlobalInt("last_checked_time") - now > 2 * DAY) {
        ErrorLog::Report("AnalyticsData. GetTimeAfterInstall: User reversed device time");
        return -1;
    }
    Save("last_checked_time", now);
    // Whole minutes, rounded down: 150 seconds after installation give 2.
    return (now - install_time) / MINUTE;
}

void AnalyticsData::AddGamePlayed(const std::string& id)
{
    AddOnce(id, "games_played", games_played);
}

void AnalyticsData::AddVideoPlayed(const std::string& id)
{
    AddOnce(id, "videos_played", videos_played);
}

void AnalyticsData::AddDownloadedGame(int count)
{
    AddTo(games_downloaded, "games_downloaded", count);
}

void AnalyticsData::AddDownloadedVideo(int count)
{
    AddTo(videos_downloaded, "videos_downloaded", count);
}

void AnalyticsData::AddGamePlayTime(int amount)
{
    AddTo(game_play_time, "game_play_time", amount);
}

void AnalyticsData::AddVideoPlayTime(int amount)
{
    AddTo(video_play_time, "video_play_time", amount);
}

bool AnalyticsData::GameDownloaded(const std::string& bundle_id)
{
    // Looks in a separate list of downloaded apps, not in the games_downloaded counter, so the two
    // need not agree.
    return CheckIfContainID(bundle_id, SavedData::GetGlobal(QuibboConfig::downloaded_apps));
}

bool AnalyticsData::CheckIfContainID(const std::string& id, const Value& list)
{
    const Value::List& items = list.Items();
    // Entries are compared by their text form, one after another; an empty list gives false.
    return std::any_of(items.begin(), items.end(), [&](const Value& item) { return item.ToText() == id; });
}

} // namespace Velm
