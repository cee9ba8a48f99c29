#pragma once

#include "promo/MoreApps/Records.h"
#include "promo/ScreenshotView.h"

namespace Velm::Quibbo::MoreApps::Details
{

/// A screenshot or promo video on the details page of the hub's list.
class AppScreenshot : public Promo::ScreenshotViewOf<VideoData>
{
public:
    using ScreenshotViewOf::ScreenshotViewOf;

private:
    void TrackVideo(const std::string& action) const override;
};

} // namespace Velm::Quibbo::MoreApps::Details
