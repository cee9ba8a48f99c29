#pragma once

#include <string>

namespace Velm
{

/// The settings of the hub itself, beside those that it shares with the framework in `Config`.
class QuibboConfig
{
public:
    static constexpr int version = 231;

    static inline bool internet_connection = true; // as last found out by the hub's game list
    static inline bool first_time_user = false;
    static inline bool cross_promo_video_enabled = true;

    // Keys in the global store
    static constexpr const char* downloaded_apps = "downloaded_apps_array";
    static constexpr const char* all_apps_key = "all_apps_array";

    // `MakerSettings` writes these; each is empty while its server or id isn't set.
    static inline std::string base_url;
    static inline std::string url_branch_list;
    static inline std::string google_analytics_id;
};

} // namespace Velm
