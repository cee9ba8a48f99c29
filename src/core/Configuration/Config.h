#pragma once

#include "ads/Notifications/Notification.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Velm
{

/// The settings that the whole framework reads. The defaults given here are overwritten by the start-up, the
/// remote configuration, each branch that opens and the debug console. Nothing is reset: a value that a
/// branch has set stays until something else changes it.
class Config
{
public:
    // Version, platform and run
    static constexpr int version = 305;
    static constexpr int minor_version = 28;

    enum
    {
        DEVICE_IOS,
        DEVICE_AND,
        DEVICE_MAC,
        DEVICE_WIN,
        DEVICE_AMAZON,
        DEVICE_UNKNOWN
    };
    static inline int device = DEVICE_IOS;
    static inline std::string device_name;   // three letters
    static inline std::string platform_name; // "ios", "android" or "web"
    /// Sets the device and platform names from the platform's three-letter code. Set `app_type` first.
    static void SetDeviceName(const std::string& platform_code);

    enum
    {
        APP_TYPE_APPLICATION, // installed
        APP_TYPE_REMOTE,      // in a web page
        APP_TYPE_LOCAL
    };
    static inline int app_type = APP_TYPE_APPLICATION;

    static inline int original_width = 1024; // the device's screen in pixels
    static inline int original_height = 768;

    static constexpr const char* BUNDLE_ID_POSTFIX_FREE = ".free";
    static constexpr const char* BUNDLE_ID_POSTFIX_FULL = ".full";
    static constexpr const char* BUNDLE_ID_POSTFIX_KIDS = ".kids";
    static constexpr const char* BUNDLE_ID_POSTFIX_UNDERGROUND = ".underground";
    static inline std::string bundle_id_postfix; // the open branch's edition

    static inline std::string country; // from the remote configuration
    static inline std::string app_title;

    // The login of a builder user. While `token` is set, every API request includes it.
    static inline std::string token;
    static inline int user_id = 0;
    static inline std::string user_ip;
    static inline std::string user_type;
    static inline std::string device_ip_address;

    // Run modes and features
    static inline bool debug = false;
    static inline bool editor_mode = true; // inside the builder; the start-up switches it off
    static inline bool workers_enabled = true;
    static inline bool print_memory_usage = false;
    static inline bool validator_enable = true;
    static inline bool build_enable = false;
    static inline bool soundtrack_enabled = true;
    static inline bool hints_enabled = true;
    static inline bool demo_user = false;
    static inline bool scene_testing = false;
    static inline bool test_scenes_in_builder = false;
    static inline bool navigation_arrows_enabled = false;
    static inline bool more_apps_enabled = true;
    static inline bool test_analytics = false;
    static inline bool level_up_enabled = false;
    static inline bool level_screen_pop_up = true;
    static inline bool custom_ui = false;
    static inline bool memory_optimisation = true; // unload unused resources at each scene start
    static inline bool custom_status_bar_enabled = false;
    static inline bool cross_promo_video_enabled = true;
    static inline bool kivo_native_enabled = true;
    static inline bool enable_inactive_iaps = false;
    static inline bool image_share = false;
    static inline double global_assets_scale = 1; // 0.5 if the branch's art is half the usual size
    static constexpr bool SAVE_DATA = true;
    static constexpr bool ENABLE_SOCIAL_FEATURES = true;
    static inline bool show_privacy_policy = true;
    static inline bool show_rate_us = false;
    static inline bool chartboost_restrict_data_collection = false;
    static inline bool track_config_url = false;

    // Economy and times, in coins and seconds
    static inline int rewarded_video_reward = 200;
    static constexpr int DEFAULT_PRICE_TO_CONTINUE = 500;
    static inline int time_value = 10; // granted when the player continues after running out of time
    static inline double rate_dialog_interval = 300;
    static inline double branch_end_video_ad_interval = 420;
    static inline int branch_video_ad_count = 5;
    static inline int unlock_all_video_ad_count = 20;
    static inline double branch_lock_with_video_ad_timeout = 1800;
    enum
    {
        LEVEL_CALC_EXPONENTIAL,
        LEVEL_CALC_LINEAR
    };
    static inline int level_calc_type = LEVEL_CALC_EXPONENTIAL;
    static inline double exp_increment = 1.5; // a factor or an increment, depending on `level_calc_type`
    /// The frequent, infrequent, very rare and special gift, each as "kind:value".
    static inline std::vector<std::string> timed_gift_items;
    static constexpr int RESOURCE_THUMBNAIL_WIDTH = 128;
    static constexpr int RESOURCE_THUMBNAIL_HEIGHT = 96;

    // Trackers and notifications
    static inline bool tracker_enabled = true;
    static inline bool ad_tracker_enabled = true;
    static inline bool branch_tracker_enabled = true;
    static inline bool clicks_tracker_enabled = false;
    static inline bool stats_tracker_enabled = false;
    static inline std::string ga_id; // the open branch's web-analytics property
    static inline std::optional<std::vector<Kivoro::Notification>> notification_list;
    static inline std::string ad_session_track_country;
    static inline bool ad_locks_enabled = true;

    // Playable ads
    static inline double playable_ad_time = 30;
    static inline bool playable_ad_show_timer = true;
    static inline bool playable_ad_force_time = true;
    static inline bool playable_ad_show_download = false;
    static inline bool playable_ad_show_countdown = false;

    // Passed unchanged to the maker's own ad library
    static inline bool dravik_auto_interstitial_pre_cache = false;
    static inline bool dravik_auto_interstitial_video_pre_cache = false;
    static inline bool dravik_auto_rewarded_video_pre_cache = false;
    static inline bool dravik_auto_playable_pre_cache = false;
    static inline bool dravik_auto_panel_pre_cache = false;
    static inline int dravik_interstitial_pre_cache_limit = 2;
    static inline int dravik_interstitial_video_pre_cache_limit = 2;
    static inline int dravik_rewarded_video_pre_cache_limit = 2;
    static inline int dravik_playable_pre_cache_limit = 2;
    static inline int dravik_panel_pre_cache_limit = 1;
    static inline int dravik_precache_timeout_success = 5000;
    static inline int dravik_precache_timeout_idle = 15000;
    static inline int dravik_precache_timeout_failed = 60000;
    static inline int dravik_connection_speed_limit = 200;
    static inline bool dravik_closable_video_enabled = false;
    static inline int dravik_interstitial_video_duration = 5;
    static inline bool dravik_debug_mode = false;
    static inline bool dravik_capping_campaign_capping_enabled = true;
    static inline bool dravik_capping_creative_capping_enabled = true;
    static inline bool dravik_capping_game_capping_enabled = true;
    static inline bool dravik_capping_campaigns_in_a_row_capping_enabled = true;
    static inline bool dravik_capping_creative_in_a_row_capping_enabled = true;
    static inline bool dravik_capping_game_in_a_row_capping_enabled = true;
    static inline bool dravik_capping_max_campaigns_per_session_capping_enabled = true;
    static inline bool dravik_capping_max_creative_per_session_capping_enabled = true;
    static inline bool dravik_capping_max_game_per_session_capping_enabled = true;
    static inline bool dravik_capping_campaigns_capped_by_ad_type = true;
    static inline bool dravik_capping_creatives_capped_by_ad_type = true;
    static inline bool dravik_capping_games_by_ad_type = true;
    static inline int dravik_capping_limit_campaigns_in_a_row = 1;
    static inline int dravik_capping_limit_creatives_in_a_row = 1;
    static inline int dravik_capping_limit_games_in_row = 1;
    static inline int dravik_capping_by_campaign_limit = 2;
    static inline int dravik_capping_by_creative_limit = 2;
    static inline int dravik_capping_by_game_limit = 3;

    // Absolute URLs, built by `MakerSettings`. A URL is empty if its server isn't set.
    static inline std::string base_url; // the API's root, prepended to every relative path
    static inline std::string SCENE_THUMBS_URL;
    static inline std::string config_url;
    static inline std::string backup1_config_url;
    static inline std::string backup2_config_url;
    static inline std::string resources_path;
    static inline std::string resource_thumbs_path;
    static inline std::string MORE_APPS_URL;
    static inline std::string tracker_url;
    static inline std::string ad_tracker_url;
    static inline std::string stats_tracker_path; // "*num*" in it is replaced by a random text
    static inline std::string privacy_policy_link;
    static inline std::string terms_of_use_link;

    /// Returns the named field's value as text, for the debug console, or nullopt if there is no such field.
    /// The login token is masked.
    static std::optional<std::string> ValueOf(std::string_view name);
};

} // namespace Velm
