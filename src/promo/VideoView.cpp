/*
 * Downloads a video into memory, plays it and turns touches into pause, resume and replay. An
 * answer goes through `OnDownloaded` and the virtual `VideoLoaded` to `PlayVideo`, which makes a
 * new player for the held bytes. The bytes outlive the player, so a replay needs no new request;
 * `ForgetVideo` lets them go. The shared `state` decides which touches count and whether `Update`
 * watches for the end.
 */
#include "promo/VideoView.h"

#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"

#include "runtime/net/Request.h"
#include "runtime/video/Video.h"

namespace Velm::Promo
{

using namespace Runtime;

namespace
{

// Frames of the control
constexpr int PLAY_FACE = 1;
constexpr int PAUSE_FACE = 2;

} // namespace

VideoView::VideoView(const Symbol& art)
    : Clip(art)
    , cont(RequiredChild<Container>("cont"))
    , btn_play_video(RequiredChild<Clip>("btn_play_video"))
    , gui_loading(RequiredChild("gui_loading"))
{
    btn_play_video->Stop();
    btn_play_video->SetHandCursor(true);
    SetHandCursor(true);
}

VideoView::~VideoView() = default;

void VideoView::Download(const std::string& url)
{
    // The old request goes first, or its late answer could replace the bytes of the new video.
    CancelDownload();
    ClearVideo();
    ForgetVideo();
    video_url = url;
    state = STAT_LOADING_VIDEO;
    btn_play_video->SetVisible(false);
    gui_loading->SetVisible(true);
    SetVisible(true);
    download = Fetch(url, {this, &VideoView::OnDownloaded}, nullptr);
}

void VideoView::CancelDownload()
{
    // The request is held only weakly, so it may be gone already, and then there is nothing to
    // cancel.
    if (const Ref<Request> request = download.Lock())
        request->Cancel();
}

void VideoView::OnDownloaded(Request& answer)
{
    video_bytes = std::make_shared<Bytes>(answer.TakeAnswer());
    VideoLoaded();
}

void VideoView::VideoLoaded()
{
    if (HasBytes())
        PlayVideo();
}

void VideoView::PlayVideo()
{
    // On a replay the old player is still in place unless a subclass has dropped it, so it is
    // closed and removed before a new one is made.
    ClearVideo();
    ErrorLog::Trace("AppScreenshot.PlayVideo size: " + std::to_string(video_bytes->size()));
    player = Make<Video>(SIZE_X, SIZE_Y);
    player->on_end.Add(this, &VideoView::EndVideo);
    player->on_error.Add(this, &VideoView::OnFailed);
    player->Play(video_bytes);
    cont->Add(player);
    SetVideoState(STAT_PLAYING);
    btn_play_video->SetVisible(show_controls);
    gui_loading->SetVisible(false);
}

void VideoView::SetVideoState(int video_state)
{
    state = video_state;
    NotePlaying(state == STAT_PLAYING);
    btn_play_video->GoToAndStop(state == STAT_PLAYING ? PAUSE_FACE : PLAY_FACE);
}

void VideoView::ResumeVideo(bool resume)
{
    // Resuming works only from paused and pausing only from playing; in any other state there may
    // be no player to act on.
    if (state != (resume ? STAT_PAUSED : STAT_PLAYING))
        return;
    resume ? player->Resume() : player->Pause();
    SetVideoState(resume ? STAT_PLAYING : STAT_PAUSED);
}

void VideoView::EndVideo()
{
    if (player)
        player->Pause();
    SetVideoState(STAT_VIDEO_ENDED);
}

void VideoView::OnFailed(const std::string& reason)
{
    ErrorLog::Trace("Sream event: " + reason);
    ClearVideo();
    // Back to the state in which a touch anywhere on the view counts as a click.
    state = STAT_ENABLED;
    btn_play_video->SetVisible(false);
    GlobalMessage::Show("Failed to load video");
}

void VideoView::ClearVideo()
{
    if (!player)
        return;
    player->Close();
    // The member is emptied before the player leaves its parent, so code that runs during the
    // removal finds no player.
    std::exchange(player, nullptr)->RemoveFromParent();
    NotePlaying(false);
}

// Keeps the bytes, which lets `ScreenshotView::ShowVideo` clear the view and still play the same
// video without a download.
void VideoView::Clear()
{
    state = STAT_DISABLED;
    CancelDownload();
    ClearVideo();
    cont->RemoveAll();
}

void VideoView::ForgetVideo()
{
    video_bytes = nullptr;
}

bool VideoView::CheckTouch(const Ref<InputPoint>& point)
{
    const bool has_control = state == STAT_PLAYING || state == STAT_PAUSED || state == STAT_VIDEO_ENDED;
    if (state == STAT_ENABLED && HitsBox(point->Position())) {
        state = STAT_CLICKED;
        NotePlaying(false);
    } else if (has_control && btn_play_video->HitsBox(point->Position())) {
        // The argument makes this a toggle: true when paused, so it resumes, and false when
        // playing, so it pauses.
        state == STAT_VIDEO_ENDED ? PlayVideo() : ResumeVideo(state == STAT_PAUSED);
    } else {
        return false;
    }
    PlayClickSound();
    return true;
}

void VideoView::Update(double dt)
{
    if (state == STAT_CLICKED)
        state = STAT_ENABLED;
    else if (state == STAT_PLAYING && HasReachedEnd(player->BufferedLength(), dt))
        EndVideo();
}

} // namespace Velm::Promo
