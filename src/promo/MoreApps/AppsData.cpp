/*
 * Loads the list document through the intro category and fills the one static `list` that holds
 * the settings, the categories and the progress in `state`. `Start` clears the list, picks the
 * size class and begins the load; `IntroDataLoaded` then reads the document and asks for the
 * icons, and `IntroIconsLoaded` marks the list as loaded. The helpers at the top each take one
 * part of the document, and they depend on each other's results, so `Read` has to call them in its
 * order.
 */
#include "promo/MoreApps/AppsData.h"

#include "ads/Notifications/NotificationUtils.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "promo/MoreApps/StatsTracker.h"

#include "runtime/base/Numbers.h"

namespace Velm::Quibbo::MoreApps
{

using namespace Runtime;

AppsData::List AppsData::list;

namespace
{

using List = AppsData::List;

// Each table pairs an element below `settings` with the member it fills, so a new setting of the
// same kind needs only a field in `List` and a row here.
const std::pair<const char*, int List::*> NUMBERS[] = {
    {"latest_version", &List::latest_version},
    {"new_app_lapse_time", &List::new_app_lapse_time},
    {"new_app_day", &List::new_app_day},
    {"new_app_hatching_time", &List::new_app_hatching_time},
};
const std::pair<const char*, bool List::*> SWITCHES[] = {
    {"fyber_ads", &List::enable_fyber},
    {"feedback_enabled", &List::feedback_enabled},
    {"notifications_enabled", &List::notifications_enabled},
};
const std::pair<const char*, std::string List::*> TEXTS[] = {
    {"update_link", &List::path_store_update},    {"icons_root", &List::path_icons},
    {"banners_root", &List::path_banners},        {"screenshots_root", &List::path_screenshots},
    {"videos_root", &List::path_videos},          {"files_root", &List::path_files},
    {"categories_root", &List::path_categories},  {"tracker_call", &List::path_icon_stats},
    {"tracker_link", &List::path_tracker},        {"facebook_link", &List::path_facebook},
    {"privacy_policy_link", &List::path_policy},  {"facebook_text", &List::fb_text},
    {"facebook_button_text", &List::fb_btn_text},
};

/// The size of pictures from each screen height on.
const std::pair<int, const char*> SIZES[] = {
    {0, AppsData::SIZE_SMALL}, {1080, AppsData::SIZE_SMALL}, {2160, AppsData::SIZE_SMALL}};

void ReadSettings(const Xml& settings, List& list)
{
    for (const auto& [name, field] : NUMBERS)
        list.*field = Numbers::Integer(settings.Child(name).Text());
    // Only the number 1 turns a switch on; 0, 2 or any other number turns it off.
    for (const auto& [name, field] : SWITCHES)
        list.*field = Numbers::Integer(settings.Child(name).Text()) == 1;
    for (const auto& [name, field] : TEXTS)
        list.*field = settings.Child(name).Text();
}

void ReadNotifications(const Xml& settings, List& list)
{
    using Kivoro::NotificationUtils;
    ErrorLog::Trace("AppsData::IntroDataLoaded() Read Notifications");
    // The switch comes from the same document, so `ReadSettings` must have run before. When it is
    // off, no controller is made, and users of `notifications_controller` have to allow for that.
    if (!list.notifications_enabled)
        return;
    const std::string keyword = NotificationUtils::KEYWORD_QUIBBO_WEEKLY;
    list.notifications_controller = Make<Kivoro::NotificationsController>();
    list.notifications_controller->AddNotification({keyword, NotificationUtils::GetIdByKeyword(keyword),
                                                    settings.Child("notification_title").Text(),
                                                    settings.Child("notification_message").Text()});
}

// Gives the path of the first size whose keyword matches, or an empty text if none does.
std::string SizePath(const Xml& settings, const std::string& size_name)
{
    ErrorLog::Trace("AppsData::IntroDataLoaded() Read size path");
    for (const Xml& size : settings.Child("sizes").Children("size"))
        if (size.Attribute("keyword") == size_name)
            return size.Attribute("path");
    return "";
}

void ReadCategories(const Xml& categories, List& list)
{
    ErrorLog::Trace("AppsData::IntroDataLoaded() Read categories");
    // Assigning instead of appending keeps the intro category at index 0 and drops the categories
    // of an earlier read.
    list.categories = {list.intro_category};
    // Has to be set before the loop, which passes this map to `AddApps` to find each category's
    // apps.
    list.apps_assoc = list.intro_category->all_apps_assoc;
    for (const Xml& element : categories.Children("category")) {
        const auto category = Make<CategoryData>(element);
        // Missing apps are only logged; the category is still added to the list with whatever apps
        // were found.
        for (const int missing : category->AddApps(element, list.apps_assoc))
            ErrorLog::Trace("AppsData app not found: " + Numbers::ToText(missing));
        category->state = CategoryData::STAT_ICONS_LOADED; // the intro category loads them
        category->banners_limit = list.intro_category->banners_limit;
        list.categories.push_back(category);
    }
}

} // namespace

void AppsData::Start(const std::string& address)
{
    Reset();
    // Must follow `Reset`, which would wipe `size_name`, and come before the document is read,
    // since `SizePath` searches for that name.
    CalcSize();
    list.state = STAT_LOADING_LIST;
    list.intro_category = Make<CategoryData>();
    // Set before `Load`, so that the callback is in place however soon the load ends.
    list.intro_category->CallbackDataLoaded = &IntroDataLoaded;
    list.intro_category->Load(address);
}

// Detaches the callbacks before letting go of the category. Otherwise a load that ends late could
// call back into a list that has been cleared or started anew, and change its `state`.
void AppsData::Reset()
{
    if (list.intro_category) { // its loads may still be under way
        list.intro_category->CallbackDataLoaded = nullptr;
        list.intro_category->CallbackDataError = nullptr;
        list.intro_category->CallbackIconsLoaded = nullptr;
    }
    // A fresh `List` also puts `state` back to `STAT_DISABLED` and drops the references to the
    // categories, apps and notifications controller.
    list = {};
}

void AppsData::Cleanup()
{
    for (const Ref<CategoryData>& category : list.categories)
        category->Cleanup();
}

void AppsData::CalcSize()
{
    // Later rows overwrite earlier ones, so the rows must stay in rising order of height. A height
    // of 1200 passes the rows for 0 and 1080 but not the one for 2160, and so takes its name from
    // the second row.
    for (const auto& [least_height, name] : SIZES)
        if (Config::original_height >= least_height)
            list.size_name = name;
    ErrorLog::Trace("AppsData.CalcSize: " + Numbers::ToText(Config::original_height) + ", " + list.size_name);
}

void AppsData::IntroDataLoaded()
{
    ErrorLog::Trace("AppsData::IntroDataLoaded()");
    SavedData::Save();
    // This reference keeps the category alive until the end of the function, even if `list` is
    // reset meanwhile.
    const Ref<CategoryData> intro = list.intro_category;
    if (!intro || !intro->xml_loader->data)
        return ErrorLog::Trace("AppsData::IntroDataLoaded() data is null");
    Read(intro->xml_loader->data);
    list.state = STAT_LOADING_ICONS;
    // The state and the callback are set before `LoadIcons`, so that icons which finish at once
    // still leave `state` at `STAT_LOADED`.
    intro->CallbackIconsLoaded = &IntroIconsLoaded;
    intro->LoadIcons();
}

// Needs `list.intro_category`, whose apps and banner limit `ReadCategories` hands on to the other
// categories.
void AppsData::Read(const Xml& document)
{
    const Xml settings = document.Child("settings");
    ReadSettings(settings, list);
    // `StatsTracker` keeps its own address and platform, so they are passed on as soon as the
    // settings are known.
    StatsTracker::tracker_url = list.path_tracker;
    StatsTracker::platform = Config::platform_name;
    ReadNotifications(settings, list);
    list.size_path = SizePath(settings, list.size_name);
    ReadCategories(document.Child("categories"), list);
}

void AppsData::IntroDataError()
{
    list.state = STAT_LOAD_ERROR;
    ErrorLog::Trace("AppsData. Can't load game list");
}

void AppsData::IntroIconsLoaded()
{
    list.state = STAT_LOADED;
    ErrorLog::Trace("Intro icons loaded");
}

} // namespace Velm::Quibbo::MoreApps
