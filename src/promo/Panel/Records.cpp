/*
 * Turns the XML elements of the promo list into records of apps with their icons, banners,
 * screenshots and videos, and loads icon and banner pictures on demand. An app's record reads its
 * whole element in its constructor and makes its child records there. Addresses are put together
 * only when asked for, from the paths in `AppsData::list`, so those paths must be filled in before
 * an icon or a banner is loaded. Banners and videos point back to their app through weak
 * references.
 */
#include "promo/Panel/Records.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "promo/Common.h"
#include "promo/Panel/AppsData.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{

// Picks by remainder, so the same `rand_num` gives the same index wherever the number of variants
// is the same: 7 with three variants gives index 1. The list must not be empty, because a
// remainder by zero is undefined; both callers check that first.
const Xml& VariantOf(const std::vector<Xml>& variants)
{
    return variants[SavedData::rand_num % variants.size()];
}

} // namespace

GraphicData::GraphicData(const Xml& element)
    : id(Numbers::Integer(element.Attribute("graphics_id")))
    , url(element.Attribute("url"))
    , url_absolute(Numbers::Integer(element.Attribute("absolute")) > 0)
{
}

// Joins the parts without adding separators, so the root and the size folder must bring their own:
// "r/", "s/" and "a.png" give "r/s/a.png".
std::string GraphicData::AddressIn(const std::string& root) const
{
    return Promo::WebOnly(url_absolute ? url : root + AppsData::list.size_path + url);
}

IconData::IconData(const Xml& element)
    : GraphicData(element)
{
}

std::string IconData::GetURL() const
{
    return AddressIn(AppsData::list.path_icons);
}

ScreenshotData::ScreenshotData(const Xml& element)
    : GraphicData(element)
{
    if (!element)
        ErrorLog::Report("MoreApps.ScreenshotData data=null");
}

std::string ScreenshotData::GetURL() const
{
    return AddressIn(AppsData::list.path_screenshots);
}

VideoData::VideoData(const Xml& element)
    : GraphicData(element)
{
    if (!element)
        ErrorLog::Report("MoreApps.VideoData data=null");
}

std::string VideoData::GetURL() const
{
    return AddressIn(AppsData::list.path_videos);
}

BannerData::BannerData(const Xml& element)
    : GraphicData(element)
{
}

void BannerData::Load()
{
    if (!image)
        image = Promo::NewPictureLoader();
    // A load that is under way or done is left alone, so several slots can call this for one
    // shared banner without repeating the request.
    if (image->state == ImageLoader::STAT_EMPTY || image->state == ImageLoader::STAT_ERROR)
        image->Load(AddressIn(AppsData::list.path_banners));
}

AppData::AppData(const Xml& element)
{
    if (!element) {
        ErrorLog::Report("MoreApps.AppData data=null");
        return;
    }
    const auto text = [&](const char* name) { return element.Child(name).Text(); };
    data_id = Numbers::Integer(text("data_id"));
    app_id = Numbers::Integer(text("app_id"));
    title = text("title");
    description = text("description");
    title_ios = text("title_ios");
    bundle_id = text("bundle_id");
    url_ios = text("link_ios");
    url_android = text("link_android");
    url_amazon = text("link_amazon");
    url_web = text("link_web");
    // An absent element leaves the member at its default of true; only a present one with a number
    // of 0 or less turns it off.
    if (const Xml pull = element.Child("pull_external_images"))
        pull_external_images = Numbers::Integer(pull.Text()) > 0;

    ReadIcon(element.Child("icons"));
    ReadBanner(element.Child("banners"));
    for (const Xml& screenshot : element.Child("screenshots").Children("screenshot"))
        screenshots.push_back(Make<ScreenshotData>(screenshot));
    if (Config::cross_promo_video_enabled)
        for (const Xml& video : element.Child("videos").Children("video"))
            videos.emplace_back(Make<VideoData>(video))->app_data = this;
}

void AppData::ReadIcon(const Xml& icons)
{
    const std::vector<Xml> variants = icons.Children("icon");
    if (variants.empty())
        return ErrorLog::Trace(icons ? "No icons.icon" : "No icons");
    icon_data = Make<IconData>(VariantOf(variants));
    icon_testing_active = variants.size() > 1;
}

void AppData::ReadBanner(const Xml& banners)
{
    const std::vector<Xml> variants = banners.Children("banner");
    if (variants.empty())
        return;
    banner = Make<BannerData>(VariantOf(variants));
    banner->app_data = this;
    banner->testing_active = variants.size() > 1;
}

bool AppData::LoadIcon()
{
    // An existing loader means a request is still under way. The bare `url` is tested, because the
    // joined address would still hold the folders and would not look empty.
    if (icon_loader || !icon_data || icon_data->url.empty())
        return false;
    icon_loader = Promo::NewIconLoader();
    icon_loader->CallbackLoaded = {this, &AppData::IconLoaded};
    icon_loader->Load(icon_data->GetURL());
    return true;
}

void AppData::IconLoaded(ImageLoader& loader)
{
    if (loader.state == ImageLoader::STAT_LOADED) // otherwise an icon that arrived earlier stays
        icon = loader.image->GetPicture();
    // Dropped before the callback, so that a listener may call `LoadIcon` again at once; with the
    // loader still set, that call would return false.
    icon_loader = nullptr;
    CallbackLoaded(*this);
}

Ref<Bitmap> AppData::NewIcon() const
{
    return icon ? Make<Bitmap>(icon) : nullptr;
}

} // namespace Velm::Kivoro::MoreApps
