/*
 * Loads one document of the promo list and turns it into the category's apps and banners. `Load`
 * leads through `XMLLoaded` to `AssignData`, which puts the described apps into
 * `AppsData::list.apps_assoc`, picks from there those that the platform's list names, and calls
 * `CallbackDataLoaded` last. `banners` is derived from `apps`, so a change to `apps` has to be
 * followed by `CollectBanners`.
 */
#include "promo/Panel/CategoryData.h"

#include "ads/AirKivoro.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/CrashReporter.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "promo/Common.h"
#include "promo/Panel/AppsData.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{

constexpr std::string_view POSTFIXES[] = {Config::BUNDLE_ID_POSTFIX_FREE, Config::BUNDLE_ID_POSTFIX_FULL,
                                          Config::BUNDLE_ID_POSTFIX_KIDS,
                                          Config::BUNDLE_ID_POSTFIX_UNDERGROUND};

void Note(const std::string& progress)
{
    ErrorLog::Trace(progress, ErrorLog::BREADCRUMB);
}

/// Some apps are installed under their bundle id with "air." in front; their store link tells.
bool IsInstalled(const AppData& app)
{
    const std::string& link = Config::device == Config::DEVICE_AND   ? app.url_android
                              : Config::device == Config::DEVICE_IOS ? app.url_ios
                                                                     : app.url_amazon;
    // A link with `=air.` in it makes the bundle id `a.b` be looked up as `air.a.b`.
    const std::string prefix = link.find("=air.") != std::string::npos ? "air." : "";
    return AirKivoro::GetInstance()->IsInstalled(prefix + app.bundle_id);
}

} // namespace

CategoryData::CategoryData(const Xml& element)
{
    id = Numbers::Integer(element.Attribute("category_id"));
    title = element.Text();
    // An absolute url is used without the root from the settings. With a root of `root/`, a
    // relative `x.xml` becomes `root/x.xml` before `WebOnly` gets it.
    const bool is_absolute = Numbers::Integer(element.Attribute("absolute")) > 0;
    url = Promo::WebOnly((is_absolute ? "" : AppsData::list.path_categories) + element.Attribute("url"));
}

void CategoryData::Load()
{
    state = STAT_LOADING_DATA;
    const auto loader = Make<DataLoader>();
    loader->full_url = true;
    loader->rand = false;
    loader->CallbackLoaded = {this, &CategoryData::XMLLoaded};
    loader->Load(url);
}

void CategoryData::XMLLoaded(DataLoader& loader)
{
    const bool loaded = loader.state == DataLoader::STAT_LOADED;
    Note(std::string("CategoryData.XMLLoaded: ") + (loaded ? "true" : "false"));
    if (loaded)
        CrashReporter::Guard([&] { AssignData(loader.data_xml); });
}

void CategoryData::AssignData(const Xml& document)
{
    // Set before the reading, so it holds for an empty or unreadable document too. The callback
    // alone tells that the lists have been filled.
    state = STAT_DATA_LOADED;
    apps.clear();
    banners.clear();
    if (!document)
        return;
    // Each note comes before its step, so the last one shows where a failed reading stopped.
    Note("CategoryData.XMLLoaded reading settings");
    if (const Xml limit = document.Child("settings").Child("banners_limit"))
        banners_limit = Numbers::Integer(limit.Text());
    Note("CategoryData.XMLLoaded reading app data");
    // The records have to be in the table before the list is read, because the list names them by
    // data id.
    ReadApps(document.Child("apps_data"));
    Note("CategoryData.XMLLoaded reading app list");
    if (!ReadAppList(document.Child("apps")))
        return;
    if (Config::kivo_native_enabled)
        RearrangeList();
    CallbackDataLoaded(document);
}

void CategoryData::ReadApps(const Xml& apps_data)
{
    // Without a current app, `-` stands for an id that no app has, so no record is skipped.
    const std::string current_id = Data::current_app ? TrimBundleID(Data::current_app->bundle_id) : "-";
    for (const Xml& element : apps_data.Children("app_data")) {
        const std::string bundle_id = element.Child("bundle_id").Text();
        Note("Comparing bundle IDs: " + current_id + ", " + bundle_id);
        if (TrimBundleID(bundle_id) == current_id)
            continue;
        // The limit is on the table of all documents together, not on the apps of this one.
        if (AppsData::list.apps_assoc.size() >= Promo::MOST_APPS)
            break;
        const auto app = Make<AppData>(element);
        // An id that is described again gets the new record in the table, while lists filled
        // earlier keep the one they hold.
        AppsData::list.apps_assoc[app->data_id] = app;
    }
}

bool CategoryData::ReadAppList(const Xml& lists)
{
    Xml list;
    try {
        list = lists.Only(Config::platform_name);
    } catch (const Error& error) {
        ErrorLog::Trace("CategoryData.XMLLoaded error reading app list: " + error.Stack());
        return false;
    }
    const auto& known = AppsData::list.apps_assoc;
    // The apps keep the order of the list. An id without a record is passed over, and so are
    // entries beyond `MOST_APPS`.
    for (const Xml& entry : list.Children("app"))
        if (const auto found = known.find(Numbers::Integer(entry.Attribute("data_id")));
            found != known.end() && apps.size() < Promo::MOST_APPS)
            apps.push_back(found->second);
    CollectBanners();
    return true;
}

void CategoryData::CollectBanners()
{
    banners.clear();
    for (const Ref<AppData>& app : apps)
        if (app->banner)
            banners.push_back(app->banner);
}

std::string CategoryData::TrimBundleID(std::string bundle_id)
{
    // One pass in the order of `POSTFIXES`, each tested on what the earlier cuts have left. An id
    // that ends in the kids postfix followed by the free one loses both.
    for (const std::string_view postfix : POSTFIXES)
        if (bundle_id.ends_with(postfix))
            bundle_id.resize(bundle_id.size() - postfix.size());
    return bundle_id;
}

void CategoryData::RemoveCurrentApp()
{
    if (!Data::current_app)
        return;
    const std::string current_id = TrimBundleID(Data::current_app->bundle_id);
    std::erase_if(apps, [&](const Ref<AppData>& app) { return app->bundle_id == current_id; });
    CollectBanners();
}

void CategoryData::RearrangeList()
{
    if (!Config::kivo_native_enabled)
        return ErrorLog::Trace("kivo_native is disabled", ErrorLog::INFORMATION);
    // Both groups keep their own order: of A, B, C and D with A and C installed, the result is B,
    // D, A, C. The banners are then collected again to follow it.
    std::ranges::stable_partition(apps, [](const Ref<AppData>& app) { return !IsInstalled(*app); });
    CollectBanners();
}

} // namespace Velm::Kivoro::MoreApps
