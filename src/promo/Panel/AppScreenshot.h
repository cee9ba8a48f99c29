#pragma once

#include "promo/Panel/Records.h"
#include "promo/ScreenshotView.h"

namespace Velm::Kivoro::MoreApps::Details
{

/// A screenshot or promo video on the details page of the in-game panel.
class AppScreenshot : public Promo::ScreenshotViewOf<VideoData>
{
public:
    using ScreenshotViewOf::ScreenshotViewOf;

private:
    void TrackVideo(const std::string& action) const override;
    int StateWithoutPicture() const override;
    void NotePlaying(bool is_playing) override;
};

} // namespace Velm::Kivoro::MoreApps::Details
