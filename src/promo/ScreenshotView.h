#pragma once

#include "core/Loading/ImageLoader.h"
#include "promo/VideoView.h"

namespace Velm::Promo
{

/// Shows a screenshot or plays a promo video. It serves as a details page's large view and as each of its
/// thumbnails, and is invisible until it is given something. Each of the two lists of games has a subclass,
/// which holds that list's record of the video.
class ScreenshotView : public VideoView
{
public:
    explicit ScreenshotView(const Runtime::Symbol& art);

    void Load(const std::string& url); // http or https
    void SetLoader(const Runtime::Ref<ImageLoader>& picture_loader);
    void SetSelected(bool selected);
    void Clear() override;
    void Update(double dt) override;

    Runtime::Ref<ImageLoader> loader; // views may share it

protected:
    virtual bool HasVideo() const = 0;
    /// Returns the state that the view enters when its picture fails to load.
    virtual int StateWithoutPicture() const { return STAT_DISABLED; }
    /// Plays the video at `url`. It is downloaded unless it was the last one to be.
    void ShowVideo(const std::string& url);
    void VideoLoaded() override;

private:
    void ShowImage(const Runtime::Ref<Runtime::Bitmap>& img);
    bool HasReachedEnd(double seconds_left, double dt) override;
    void EndVideo() override;
};

} // namespace Velm::Promo
