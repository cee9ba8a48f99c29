#pragma once

#include "runtime/base/Ref.h"

#include <array>
#include <string>
#include <vector>

namespace Runtime
{
class Xml;
}

namespace Velm::Kivoro
{

class AdData;
class AdService;

/// A place in the games where an ad may appear, with the ads that one network has for it. Scenes use only its
/// keywords, under which the remote configuration lists the places.
class AdLocation : public Runtime::Object
{
public:
    // Between scenes
    static constexpr const char* KEYWORD_START = "start"; // the first one of a run
    static constexpr const char* KEYWORD_BETWEEN_SCENES = "between_scenes";
    static constexpr const char* KEYWORD_BRANCH_END = "forced";
    static constexpr const char* KEYWORD_BRANCH_START_END = "branch_start_end";

    // Shown alongside the game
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

    /// Ads at these places wait for the ad manager's countdowns.
    static constexpr std::array FORCED_LOCATIONS = {KEYWORD_START, KEYWORD_BETWEEN_SCENES, KEYWORD_BRANCH_END,
                                                    KEYWORD_BRANCH_START_END};
    static constexpr std::array REWARDED_WITH_COINS = {KEYWORD_MOVIE_THEATER, KEYWORD_REWARD_COINS,
                                                       KEYWORD_NOT_ENOUGH_COINS};
    static const std::vector<std::string> ALL_KEYWORDS;

    static constexpr const char* TYPE_INTERSTITIAL = "interstitial";
    static constexpr const char* TYPE_INTERSTITIAL_VIDEO = "interstitial_video";
    static constexpr const char* TYPE_STATIC = "static";
    static constexpr const char* TYPE_VIDEO = "video"; // a rewarded video
    static constexpr const char* TYPE_BANNER = "banner";
    static constexpr const char* TYPE_MORE_APPS = "more_apps";
    static constexpr const char* TYPE_PANEL = "panel";
    static constexpr const char* TYPE_PLAYABLE = "playable";

    /// Takes the ads of one network from a `location` element. An ad with several keys becomes one record for
    /// each key.
    AdLocation(const std::string& keyword, const std::string& id, const Runtime::Xml& location,
               int service_id);

    /// Returns the record in use, which is the first one until another is chosen.
    Runtime::Ref<AdData> GetActiveAd();
    std::string GetActiveType(); // returns "null" if the active record has no type
    Runtime::Ref<AdService> GetActiveService() const;

    /// Returns true if a record may be asked to load now. Side effect: that record becomes active.
    bool CanPreload();
    /// Returns true if an ad is ready. Side effects: shuffles the records a little, so that loaded ads take
    /// turns, and makes the first loaded one active.
    bool IsLoaded();

    /// Pays and saves the coins if this is one of the places that reward with coins.
    void TryGiveCoinReward(int coins) const;
    void AdsCanBeReseted(bool resetable);
    std::string GetDebugValues() const { return "id " + id + " keyword " + keyword; }

    const std::string id;
    const std::string keyword;
    std::vector<Runtime::Ref<AdData>> ads_data;
    Runtime::Weak<AdService> active_service; // its owner
    bool needs_preload = true;               // if false, it always counts as loaded

protected:
    ~AdLocation() override;

private:
    Runtime::Ref<AdData> active_ad;
};

} // namespace Velm::Kivoro
