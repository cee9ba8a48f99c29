#pragma once

#include "runtime/base/Value.h"

#include <string>

namespace Velm
{

/// The hub's own counters, kept on the device: games and videos played and downloaded.
class AnalyticsData
{
public:
    static void Init();

    static void AddGamePlayed(const std::string& id); // each id is counted once
    static void AddVideoPlayed(const std::string& id);
    static void AddDownloadedGame(int count = 1);
    static void AddDownloadedVideo(int count = 1);
    static void AddGamePlayTime(int amount); // in the caller's units
    static void AddVideoPlayTime(int amount);

    static bool GameDownloaded(const std::string& bundle_id);
    static bool CheckIfContainID(const std::string& id, const Runtime::Value& list);
    static int GetTimeAfterInstall(); // minutes; -1 when the device's clock was set back
    static int GetGamesPlayed() { return games_played; }
    static int GetGamesDownloaded() { return games_downloaded; }
    static int GetGamePlayTime() { return game_play_time; }
    static int GetVideosPlayed() { return videos_played; }
    static int GetVideosDownloaded() { return videos_downloaded; }
    static int GetVideoPlayTime() { return video_play_time; }

    static inline int install_time = 0; // seconds since 1970
    static inline int games_played = 0;
    static inline int games_downloaded = 0;
    static inline int game_play_time = 0;
    static inline int videos_played = 0;
    static inline int videos_downloaded = 0;
    static inline int video_play_time = 0;
};

} // namespace Velm
