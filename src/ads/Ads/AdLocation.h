#pragma once

namespace Velm::Kivoro
{

/// Places in the games where an ad may come, by the keywords under which the remote configuration has them.
class AdLocation
{
public:
    // Between scenes
    static constexpr const char* KEYWORD_START = "start"; // the first one of a run
    static constexpr const char* KEYWORD_BETWEEN_SCENES = "between_scenes";
    static constexpr const char* KEYWORD_BRANCH_END = "forced";
    static constexpr const char* KEYWORD_BRANCH_START_END = "branch_start_end";

    // Beside the play
    static constexpr const char* KEYWORD_SCENE_BANNER = "scene_banner";
    static constexpr const char* KEYWORD_MAIN_MAP_PANEL = "main_map_panel";
    static constexpr const char* KEYWORD_MAP_PANEL = "map_panel";
    static constexpr const char* KEYWORD_START_PANEL = "start_panel";
    static constexpr const char* KEYWORD_CUSTOM_MORE_APPS = "custom_more_apps";

    // Videos that the player asks for
    static constexpr const char* KEYWORD_MOVIE_THEATER = "movie_theater"; // these three pay coins
    static constexpr const char* KEYWORD_REWARD_COINS = "reward_coins";
    static constexpr const char* KEYWORD_NOT_ENOUGH_COINS = "not_enough_coins";
    static constexpr const char* KEYWORD_DOUBLE_COINS = "double_coins";
    static constexpr const char* KEYWORD_PURCHASE_BRANCH = "purchase_branch";
    static constexpr const char* KEYWORD_PURCHASE_UNLOCK_ALL = "purchase_unlock_all";
    static constexpr const char* KEYWORD_PURCHASE_TIME_LIMIT = "purchase_time_limit";
    static constexpr const char* KEYWORD_PURCHASE_LIVE = "purchase_live";
    static constexpr const char* KEYWORD_INCREASE_STATUS = "increase_status";
    static constexpr const char* KEYWORD_TIMED_GIFT = "timed_gift";
    static constexpr const char* KEYWORD_WATCH_AD_BUTTON = "watch_ad_button";
    static constexpr const char* KEYWORD_DRESS_UP_ITEM = "dressup_item";
    static constexpr const char* KEYWORD_DECORATE_ITEM = "decorate_item";
    static constexpr const char* KEYWORD_DRAWING_COLOR = "drawing_color";
    static constexpr const char* KEYWORD_DRAWING_ITEM = "drawing_item";
    static constexpr const char* KEYWORD_DRAG_ITEM = "drag_and_drop_item";
    static constexpr const char* KEYWORD_TOOL_UNLOCK = "tool_unlock";
};

} // namespace Velm::Kivoro
