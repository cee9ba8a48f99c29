#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Runtime
{
class Request;
class Video;
} // namespace Runtime

namespace Velm::Promo
{

/// Downloads a promo video into memory and plays it in a box whose top-left corner is its origin. A control
/// pauses, resumes and replays it. The subclass decides when a video counts as ended.
class VideoView : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,      // empty, or failed
        STAT_LOADING,       // a picture
        STAT_ENABLED,       // also after a video has failed to play
        STAT_CLICKED,       // until the next update
        STAT_LOADING_VIDEO, // also after the download has failed
        STAT_PLAYING,
        STAT_PAUSED,
        STAT_VIDEO_ENDED
    };
    static constexpr double SIZE_X = 480;
    static constexpr double SIZE_Y = 360;

    explicit VideoView(const Runtime::Symbol& art);

    void ResumeVideo(bool resume = true); // false pauses it
    virtual void Clear();                 // also abandons a download; keeps the last video's bytes
    void ForgetVideo();                   // frees them
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    virtual void Update(double dt);

    int state = STAT_DISABLED;
    bool show_controls = true;

protected:
    ~VideoView() override;

    /// Drops the video that it holds, downloads the one at `url` and plays it.
    void Download(const std::string& url);
    virtual void VideoLoaded(); // the bytes have arrived
    virtual bool HasReachedEnd(double seconds_left, double dt) = 0;
    virtual void EndVideo();
    /// Called whenever the video starts or stops playing.
    virtual void NotePlaying(bool /*is_playing*/) {}
    void PlayVideo();
    void ClearVideo();

    const Runtime::Ref<Runtime::Container> cont;
    const Runtime::Ref<Runtime::Clip> btn_play_video;
    const Runtime::Ref<Runtime::DisplayObject> gui_loading;
    bool HasBytes() const { return video_bytes && !video_bytes->empty(); }
    bool IsDownloading(const std::string& url) const { return download && video_url == url; }
    bool HasVideoOf(const std::string& url) const { return HasBytes() && video_url == url; }
    std::shared_ptr<const Runtime::Bytes> video_bytes; // kept for replays

private:
    void CancelDownload();
    void OnDownloaded(Runtime::Request& answer);
    void OnFailed(const std::string& reason);
    void SetVideoState(int video_state);

    Runtime::Weak<Runtime::Request> download;
    std::string video_url; // of the download and its bytes
    Runtime::Ref<Runtime::Video> player;
};

} // namespace Velm::Promo
