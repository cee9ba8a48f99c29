#pragma once

#include "promo/Panel/CategoryData.h"

#include <map>
#include <optional>

namespace Velm::Kivoro::MoreApps
{

/// The promo list: the maker's other apps, for the panel of a game that runs on its own. Such a game calls
/// `Init` once; the hub never does. Nothing of it is stored on the device.
class AppsData
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING_LIST, // for good, when the list cannot be fetched or read
        STAT_LOADING_ICONS,
        STAT_LOADED
    };
    static constexpr const char* SIZE_SMALL = "small";
    static constexpr const char* SIZE_LARGE = "large";
    static constexpr const char* SIZE_HUGE = "huge";

    using Categories = std::vector<Runtime::Ref<CategoryData>>;
    struct List
    {
        int state = STAT_DISABLED;
        std::map<int, Runtime::Ref<AppData>> apps_assoc; // the apps of all documents, by data id
        std::optional<Categories> categories;            // unset until `Init`
        Runtime::Ref<CategoryData> intro_category;       // the list's own document

        std::string size_name; // of the pictures for this screen
        std::string size_path; // their folder, which follows each root but the categories'
        std::string path_icons;
        std::string path_banners;
        std::string path_screenshots;
        std::string path_videos;
        std::string path_categories;
        std::string path_icon_stats;

        std::string path_facebook; // the maker's social page, with the texts that invite to it
        std::string fb_text;
        std::string fb_btn_text;
    };
    static List list;

    /// Starts over and fetches the list from `Config::MORE_APPS_URL`.
    static void Init();
    static void Reset();   // as before `Init`
    static void Cleanup(); // drops all banners' pictures

private:
    static void CalcSize();
    static void IntroDataLoaded(const Runtime::Xml& document);
    static void ReadSettings(const Runtime::Xml& settings);
    static void IntroIconsLoaded() { list.state = STAT_LOADED; }
};

} // namespace Velm::Kivoro::MoreApps
