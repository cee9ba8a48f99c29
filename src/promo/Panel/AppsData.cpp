/*
 * Fetches the promo list and keeps it, with its settings, in the static `list`, which the
 * categories use too. `Init` clears that and loads the intro document. `IntroDataLoaded` then
 * reads the settings, makes the categories, and starts loading the intro document's icons and the
 * first category. The state becomes `STAT_LOADED` when those icons are in, whether or not the
 * first category is.
 */
#include "promo/Panel/AppsData.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "promo/Common.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{

/// Each size of pictures, with the screen height in pixels from which it is used.
constexpr std::pair<const char*, int> SIZES[] = {
    {AppsData::SIZE_SMALL, 0}, {AppsData::SIZE_LARGE, 1080}, {AppsData::SIZE_HUGE, 2160}};

} // namespace

AppsData::List AppsData::list;

void AppsData::Init()
{
    Reset();
    list.state = STAT_LOADING_LIST;
    // `IntroDataLoaded` adds to this list, so it has to be set, though empty, before the load.
    list.categories.emplace();
    // Has to come before the load as well, since `ReadSettings` looks up the pictures' folder by
    // this name.
    CalcSize();
    list.intro_category = Make<CategoryData>();
    list.intro_category->url = Config::MORE_APPS_URL;
    list.intro_category->CallbackDataLoaded = &IntroDataLoaded;
    list.intro_category->Load();
    ErrorLog::Trace("AppsData.Init loading list: " + Config::MORE_APPS_URL +
                        ", device: " + Config::platform_name,
                    ErrorLog::INFORMATION);
}

void AppsData::Reset()
{
    if (list.intro_category) { // its loads may still be under way
        list.intro_category->CallbackDataLoaded = nullptr;
        list.intro_category->CallbackIconsLoaded = nullptr;
    }
    list = {};
}

void AppsData::Cleanup()
{
    // Before `Init` there are no categories, and an empty list stands in for them.
    for (const Ref<CategoryData>& category : list.categories.value_or(Categories()))
        category->Cleanup();
}

void AppsData::CalcSize()
{
    // The sizes ascend, so the last one that fits wins: a height of 1440 passes 0 and 1080 but not
    // 2160, and gets `SIZE_LARGE`.
    for (const auto& [name, least_height] : SIZES)
        if (least_height <= Config::original_height)
            list.size_name = name;
    ErrorLog::Trace("AppsData.CalcSize: " + Numbers::ToText(Config::original_height) + ", " + list.size_name);
}

void AppsData::IntroDataLoaded(const Xml& document)
{
    ErrorLog::Trace("Intro data loaded", ErrorLog::INFORMATION);
    // The settings come first, because a category's constructor puts `path_categories` in front of
    // a relative url.
    ReadSettings(document.Child("settings"));
    if (const Xml categories = document.Child("categories"))
        for (const Xml& element : categories.Only(Config::platform_name).Children("category"))
            list.categories->push_back(Make<CategoryData>(element));

    list.state = STAT_LOADING_ICONS;
    list.intro_category->CallbackIconsLoaded = &IntroIconsLoaded;
    list.intro_category->LoadIcons();
    if (!list.categories->empty())
        list.categories->front()->Load();
}

void AppsData::ReadSettings(const Xml& settings)
{
    const auto text = [&](const std::string& name) { return settings.Child(name).Text(); };
    list.path_icons = text("icons_root");
    list.path_banners = text("banners_root");
    list.path_screenshots = text("screenshots_root");
    list.path_videos = text("videos_root");
    list.path_categories = text("categories_root");
    list.path_icon_stats = text("tracker_call");
    list.path_facebook = text("facebook_link_" + Config::platform_name);
    list.fb_text = text("facebook_text");
    list.fb_btn_text = text("facebook_button_text");
    // Without this element the tracker address stays as it was.
    if (settings.Child("tracker_link"))
        Config::tracker_url = Promo::WebOnly(text("tracker_link"));
    for (const Xml& size : settings.Child("sizes").Children("size"))
        if (size.Attribute("keyword") == list.size_name) {
            list.size_path = size.Attribute("path");
            break;
        }
}

} // namespace Velm::Kivoro::MoreApps
