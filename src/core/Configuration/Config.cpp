#include "core/Configuration/Config.h"

#include "core/Fields.h"

namespace Velm
{

namespace
{

std::string FieldText(const std::vector<Kivoro::Notification>& notifications)
{
    std::vector<std::string> titles;
    titles.reserve(notifications.size());
    for (const Kivoro::Notification& notification : notifications)
        titles.push_back(notification.Title);
    return Velm::FieldText(titles);
}

#define FIELD(name) VELM_FIELD(Config, name)
const Field FIELDS[] = {
    FIELD(version),
    FIELD(minor_version),
    FIELD(device),
    FIELD(device_name),
    FIELD(platform_name),
    FIELD(app_type),
    FIELD(original_width),
    FIELD(original_height),
    FIELD(BUNDLE_ID_POSTFIX_FREE),
    FIELD(BUNDLE_ID_POSTFIX_FULL),
    FIELD(BUNDLE_ID_POSTFIX_KIDS),
    FIELD(BUNDLE_ID_POSTFIX_UNDERGROUND),
    FIELD(bundle_id_postfix),
    FIELD(country),
    FIELD(app_title),
    FIELD(user_id),
    FIELD(user_ip),
    FIELD(user_type),
    FIELD(device_ip_address),
    FIELD(debug),
    FIELD(editor_mode),
    FIELD(workers_enabled),
    FIELD(print_memory_usage),
    FIELD(validator_enable),
    FIELD(build_enable),
    FIELD(soundtrack_enabled),
    FIELD(hints_enabled),
    FIELD(demo_user),
    FIELD(scene_testing),
    FIELD(test_scenes_in_builder),
    FIELD(navigation_arrows_enabled),
    FIELD(more_apps_enabled),
    FIELD(test_analytics),
    FIELD(level_up_enabled),
    FIELD(level_screen_pop_up),
    FIELD(custom_ui),
    FIELD(memory_optimisation),
    FIELD(custom_status_bar_enabled),
    FIELD(cross_promo_video_enabled),
    FIELD(kivo_native_enabled),
    FIELD(enable_inactive_iaps),
    FIELD(image_share),
    FIELD(global_assets_scale),
    FIELD(SAVE_DATA),
    FIELD(ENABLE_SOCIAL_FEATURES),
    FIELD(show_privacy_policy),
    FIELD(show_rate_us),
    FIELD(chartboost_restrict_data_collection),
    FIELD(track_config_url),
    FIELD(rewarded_video_reward),
    FIELD(DEFAULT_PRICE_TO_CONTINUE),
    FIELD(time_value),
    FIELD(rate_dialog_interval),
    FIELD(branch_end_video_ad_interval),
    FIELD(branch_video_ad_count),
    FIELD(unlock_all_video_ad_count),
    FIELD(branch_lock_with_video_ad_timeout),
    FIELD(level_calc_type),
    FIELD(exp_increment),
    FIELD(timed_gift_items),
    FIELD(RESOURCE_THUMBNAIL_WIDTH),
    FIELD(RESOURCE_THUMBNAIL_HEIGHT),
    FIELD(tracker_enabled),
    FIELD(ad_tracker_enabled),
    FIELD(branch_tracker_enabled),
    FIELD(clicks_tracker_enabled),
    FIELD(stats_tracker_enabled),
    FIELD(ga_id),
    FIELD(ad_session_track_country),
    FIELD(ad_locks_enabled),
    FIELD(playable_ad_time),
    FIELD(playable_ad_show_timer),
    FIELD(playable_ad_force_time),
    FIELD(playable_ad_show_download),
    FIELD(playable_ad_show_countdown),
    FIELD(dravik_auto_interstitial_pre_cache),
    FIELD(dravik_auto_interstitial_video_pre_cache),
    FIELD(dravik_auto_rewarded_video_pre_cache),
    FIELD(dravik_auto_playable_pre_cache),
    FIELD(dravik_auto_panel_pre_cache),
    FIELD(dravik_interstitial_pre_cache_limit),
    FIELD(dravik_interstitial_video_pre_cache_limit),
    FIELD(dravik_rewarded_video_pre_cache_limit),
    FIELD(dravik_playable_pre_cache_limit),
    FIELD(dravik_panel_pre_cache_limit),
    FIELD(dravik_precache_timeout_success),
    FIELD(dravik_precache_timeout_idle),
    FIELD(dravik_precache_timeout_failed),
    FIELD(dravik_connection_speed_limit),
    FIELD(dravik_closable_video_enabled),
    FIELD(dravik_interstitial_video_duration),
    FIELD(dravik_debug_mode),
    FIELD(dravik_capping_campaign_capping_enabled),
    FIELD(dravik_capping_creative_capping_enabled),
    FIELD(dravik_capping_game_capping_enabled),
    FIELD(dravik_capping_campaigns_in_a_row_capping_enabled),
    FIELD(dravik_capping_creative_in_a_row_capping_enabled),
    FIELD(dravik_capping_game_in_a_row_capping_enabled),
    FIELD(dravik_capping_max_campaigns_per_session_capping_enabled),
    FIELD(dravik_capping_max_creative_per_session_capping_enabled),
    FIELD(dravik_capping_max_game_per_session_capping_enabled),
    FIELD(dravik_capping_campaigns_capped_by_ad_type),
    FIELD(dravik_capping_creatives_capped_by_ad_type),
    FIELD(dravik_capping_games_by_ad_type),
    FIELD(dravik_capping_limit_campaigns_in_a_row),
    FIELD(dravik_capping_limit_creatives_in_a_row),
    FIELD(dravik_capping_limit_games_in_row),
    FIELD(dravik_capping_by_campaign_limit),
    FIELD(dravik_capping_by_creative_limit),
    FIELD(dravik_capping_by_game_limit),
    FIELD(base_url),
    FIELD(SCENE_THUMBS_URL),
    FIELD(config_url),
    FIELD(backup1_config_url),
    FIELD(backup2_config_url),
    FIELD(resources_path),
    FIELD(resource_thumbs_path),
    FIELD(MORE_APPS_URL),
    FIELD(tracker_url),
    FIELD(ad_tracker_url),
    FIELD(stats_tracker_path),
    FIELD(privacy_policy_link),
    FIELD(terms_of_use_link),
    FIELD(DEVICE_IOS),
    FIELD(DEVICE_AND),
    FIELD(DEVICE_MAC),
    FIELD(DEVICE_WIN),
    FIELD(DEVICE_AMAZON),
    FIELD(DEVICE_UNKNOWN),
    FIELD(APP_TYPE_APPLICATION),
    FIELD(APP_TYPE_REMOTE),
    FIELD(APP_TYPE_LOCAL),
    FIELD(LEVEL_CALC_EXPONENTIAL),
    FIELD(LEVEL_CALC_LINEAR),
    {"token", [] { return std::string(Config::token.empty() ? "null" : "***"); }},
    {"notification_list",
     [] { return Config::notification_list ? FieldText(*Config::notification_list) : "null"; }},
};
#undef FIELD

} // namespace

void Config::SetDeviceName(const std::string& platform_code)
{
    struct Platform
    {
        const char* code;
        int device;
        const char* name;
    };
    static constexpr Platform PLATFORMS[] = {{"ios", DEVICE_IOS, "ios"},
                                             {"and", DEVICE_AND, "android"},
                                             {"mac", DEVICE_MAC, "web"},
                                             {"win", DEVICE_WIN, "web"}};
    device_name = platform_code;
    for (const Platform& platform : PLATFORMS) {
        if (platform_code != platform.code)
            continue;
        device = platform.device;
        platform_name = platform.name;
        return;
    }
    device = DEVICE_UNKNOWN;
    platform_name = app_type == APP_TYPE_APPLICATION ? "android" : "web";
}

std::optional<std::string> Config::ValueOf(std::string_view name)
{
    return ValueIn(FIELDS, name);
}

} // namespace Velm
