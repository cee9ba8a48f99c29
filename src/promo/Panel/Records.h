#pragma once

#include "core/Loading/ImageLoader.h"

#include "runtime/data/Xml.h"

namespace Velm::Kivoro::MoreApps
{

class AppData;

/// A picture or a video that the promo list names.
class GraphicData : public Runtime::Object
{
public:
    int id = 0;
    std::string url;
    bool url_absolute = false; // else `url` is a file name in the list's folder for its kind and size

protected:
    explicit GraphicData(const Runtime::Xml& element);
    /// Returns the whole address, or "" when that is neither http nor https.
    std::string AddressIn(const std::string& root) const;
};

class IconData : public GraphicData
{
public:
    explicit IconData(const Runtime::Xml& element);
    std::string GetURL() const;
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
    bool is_playing = false;
};

class BannerData : public GraphicData
{
public:
    explicit BannerData(const Runtime::Xml& element);

    /// Starts loading the picture, or starts again after an error.
    void Load();
    void Cleanup() { image = nullptr; }

    Runtime::Weak<AppData> app_data;
    Runtime::Ref<ImageLoader> image; // shared by all slots that show this banner
    bool testing_active = false;     // the app has several banners, whose views and taps are compared
};

/// One promoted app, from an `app_data` element. Where it has several icons or banners, an installation
/// always gets the same one.
class AppData : public Runtime::Object
{
public:
    explicit AppData(const Runtime::Xml& element);

    /// Requests the icon anew. Returns false when the app has none, or while a request is under way.
    bool LoadIcon();
    /// Returns a new view of the icon, or null while there is none.
    Runtime::Ref<Runtime::Bitmap> NewIcon() const;

    int data_id = 0; // its key in the lists
    int app_id = 0;  // for the batched tracker
    std::string title;
    std::string description;
    std::string title_ios; // what the store is searched for; empty for no search
    std::string bundle_id;
    std::string url_ios;
    std::string url_android;
    std::string url_amazon;
    std::string url_web;
    bool pull_external_images = true; // the store may be searched for screenshots

    Runtime::Ref<IconData> icon_data; // may be null
    bool icon_testing_active = false; // there are several icons, whose views and taps are compared
    Runtime::Ref<Runtime::Picture> icon;
    Runtime::Ref<BannerData> banner; // may be null
    std::vector<Runtime::Ref<ScreenshotData>> screenshots;
    std::vector<Runtime::Ref<VideoData>> videos;

    Runtime::Callback<AppData&> CallbackLoaded; // an icon load has ended, well or not

private:
    void ReadIcon(const Runtime::Xml& icons);
    void ReadBanner(const Runtime::Xml& banners);
    void IconLoaded(ImageLoader& loader);

    Runtime::Ref<ImageLoader> icon_loader;
};

} // namespace Velm::Kivoro::MoreApps
