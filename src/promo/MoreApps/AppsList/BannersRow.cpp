/*
 * Fills a carousel with banner slots, loads their pictures and reports views, taps and the load
 * time. `Init` builds the slots from a category, and each slot starts its load as it is
 * constructed. From then on `Update` has to be called regularly, because the slots poll their
 * loaders there before the carousel moves. A tap leaves its banner in `clicked_banner`.
 */
#include "promo/MoreApps/AppsList/BannersRow.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "promo/Common.h"
#include "promo/MoreApps/Analytics.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/MoreApps/StatsTracker.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

#include <cmath>
#include <span>

namespace Velm::Quibbo::MoreApps::AppsList
{

using namespace Runtime;

namespace
{

const ClipClass<BannersRow> REGISTERED("Velm.Quibbo.MoreApps.AppsList.BannersRow");

// Rounds up, so a difference of two results can be off by almost a second: from 2300 ms to 5100 ms
// it gives 6 - 3 = 3, not 2.8.
double WholeSeconds()
{
    return std::ceil(Clock::Milliseconds() / 1000);
}

} // namespace

AppBanner::AppBanner(const Ref<BannerData>& data, bool primary)
    : Clip(Symbol::Named("Velm.Quibbo.MoreApps.AppsList.AppBanner"))
    , data(data)
    , cached(data->CheckCache())
    , primary(primary)
{
    SetHandCursor(true);
    TryLoad();
}

void AppBanner::TryLoad()
{
    state = STAT_LOADING;
    load_attempts++;
    data->Load();
}

// Acts only while the slot is loading and its loader has finished. `TryLoad` counts the attempts,
// the constructor's included, so a picture that keeps failing is requested 4 times before the slot
// gives up.
void AppBanner::Update()
{
    if (state != STAT_LOADING || !data->image || data->image->state == ImageLoader::STAT_LOADING)
        return;
    if (const Ref<Bitmap> img = data->image->GetBitmap()) {
        AddImage(img);
    } else if (load_attempts < MAX_LOAD_ATTEMPTS) {
        TryLoad();
    } else {
        state = STAT_NONE;
        // Flattens the placeholder out of sight. The slot itself stays in `banners`, so the
        // indices of the others don't shift.
        SetScaleY(0);
    }
}

void AppBanner::AddImage(const Ref<Bitmap>& img)
{
    state = STAT_LOADED;
    Promo::FitPicture(*img, BannersRow::BANNER_WIDTH, BannersRow::BANNER_HEIGHT);
    // Clears out the placeholder before the picture goes in.
    RemoveAll();
    Add(img);
    if (primary && data->testing_active)
        StatsTracker::TrackPromoItemView(data->id, data->app_data.Lock()->data_id, StatsTracker::TYPE_BANNER);
}

void AppBanner::Cache()
{
    // Any state but `STAT_LOADING` makes `Update` skip the slot, so storing the picture can't
    // trigger a new load. `CacheDone` sets it back to loaded.
    state = STAT_CACHING;
    data->CacheBanner({this, &AppBanner::CacheDone});
}

void AppBanner::TrackClick() const
{
    if (data->testing_active)
        StatsTracker::TrackPromoItemClick(data->id, data->app_data.Lock()->data_id,
                                          StatsTracker::TYPE_BANNER);
}

void BannersRow::Init(const Ref<CategoryData>& category)
{
    if (!category)
        return ErrorLog::Trace("BannersRow.Init: no data", ErrorLog::INFORMATION);
    ForgetBanners();
    banners.clear();
    banners_load_started = WholeSeconds();

    // A view of the leading banners, not a copy, so `category->banners` must not change while the
    // loops run.
    const auto first = [&](int limit) {
        return std::span(category->banners.data(), CountToShow(category->banners.size(), limit));
    };
    for (const Ref<BannerData>& banner : first(category->banners_limit))
        if (const Ref<AppData> app = banner->app_data.Lock(); !app->downloaded && app->supported)
            AddSlot(banner, true);
    // The second run fills up the ring with banners of playable apps other than the current one.
    // It passes `NO_LIMIT` in place of the category's limit, and its slots are not primary, so
    // they report no views.
    if (NeedsSecondRun())
        for (const Ref<BannerData>& banner : first(CategoryData::NO_LIMIT))
            if (const Ref<AppData> app = banner->app_data.Lock();
                app->IsPlayable() && app->app_id != AppsData::list.current_app_id)
                AddSlot(banner, false);

    SetVisible(QuibboConfig::internet_connection);
    // Offline, the slots are built all the same, but the row stays hidden and is not started.
    if (QuibboConfig::internet_connection)
        Start();
}

void BannersRow::Collapse()
{
    state = STAT_DISABLED;
    SetVisible(false);
}

void BannersRow::AddSlot(const Ref<BannerData>& banner, bool primary)
{
    // The slot joins `banners` and the carousel together, which keeps both in the same order;
    // `BannerTapped` relies on this when it looks up its index.
    AddBanner(banners.emplace_back(Make<AppBanner>(banner, primary)));
}

void BannersRow::Update(double dt)
{
    for (const Ref<AppBanner>& banner : banners) {
        banner->Update();
        // `exchange` runs only for a loaded slot and returns the old flag, so the time is that of
        // the first picture to arrive, and it is reported once in the row's life.
        if (banner->state == AppBanner::STAT_LOADED && !std::exchange(all_banners_loaded, true))
            TrackLoadTime();
    }
    Move(dt);
}

void BannersRow::TrackLoadTime()
{
    const double seconds = WholeSeconds() - banners_load_started;
    TrackHubEvent("App", "Loaded", "Banners load time", seconds);
    ErrorLog::Trace("BannersRow. GoogleAnalytics: banners loaded. Time: " + Numbers::ToText(seconds),
                    ErrorLog::INFORMATION);
}

void BannersRow::BannerTapped(size_t index)
{
    clicked_banner = banners[index]->data;
    const std::string id = Numbers::ToText(clicked_banner->id),
                      title = clicked_banner->app_data.Lock()->title;
    TrackPromoEvent("clicked banner", id + ", " + title);
    TrackFlurryEvent("more apps clicked banner", {{"banner", id}, {"app", title}});
    banners[index]->TrackClick();
}

} // namespace Velm::Quibbo::MoreApps::AppsList
