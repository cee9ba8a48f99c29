#pragma once

#include "promo/Carousel.h"
#include "promo/Panel/CategoryData.h"

namespace Velm::Kivoro::MoreApps
{

/// One slot of the carousel. It shows its placeholder until the banner's picture arrives, and for good when
/// that cannot be loaded.
class AppBanner : public Runtime::Clip
{
public:
    enum
    {
        STAT_LOADING,
        STAT_LOADED,
        STAT_ERROR
    };
    static constexpr int MAX_LOAD_ATTEMPTS = 4;

    /// Only a primary slot reports a view, so that a banner which is in the ring twice counts once.
    AppBanner(const Runtime::Ref<BannerData>& data, bool primary);

    void Update();
    void TrackClick() const;

    int state = STAT_LOADING;
    const Runtime::Ref<BannerData> data;

private:
    void TryLoad();
    void AddImage(const Runtime::Ref<Runtime::Bitmap>& img);

    const bool primary;
    int load_attempts = 0;
};

/// The carousel of a category's banners at the top of the list page.
class BannersRow : public Promo::Carousel
{
public:
    using Carousel::Carousel;

    void Init(const Runtime::Ref<CategoryData>& category);
    void Update(double dt);

    Runtime::Ref<BannerData> clicked_banner;

private:
    void AddSlot(const Runtime::Ref<BannerData>& banner, bool primary);
    void BannerTapped(size_t index) override;

    std::vector<Runtime::Ref<AppBanner>> banners;
};

} // namespace Velm::Kivoro::MoreApps
