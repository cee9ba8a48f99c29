/*
 * Fills a carousel with a category's banners, loads their pictures, and reports views and taps.
 * `Init` makes the slots, each of which starts its load at once, and `Update` polls them before it
 * moves the row. `BannerTapped` leaves the tapped banner in `clicked_banner` for the owner, and
 * nothing here clears it.
 */
#include "promo/Panel/BannersRow.h"

#include "core/Debugging/ErrorLog.h"
#include "promo/Common.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"
#include "telemetry/ServiceIntegrations/StatsTracker.h"

#include <span>

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{
const ClipClass<BannersRow> REGISTERED("Velm.Kivoro.MoreApps.BannersRow");
}

AppBanner::AppBanner(const Ref<BannerData>& data, bool primary)
    : Clip(Symbol::Named("Velm.Kivoro.MoreApps.AppBanner"))
    , data(data)
    , primary(primary)
{
    SetHandCursor(true);
    TryLoad();
}

void AppBanner::TryLoad()
{
    state = STAT_LOADING;
    // The first load counts too, so a slot asks for its picture at most four times.
    load_attempts++;
    data->Load();
}

void AppBanner::Update()
{
    if (state != STAT_LOADING || !data->image)
        return;
    if (data->image->state == ImageLoader::STAT_LOADED)
        AddImage(data->image->GetBitmap());
    else if (data->image->state == ImageLoader::STAT_ERROR && load_attempts < MAX_LOAD_ATTEMPTS)
        TryLoad();
    else if (data->image->state == ImageLoader::STAT_ERROR)
        state = STAT_ERROR;
}

void AppBanner::AddImage(const Ref<Bitmap>& img)
{
    state = img ? STAT_LOADED : STAT_ERROR;
    // The placeholder stays in this case, since `RemoveAll` is not reached.
    if (!img)
        return ErrorLog::Report("AppBanner.AddImage: img is null");
    Promo::FitPicture(*img, BannersRow::BANNER_WIDTH, BannersRow::BANNER_HEIGHT);
    RemoveAll();
    Add(img);
    if (primary && data->testing_active)
        StatsTracker::TrackPromoItemView(data->id, data->app_data.Lock()->data_id, StatsTracker::TYPE_BANNER);
}

void AppBanner::TrackClick() const
{
    // Unlike a view, a tap is reported from a secondary slot as well.
    if (data->testing_active)
        StatsTracker::TrackPromoItemClick(data->id, data->app_data.Lock()->data_id,
                                          StatsTracker::TYPE_BANNER);
}

void BannersRow::Init(const Ref<CategoryData>& category)
{
    if (!category)
        return ErrorLog::Trace("BannersRow.Init: no data");
    // The base class has to drop its slots together with `banners`: `AddSlot` fills both in step,
    // and `BannerTapped` uses the index it is given on `banners`.
    ForgetBanners();
    banners.clear();
    const auto first = [&](int limit) {
        return std::span(category->banners.data(), CountToShow(category->banners.size(), limit));
    };
    for (const Ref<BannerData>& banner : first(category->banners_limit))
        AddSlot(banner, true);
    // The second run repeats the banners as secondary slots, which report no views.
    if (NeedsSecondRun())
        for (const Ref<BannerData>& banner : first(CategoryData::NO_LIMIT))
            AddSlot(banner, false);
    Start();
}

void BannersRow::AddSlot(const Ref<BannerData>& banner, bool primary)
{
    AddBanner(banners.emplace_back(Make<AppBanner>(banner, primary)));
}

void BannersRow::Update(double dt)
{
    for (const Ref<AppBanner>& banner : banners)
        banner->Update();
    Move(dt);
}

void BannersRow::BannerTapped(size_t index)
{
    clicked_banner = banners[index]->data;
    banners[index]->TrackClick();
    FlurryAnalytics::TrackEvent("more apps clicked banner");
}

} // namespace Velm::Kivoro::MoreApps
