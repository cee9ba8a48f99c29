/*
 * Reads the entries of the app list from XML and tracks what each has on the device. An `AppData`
 * takes its fields, picks one icon and one banner among the variants, collects its screenshots and
 * videos, and checks whether its game or video is already stored. Addresses are put together on
 * request from the paths in `AppsData::list`. Downloads are kept in saved data, as one list for
 * all apps plus keys for each app. An icon is loaded from its cached file if there is one, and
 * otherwise from its address and then cached.
 */
#include "promo/MoreApps/Records.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppConfig.h"
#include "promo/Common.h"
#include "promo/ImageCacher.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/MoreApps/Storage.h"
#include "promo/PromoVideoPlayer.h"
#include "telemetry/AnalyticsData.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

namespace Velm::Quibbo::MoreApps
{

using namespace Runtime;

using Numbers::Integer;
using Numbers::ToText;

namespace
{

/// A video of another format plays, but never counts as downloaded.
constexpr const char* STORED_VIDEO_FORMAT = "mp4";

bool IsAbsolute(const Xml& element)
{
    return Integer(element.Attribute("absolute")) > 0;
}

std::string GraphicAddress(const std::string& root, const std::string& url, bool is_absolute)
{
    // The root "icons/", the size path "hd/" and the url "a.png" make "icons/hd/a.png". An
    // absolute url gets neither prefix.
    return Promo::WebOnly(is_absolute ? url : root + AppsData::list.size_path + url);
}

const Xml& VariantOfThisDevice(const std::vector<Xml>& variants)
{
    // The variant stays the same as long as `rand_num` does: 7 with three variants gives index 1.
    // The list must not be empty, as that would divide by zero, so callers check first. The result
    // refers into the caller's vector.
    return variants[SavedData::rand_num % variants.size()];
}

} // namespace

GraphicData::GraphicData(const Xml& element, const char* id_attribute)
    : id(Integer(element.Attribute(id_attribute)))
    , url(element.Attribute("url"))
    , url_absolute(IsAbsolute(element))
{
}

std::string GraphicData::AddressIn(const std::string& root) const
{
    return GraphicAddress(root, url, url_absolute);
}

ScreenshotData::ScreenshotData(const Xml& element)
    : GraphicData(element, "file_id")
{
    if (!element)
        ErrorLog::Report("MoreApps.ScreenshotData data=null");
}

std::string ScreenshotData::GetURL() const
{
    return AddressIn(AppsData::list.path_screenshots);
}

VideoData::VideoData(const Xml& element)
    : GraphicData(element, "graphics_id")
    , video_format(Storage::FormatOf(url))
{
    if (!element)
        ErrorLog::Trace("MoreApps.VideoData data=null");
}

std::string VideoData::GetURL() const
{
    return AddressIn(AppsData::list.path_videos);
}

BannerData::BannerData(const Xml& element)
    : GraphicData(element, "file_id")
{
}

void BannerData::Load()
{
    if (!image)
        image = Promo::NewPictureLoader();
    // Starts a load only from the empty or the failed state, so repeated calls neither restart a
    // running load nor fetch a finished picture again.
    if (image->state == ImageLoader::STAT_EMPTY || image->state == ImageLoader::STAT_ERROR)
        image->Load(AddressIn(AppsData::list.path_banners));
}

bool BannerData::CheckCache() const
{
    return Files::Exists(Storage::BannerFile(id));
}

void BannerData::CacheBanner(const Callback<>& done) const
{
    // Without a loaded picture nothing is written and `done` isn't called.
    if (image && image->state == ImageLoader::STAT_LOADED)
        ImageCacher{done}.CacheImage(image->image->GetPicture(), Storage::BannerFile(id));
}

// Reading an entry

AppData::AppData(const Xml& element)
{
    if (!element) {
        ErrorLog::Report("MoreApps.AppData data=null");
        // The remaining fields keep their defaults.
        return;
    }
    const auto text = [&](const char* name) { return element.Child(name).Text(); };
    data_id = Integer(text("data_id"));
    app_id = Integer(text("app_id"));
    title = text("title");
    date_added = DateFromXML(text("date_added"));
    type = text("type");
    ReadVersion(element);
    description = text("description");
    title_ios = text("title_ios");
    bundle_id = text("bundle_id");
    // Depends on the fields above: the type, both ids and the bundle id find the stored copy, and
    // the version is compared with the saved one.
    downloaded = CheckIfDownloaded();
    url_ios = text("link_ios");
    url_android = text("link_android");
    url_amazon = text("link_amazon");
    url_web = text("link_web");
    // An entry without this element counts as yes.
    pull_external_images =
        !element.Child("pull_external_images") || Integer(text("pull_external_images")) > 0;

    const Xml package = element.Child("files").Child("file");
    zip_url = package.Attribute("url");
    zip_url_absolute = IsAbsolute(package);
    ReadIcon(element.Child("icons"));
    ReadGraphics(element);
}

void AppData::ReadVersion(const Xml& element)
{
    version = Integer(element.Child("version").Text());
    const int build_version = Kivoro::AppConfig::BuildVersion();
    // A game of version 12 isn't supported by build 10, except in debug mode.
    supported = version <= build_version || Data::quibbo_debug_mode;
    if (!supported)
        ErrorLog::Trace("AppData. Version control: game ver.:" + ToText(version) + " app ver.: " +
                        ToText(build_version) + " supported: false app id: " + ToText(app_id) +
                        ". To increase build verison change app_config.xml");
}

void AppData::ReadIcon(const Xml& icons)
{
    const std::vector<Xml> variants = icons.Children("icon");
    // Leaves `icon_url` empty, which makes `LoadIcon` return false.
    if (variants.empty())
        return ErrorLog::Trace(icons ? "No icons.icon" : "No icons");
    const Xml& chosen = VariantOfThisDevice(variants);
    icon_testing_active = variants.size() > 1;
    icon_id = Integer(chosen.Attribute("file_id"));
    icon_url = chosen.Attribute("url");
    icon_url_absolute = IsAbsolute(chosen);
    icon_format = Storage::FormatOf(icon_url);
}

void AppData::ReadGraphics(const Xml& element)
{
    if (const std::vector<Xml> variants = element.Child("banners").Children("banner"); !variants.empty()) {
        banner = Make<BannerData>(VariantOfThisDevice(variants));
        banner->app_data = this;
        banner->testing_active = variants.size() > 1;
    }
    for (const Xml& screenshot : element.Child("screenshots").Children("screenshot"))
        screenshots.push_back(Make<ScreenshotData>(screenshot));
    // With videos switched off the list stays empty, so the details page has none to show either.
    if (!QuibboConfig::cross_promo_video_enabled)
        return;
    for (const Xml& video : element.Child("videos").Children("video")) {
        videos.emplace_back(Make<VideoData>(video))->app_data = this;
        // Comes after `app_data` is set, so the player gets a video that knows its app.
        PromoVideoPlayer::AddVideo(videos.back());
    }
}

double AppData::DateFromXML(const std::string& text)
{
    constexpr std::string_view FORM = "0000-00-00";
    const auto fits = [](char c, char form) { return form == '-' ? c == '-' : c >= '0' && c <= '9'; };
    // Finds the first stretch shaped like a date, where a 0 in the form stands for any digit.
    // "Added 2015-03-09" gives "2015-03-09", from which the year is read at 0, the month at 5 and
    // the day at 8. This relies on `Integer` stopping at the dash. Text without such a stretch
    // gives 0.
    const auto found = std::ranges::search(text, FORM, fits);
    if (found.empty())
        return 0;
    const std::string date(found.begin(), found.end());
    return Clock::FromLocal(
               {.year = Integer(date), .month = Integer(date.substr(5)), .day = Integer(date.substr(8))}) /
           1000;
}

bool AppData::IsGame() const
{
    return type == AppsData::TYPE_APP;
}

bool AppData::IsVideo() const
{
    return type == AppsData::TYPE_VIDEO;
}

std::string AppData::Describe() const
{
    return title + ", " + ToText(app_id);
}

// The copy on the device

bool AppData::CheckIfDownloaded()
{
    if (IsVideo())
        return Files::Exists(Storage::VideoFile(data_id, STORED_VIDEO_FORMAT));
    // A game needs both its unpacked files and its entry in the download records. Types other than
    // game and video never count as downloaded.
    if (!IsGame() || !Storage::HasUnpackedGame(bundle_id) || !AnalyticsData::GameDownloaded(bundle_id))
        return false;
    // Run at reading time to notice that the list has a newer version than the one saved.
    SetGameVersion();
    return true;
}

void AppData::SetDownloaded(bool value)
{
    downloaded = value;
    SavedData::SetGlobal(ToText(app_id) + "_ready", value ? "1" : "0");
    SetGameVersion(!value);
}

void AppData::SetGameVersion(bool remove)
{
    if (remove)
        return;
    const std::string key = "app_version_" + ToText(app_id);
    const int old_version = SavedData::GetGlobalInt(key);
    const std::string versions = "game ver.:" + ToText(version) + " old_version: " + ToText(old_version);
    ErrorLog::Trace("AppData. update: " + versions + " app id: " + ToText(app_id));
    // Takes two calls to update. With 3 saved and 5 in the list, the call at reading time only
    // sets `needs_update`; the one after the new download finds it set, saves 5 and clears it.
    // With nothing saved yet, the version is stored at once.
    if (old_version == 0 || needs_update) {
        SavedData::SetGlobal(key, version);
        SavedData::Save();
        needs_update = false;
    } else if (old_version < version) {
        needs_update = true;
        ErrorLog::Trace("AppData. Needs update: " + versions +
                        " needs_update: true app id: " + ToText(app_id));
    }
}

Value AppData::DownloadItem() const
{
    return IsVideo() ? Value(app_id) : Value(bundle_id);
}

void AppData::AddToDownloads() const
{
    Value::List items = SavedData::GetGlobal(QuibboConfig::downloaded_apps).Items();
    // The newest download goes first.
    items.insert(items.begin(), DownloadItem());
    SavedData::SetGlobal(QuibboConfig::downloaded_apps, Value::NewList(std::move(items)));
    SavedData::Save();
}

void AppData::DeleteResources()
{
    Value::List items = SavedData::GetGlobal(QuibboConfig::downloaded_apps).Items();
    // Compared as text, so that numeric ids of videos and bundle ids of games are matched in the
    // same way.
    const auto found = std::ranges::find(items, DownloadItem().ToText(), &Value::ToText);
    // An app that isn't listed, or a game without a folder, is left as it is, with its list entry
    // and flags.
    if (found == items.end() || (!IsVideo() && Storage::GameFolder(bundle_id).empty()))
        return;
    items.erase(found);
    SavedData::SetGlobal(QuibboConfig::downloaded_apps, Value::NewList(std::move(items)));
    // The shortened list is saved before the files are deleted.
    SavedData::Save();

    const std::string video = Storage::VideoFile(data_id, STORED_VIDEO_FORMAT);
    if (IsGame() && Storage::HasUnpackedGame(bundle_id))
        Storage::DeleteGame(bundle_id);
    else if (IsVideo() && Files::Exists(video))
        Files::Delete(video);
    SetDownloaded(false); // also without files: the page has no slot for a download that is off the list
}

// The icon

bool AppData::CheckCache() const
{
    const std::string file = Storage::IconFile(icon_id, icon_format);
    // An empty name means that there is no file to look for.
    return !file.empty() && Files::Exists(file);
}

// Returns true only if a load was begun, in which case `CallbackLoaded` follows from `IconLoaded`.
// While a load is running, or without an address, it returns false.
bool AppData::LoadIcon()
{
    if (icon_loader || icon_url.empty())
        return false;
    icon_loader = Promo::NewIconLoader();
    icon_loader->CallbackLoaded = {this, &AppData::IconLoaded};
    icon_loader->Load(CheckCache() ? Files::ToAddress(Storage::IconFile(icon_id, icon_format))
                                   : GraphicAddress(AppsData::list.path_icons, icon_url, icon_url_absolute));
    return true;
}

void AppData::IconLoaded(ImageLoader& loader)
{
    if (loader.state == ImageLoader::STAT_LOADED) {
        icon = loader.image->GetPicture();
        // A picture that came from the cache isn't written back to it.
        if (!CheckCache())
            ImageCacher().CacheImage(icon, Storage::IconFile(icon_id, icon_format));
    } else {
        ErrorLog::Trace("ERROR: AppData. IconLoaded() icon is null");
    }
    // Must be cleared before the second attempt below, since `LoadIcon` refuses while a loader is
    // set.
    icon_loader = nullptr;
    if (!icon && !loader.exceeds_allowance && CheckCache()) { // the cached file is broken
        Guarded([this] { Files::Delete(Storage::IconFile(icon_id, icon_format)); });
        // With the broken file gone, `LoadIcon` uses the icon's address. If that fails too, there
        // is no cached file left and the callback is reached, so there is one retry at most. If
        // the file couldn't be deleted, there is none, as it would be loaded again.
        if (!CheckCache() && LoadIcon())
            return;
    }
    // Called after a failure as well, so the receiver has to allow for a null `icon`. A retry puts
    // the call off until it ends.
    CallbackLoaded(*this);
}

} // namespace Velm::Quibbo::MoreApps
