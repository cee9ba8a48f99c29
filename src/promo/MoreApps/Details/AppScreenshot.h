#pragma once

#include "promo/VideoView.h"

namespace Velm::Quibbo::MoreApps::Details
{

/// Shows a screenshot or plays a promo video. It serves as the details page's large view and as each of its
/// thumbnails, and is invisible until it is given something.
class AppScreenshot : public VideoView
{
public:
    explicit AppScreenshot(const Runtime::Symbol& art);

    void Load(const std::string& url); // http or https
    void SetLoader(const Runtime::Ref<ImageLoader>& picture_loader);
    void SetVideo(const Runtime::Ref<VideoData>& video); // marks it as the thumbnail of a video
    void SetSelected(bool selected);
    void LoadVideo(const Runtime::Ref<VideoData>& video) override;
    void Clear() override;
    void Update(double dt) override;

    Runtime::Ref<ImageLoader> loader; // views may share it

private:
    void ShowImage(const Runtime::Ref<Runtime::Bitmap>& img);
    void TrackVideo(const std::string& action) const;
    void VideoLoaded() override;
    bool HasReachedEnd(double seconds_left, double dt) override;
    void EndVideo() override;
};

} // namespace Velm::Quibbo::MoreApps::Details
