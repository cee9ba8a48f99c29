#pragma once

#include "promo/Carousel.h"
#include "promo/MoreApps/CategoryData.h"

namespace Velm::Quibbo::MoreApps::AppsList
{

/// One slot of the carousel. It shows its placeholder until the banner's picture arrives, and nothing when
/// that cannot be loaded.
class AppBanner : public Runtime::Clip
{
public:
    enum
    {
        STAT_LOADING = 0,
        STAT_LOADED = 1,
        STAT_CACHING = 2,
        STAT_NONE = 4 // given up
    };
    static constexpr int MAX_LOAD_ATTEMPTS = 4;

    /// Only a primary slot reports a view, so that a banner which is in the ring twice counts once.
    AppBanner(const Runtime::Ref<BannerData>& data, bool primary);

    void Update();
    void Cache(); // keeps the picture in storage
    void TrackClick() const;

    int state = STAT_LOADING;
    const Runtime::Ref<BannerData> data;
    const bool cached;

private:
    void TryLoad();
    void AddImage(const Runtime::Ref<Runtime::Bitmap>& img);
    void CacheDone() { state = STAT_LOADED; }

    const bool primary;
    int load_attempts = 0;
};

/// The carousel at the top of the game list. It advertises the games that can still be downloaded.
class BannersRow : public Promo::Carousel
{
public:
    using Carousel::Carousel;

    void Init(const Runtime::Ref<CategoryData>& category); // stays disabled while the device is offline
    void Collapse();                                       // until the next `Init`; `banners_height` stays
    void Update(double dt);

    Runtime::Ref<BannerData> clicked_banner;
    std::vector<Runtime::Ref<AppBanner>> banners;

private:
    void AddSlot(const Runtime::Ref<BannerData>& banner, bool primary);
    void TrackLoadTime();
    void BannerTapped(size_t index) override;

    bool all_banners_loaded = false; // the load time has been reported
    double banners_load_started = 0; // whole seconds
};

} // namespace Velm::Quibbo::MoreApps::AppsList
