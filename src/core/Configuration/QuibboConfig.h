#pragma once

#include <string>

namespace Velm
{

/// The settings of the hub itself, beside those that it shares with the framework in `Config`.
class QuibboConfig
{
public:
    static constexpr int version = 231;

    static inline bool internet_connection = true; // the result of the game list's last check
    static inline bool first_time_user = false;
    static inline bool cross_promo_video_enabled = true;
    static inline bool optimize_app_list = true;
    static inline bool navigation_arrows_enabled = false;

    // Keys in the global store
    static constexpr const char* downloaded_apps = "downloaded_apps_array";
    static constexpr const char* all_apps_key = "all_apps_array";
    static constexpr const char* new_apps_key = "new_apps_array";
    static constexpr const char* app_time_key = "app_added_time";
    static constexpr const char* app_time_until_hatch_key = "app_time_until_hatch_key";
    static constexpr const char* hatching_eggs = "hatching_eggs";
    static constexpr const char* hatched_eggs = "hatched_eggs";

    // `MakerSettings` writes these; each is empty while its server or id isn't set.
    static inline std::string base_url;
    static inline std::string url_branch_list;
    static inline std::string resources_path;
    static inline std::string server_time_url;
    static inline std::string contact_us_address;
    static inline std::string google_analytics_id;
    static inline std::string flurry_id_android;
    static inline std::string flurry_id_ios;
    static inline std::string flurry_id_amazon;
    static inline std::string flurry_key;
    static inline std::string apps_flyer_dev_key;
    static inline std::string apps_flyer_ios_key;
};

} // namespace Velm
