#pragma once

#include "core/Input/InputPoint.h"
#include "promo/Panel/Records.h"

#include "runtime/display/Clip.h"

namespace Runtime
{
class Request;
class Video;
} // namespace Runtime

namespace Velm::Kivoro::MoreApps::Details
{

/// Shows a screenshot or plays a promo video in a box whose top-left corner is its origin. It serves as the
/// details page's large view and as each of its thumbnails. It is invisible until it is given something.
class AppScreenshot : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED, // empty, or the picture has failed
        STAT_LOADING,
        STAT_ENABLED, // also after a video has failed to play
        STAT_CLICKED, // until the next update
        STAT_LOADING_VIDEO,
        STAT_PLAYING,
        STAT_PAUSED,
        STAT_VIDEO_ENDED
    };
    static constexpr double SIZE_X = 480;
    static constexpr double SIZE_Y = 360;

    explicit AppScreenshot(const Runtime::Symbol& art);

    void Load(const std::string& url); // http or https
    void SetLoader(const Runtime::Ref<ImageLoader>& picture_loader);
    /// Marks it as the thumbnail of a video.
    void SetVideo(const Runtime::Ref<VideoData>& video);
    void SetSelected(bool selected);
    /// Downloads the video, unless it still has its bytes, and plays it. A download that fails leaves the
    /// view in `STAT_LOADING_VIDEO`.
    void LoadVideo(const Runtime::Ref<VideoData>& video);
    void Clear(); // also abandons a download

    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_DISABLED;
    Runtime::Ref<ImageLoader> loader; // views may share it
    Runtime::Ref<VideoData> video_data;
    bool show_controls = true;

protected:
    ~AppScreenshot() override;

private:
    void UpdateLoading();
    void ShowImage(const Runtime::Ref<Runtime::Bitmap>& img);
    void CancelDownload();
    void VideoLoaded(Runtime::Request& answer);
    void PlayVideo();
    void SetVideoState(int video_state);
    void VideoEnded();
    void VideoFailed(const std::string& reason);
    void ClearVideo();
    void TouchControl();

    const Runtime::Ref<Runtime::Container> cont;
    const Runtime::Ref<Runtime::Clip> btn_play_video;
    const Runtime::Ref<Runtime::DisplayObject> gui_loading;
    Runtime::Weak<Runtime::Request> download;
    std::shared_ptr<const Runtime::Bytes> video_bytes; // kept for replays
    Runtime::Ref<Runtime::Video> player;
};

} // namespace Velm::Kivoro::MoreApps::Details
