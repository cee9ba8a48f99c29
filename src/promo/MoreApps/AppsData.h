#pragma once

#include "ads/Notifications/NotificationsController.h"
#include "promo/MoreApps/CategoryData.h"
#include "promo/XMLLoader.h"

namespace Velm::Quibbo::MoreApps
{

/// The hub's own list of the maker's other games and educational videos, with its settings. The hub never
/// loads it, so there every setting keeps its default.
class AppsData
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING_LIST,
        STAT_LOADING_ICONS,
        STAT_LOADED,
        STAT_LOAD_ERROR
    };
    static constexpr const char* SIZE_SMALL = "small";
    static constexpr const char* SIZE_LARGE = "large";
    static constexpr const char* SIZE_HUGE = "huge";
    static constexpr const char* SIZE_ORIGINAL = "original";
    static constexpr const char* TYPE_APP = "app";
    static constexpr const char* TYPE_VIDEO = "video";

    using Categories = std::vector<Runtime::Ref<CategoryData>>;

    struct List
    {
        int state = STAT_DISABLED;
        Runtime::Ref<CategoryData>
            intro_category;    // loads the document, and holds the entries of all categories
        Categories categories; // the intro category, then those of the document
        std::map<int, Runtime::Ref<AppData>> apps_assoc; // by `data_id`

        int latest_version = 0; // of the hub
        int current_version = 0;
        std::string current_version_string;
        int current_app_id = 0; // the strip and the carousel leave this app out

        int new_app_lapse_time = 0; // days for which a game counts as new
        int new_app_day =
            0; // the weekday of new games, from 1 for Monday; Sunday is 7 for the egg, 0 for notifications
        int new_app_hatching_time = 0; // days
        bool enable_fyber = false;
        bool feedback_enabled = false;
        bool notifications_enabled = false;
        bool no_retina_enabled = false;
        Runtime::Ref<Kivoro::NotificationsController> notifications_controller;

        std::string size_name; // the size class of this device's pictures
        std::string size_path; // their folder below each root
        std::string path_icons, path_banners, path_screenshots, path_videos, path_files, path_categories;
        std::string path_store_update, path_icon_stats, path_tracker, path_facebook, path_policy;
        std::string fb_text, fb_btn_text;
    };
    static List list;

    static void Init() {} // does nothing; the hub shows its world map instead
    /// Clears the list and loads it from an address. If the load fails, the stored copy is used only if the
    /// caller has then set `CallbackDataError` of `list.intro_category`.
    static void Start(const std::string& address);
    static void Reset();
    static void Cleanup(); // drops the banners' pictures

    static void CalcSize();
    static void IntroDataLoaded();
    static void IntroDataError();
    static void IntroIconsLoaded();
    /// Takes the settings and categories of a document whose entries the intro category has read.
    static void Read(const Runtime::Xml& document);
};

} // namespace Velm::Quibbo::MoreApps
