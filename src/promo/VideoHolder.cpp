/*
 * Plays the pop-up's video and calls it ended only after it has run for a while with a nearly
 * empty buffer. `Clear` drops the record, the bytes and the time counted so far.
 */
#include "promo/VideoHolder.h"

#include "core/Debugging/ErrorLog.h"

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{

const ClipClass<VideoHolder> REGISTERED("Velm.Quibbo.VideoHolder");

constexpr double LAST_STRETCH = 0.5; // seconds

} // namespace

VideoHolder::VideoHolder(const Symbol& art)
    : VideoView(art)
{
    RequiredChild("bg")->SetVisible(false);
}

void VideoHolder::LoadVideo(const Ref<MoreApps::VideoData>& video)
{
    Download(video->GetURL());
    video_data = video;
}

void VideoHolder::Clear()
{
    VideoView::Clear();
    ForgetVideo();
    video_data = nullptr;
    playing_time = 0;
}

bool VideoHolder::HasReachedEnd(double seconds_left, double dt)
{
    if (seconds_left >= LAST_STRETCH)
        return false;
    // Counts only updates with less than 0.5 seconds buffered: at 0.2 seconds each, the sum goes
    // 0.2, 0.4, 0.6, and the third one ends the video.
    playing_time += dt;
    if (playing_time <= LAST_STRETCH)
        return false;
    ErrorLog::Trace("VideoHolder. Video Ended", ErrorLog::INFORMATION);
    return true;
}

} // namespace Velm::Quibbo
