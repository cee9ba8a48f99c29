#pragma once

#include "promo/MoreApps/Records.h"
#include "promo/ScreenshotView.h"

namespace Velm::Quibbo::MoreApps::Details
{

/// A screenshot or promo video on the details page of the hub's list.
class AppScreenshot : public Promo::ScreenshotView
{
public:
    using ScreenshotView::ScreenshotView;

    void SetVideo(const Runtime::Ref<VideoData>& video); // marks it as the thumbnail of a video
    /// Downloads the video, unless it still has its bytes, and plays it.
    void LoadVideo(const Runtime::Ref<VideoData>& video);
    void Clear() override;

    Runtime::Ref<VideoData> video_data;

private:
    bool HasVideo() const override { return bool(video_data); }
    void VideoLoaded() override;
    void TrackVideo(const std::string& action) const;
};

} // namespace Velm::Quibbo::MoreApps::Details
