#pragma once

#include "core/Loading/ImageLoader.h"

#include "runtime/base/Value.h"
#include "runtime/data/Xml.h"

namespace Velm::Quibbo::MoreApps
{

class AppData;

/// A picture or a video that the game list names. Its `GetURL` returns "" for an address that is neither http
/// nor https, which fails to load.
class GraphicData : public Runtime::Object
{
public:
    int id = 0;
    std::string url;
    bool url_absolute = false; // else `url` is a file name in the list's folder for its kind and size

protected:
    GraphicData(const Runtime::Xml& element, const char* id_attribute);
    std::string AddressIn(const std::string& root) const;
};

class ScreenshotData : public GraphicData
{
public:
    explicit ScreenshotData(const Runtime::Xml& element);
    std::string GetURL() const;
};

class VideoData : public GraphicData
{
public:
    explicit VideoData(const Runtime::Xml& element);
    std::string GetURL() const;

    Runtime::Weak<AppData> app_data;
    std::string video_format; // "" when it is unknown
};

class BannerData : public GraphicData
{
public:
    explicit BannerData(const Runtime::Xml& element);

    void Load(); // starts loading the picture, or starts again after an error
    bool CheckCache() const;
    void CacheBanner(
        const Runtime::Callback<>& done = nullptr) const; // does nothing before the picture has loaded
    void Cleanup() { image = nullptr; }

    Runtime::Weak<AppData> app_data;
    Runtime::Ref<ImageLoader> image; // shared by all slots that show this banner
    bool testing_active = false;     // the app has several banners, whose views and taps are compared
};

/// One game or educational video of the list, from an `app_data` element. Where it has several icons or
/// banners, an installation always gets the same one.
class AppData : public Runtime::Object
{
public:
    explicit AppData(const Runtime::Xml& element);

    /// Returns local midnight of the first YYYY-MM-DD in the text, in seconds since 1970; 0 without one.
    static double DateFromXML(const std::string& text);

    bool IsGame() const;
    bool IsVideo() const;
    bool IsPlayable() const { return supported || downloaded; }
    std::string Describe() const; // its title and app id, for analytics

    /// Looks for its files. For a game that is there it also compares the versions.
    bool CheckIfDownloaded();
    void SetDownloaded(bool value = true);
    void SetGameVersion(bool remove = false);
    /// Returns what stands for it in the saved list of downloads.
    Runtime::Value DownloadItem() const;
    /// Puts it at the front of the saved list of downloads, and saves the store.
    void AddToDownloads() const;
    /// Takes it off that list and deletes its files. Does nothing for an entry that is not on the list.
    void DeleteResources();

    /// Loads the icon from the cache, or else from the network. Returns false when the entry has none, or
    /// while a load is under way.
    bool LoadIcon();
    bool CheckCache() const;

    int data_id = 0; // its key in this list
    int app_id = 0;  // its key in all lists and in saved data
    std::string title;
    std::string description;
    std::string title_ios; // what the store is searched for
    std::string bundle_id;
    int version = 0;
    double date_added = 0; // seconds since 1970
    std::string type;
    bool supported = false; // this build can play the version in the list

    std::string icon_url;
    bool icon_url_absolute = false;
    int icon_id = 0;
    std::string icon_format;             // "" when it is unknown; such an icon is not cached
    bool icon_testing_active = false;    // there are several icons, whose views and taps are compared
    Runtime::Ref<Runtime::Picture> icon; // null until it has loaded
    Runtime::Ref<BannerData> banner;     // may be null

    std::string zip_url;
    bool zip_url_absolute = false;
    std::string url_ios, url_android, url_amazon, url_web;
    bool pull_external_images = true; // the store may be searched for screenshots
    std::vector<Runtime::Ref<ScreenshotData>> screenshots;
    std::vector<Runtime::Ref<VideoData>> videos;

    bool unlocked = true;
    bool downloaded = false;
    bool needs_update = false;                  // the list has a newer version than the device
    Runtime::Callback<AppData&> CallbackLoaded; // an icon load has ended, well or not

private:
    void ReadVersion(const Runtime::Xml& element);
    void ReadIcon(const Runtime::Xml& icons);
    void ReadGraphics(const Runtime::Xml& element);
    void IconLoaded(ImageLoader& loader);

    Runtime::Ref<ImageLoader> icon_loader;
};

} // namespace Velm::Quibbo::MoreApps
