/*
 * Keeps the install time and the minutes played in static fields and in the saved data. Init asks
 * the server for its time, InitGameTime reads both saved numbers when that request ends and sets
 * the state to enabled, and AddGamePlayTime counts on from there.
 */
#include "telemetry/GameTimeTracker.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Loading/DataLoader.h"
#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"

namespace Velm
{

using namespace Runtime;

void GameTimeTracker::Init()
{
    const auto loader = Make<DataLoader>();
    loader->CallbackLoaded = &GameTimeTracker::InitGameTime;
    loader->Load(time_url);
}

void GameTimeTracker::InitGameTime(DataLoader& loader)
{
    install_time = SavedData::GetInt("install_time");
    game_play_time = SavedData::GetInt("game_play_time");
    minute_to_add = 0;
    const Xml time = loader.data_xml.Child("time");
    // A failed load also gets here, so the saved install time stands unless this is a first run
    // and the answer has a time element.
    if (loader.state == DataLoader::STAT_LOADED && SavedData::first_run && time) {
        install_time = Numbers::Integer(time.Text());
        ErrorLog::Trace("GameTimeTracker. Registered first user", ErrorLog::INFORMATION);
        SavedData::Set("install_time", install_time);
    }
    ErrorLog::Trace("GameTimeTracker. InitGameTime() Install Time: " + Numbers::ToText(install_time) +
                        " Total Gameplay Time: " + Numbers::ToText(game_play_time),
                    ErrorLog::INFORMATION);
    state = STAT_ENABLED;
}

void GameTimeTracker::AddGamePlayTime(double dt)
{
    constexpr double MINUTE = 60;
    minute_to_add += dt;
    // Saves once a minute and not on each call: steps of 0.5 reach 60 on the 120th.
    if (minute_to_add < MINUTE)
        return;
    minute_to_add = 0;
    SavedData::Set("game_play_time", ++game_play_time);
}

} // namespace Velm
