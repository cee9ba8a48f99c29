#pragma once

namespace Velm
{

class DataLoader;

/// Counts the minutes that a game is played on this device. The hub doesn't start it.
class GameTimeTracker
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED
    };
    static constexpr const char* time_url = "get/server/time"; // a path of the API

    static void Init(); // the tracker is enabled when the request for the server's time ends or fails
    static void AddGamePlayTime(double dt);
    static int GetGamePlayTime() { return game_play_time; }

    static inline int state = STAT_DISABLED;
    static inline double minute_to_add = 0; // seconds not yet counted as a minute
    static inline int game_play_time = 0;   // minutes
    static inline int install_time = 0;     // by the server's clock, seconds since 1970

private:
    static void InitGameTime(DataLoader& loader);
};

} // namespace Velm
