#pragma once

#include "core/Loading/ImageLoader.h"
#include "promo/VideoView.h"

namespace Velm::Promo
{

/// Shows a screenshot or plays a promo video. It serves as a details page's large view and as each of its
/// thumbnails, and is invisible until it is given something.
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

/// A view that holds the video's record. Each of the two lists of games has its own kind of record, and a
/// subclass that reports what is played.
template <class VideoData>
class ScreenshotViewOf : public ScreenshotView
{
public:
    using ScreenshotView::ScreenshotView;

    void SetVideo(const Runtime::Ref<VideoData>& video) // marks it as the thumbnail of a video
    {
        video_data = video;
        SetSelected(false);
    }
    /// Downloads the video, unless it still has its bytes, and plays it.
    void LoadVideo(const Runtime::Ref<VideoData>& video)
    {
        ShowVideo(video->GetURL());
        video_data = video;
        TrackVideo("clicked video");
    }
    void Clear() override
    {
        ScreenshotView::Clear();
        video_data = nullptr;
    }

    Runtime::Ref<VideoData> video_data;

protected:
    void VideoLoaded() override
    {
        TrackVideo("video loaded");
        ScreenshotView::VideoLoaded();
    }

private:
    bool HasVideo() const override { return bool(video_data); }
    virtual void TrackVideo(const std::string& action) const = 0;
};

} // namespace Velm::Promo
