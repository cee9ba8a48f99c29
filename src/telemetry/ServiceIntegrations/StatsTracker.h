#pragma once

#include <string>

namespace Velm
{

/// Sends events to the maker's tracker, one request each, and ignores the responses.
class StatsTracker
{
public:
    static constexpr const char* TYPE_ICON = "i"; // kinds of promoted items
    static constexpr const char* TYPE_BANNER = "b";
    static constexpr const char* KEY_TRACKED_PLAY_DAYS = "tracked_play_days";

    static void TrackPlayer(); // once for each day on which a game is played
    static void TrackPromoItemView(int target_id, int promo_app_id, const std::string& type);
    static void TrackPromoItemClick(int target_id, int promo_app_id, const std::string& type);
    static void TrackAverageFPS(int seconds, int fps);
    /// `parameters` has the form "name=value&name=value", with the values encoded by `QueryValue`.
    static void TrackEvent(const std::string& action, const std::string& parameters = "");
    /// Requests the URL after adding the platform, bundle id and version parameters that it lacks.
    static void CallURL(const std::string& url);
};

} // namespace Velm
