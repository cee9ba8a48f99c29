#pragma once

#include <string>

namespace Velm
{

/// Tells the maker's tracker one event a request, without waiting for an answer.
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
    /// With parameters as "name=value&name=value", their values made by `QueryValue`.
    static void TrackEvent(const std::string& action, const std::string& parameters = "");
    /// Asks an address, with all that it lacks of who is asking.
    static void CallURL(const std::string& url);
};

} // namespace Velm
