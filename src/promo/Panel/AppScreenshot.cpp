#include "promo/Panel/AppScreenshot.h"

#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

#include "runtime/net/Request.h"
#include "runtime/video/Video.h"

namespace Velm::Kivoro::MoreApps::Details
{

using namespace Runtime;

namespace
{

const ClipClass<AppScreenshot> REGISTERED("Velm.Kivoro.MoreApps.Details.AppScreenshot");

// Frames of the view; the selected look follows each.
constexpr int PICTURE_FRAME = 1;
constexpr int VIDEO_FRAME = 3;
// Frames of the control
constexpr int PLAY_FACE = 1;
constexpr int PAUSE_FACE = 2;

constexpr double LAST_MOMENT = 0.1; // seconds; a video with less than this to play has ended

} // namespace

AppScreenshot::AppScreenshot(const Symbol& art)
    : Clip(art)
    , cont(RequiredChild<Container>("cont"))
    , btn_play_video(RequiredChild<Clip>("btn_play_video"))
    , gui_loading(RequiredChild("gui_loading"))
{
    btn_play_video->Stop();
    btn_play_video->SetHandCursor(true);
    SetHandCursor(true);
    Clear();
}

AppScreenshot::~AppScreenshot() = default;

void AppScreenshot::Load(const std::string& url)
{
    SetLoader(Make<ImageLoader>());
    loader->Load(Promo::WebOnly(url));
}

void AppScreenshot::SetLoader(const Ref<ImageLoader>& picture_loader)
{
    state = STAT_LOADING;
    loader = picture_loader;
    btn_play_video->SetVisible(false);
    SetVisible(true);
}

void AppScreenshot::SetVideo(const Ref<VideoData>& video)
{
    video_data = video;
    SetSelected(false);
}

void AppScreenshot::SetSelected(bool selected)
{
    GoToAndStop((video_data ? VIDEO_FRAME : PICTURE_FRAME) + (selected ? 1 : 0));
}

void AppScreenshot::Clear()
{
    state = STAT_DISABLED;
    GoToAndStop(PICTURE_FRAME);
    btn_play_video->SetVisible(false);
    gui_loading->SetVisible(false);
    CancelDownload();
    ClearVideo();
    video_data = nullptr;
    video_bytes = nullptr;
    cont->RemoveAll();
    SetVisible(false);
}

void AppScreenshot::UpdateLoading()
{
    if (loader->state == ImageLoader::STAT_LOADED) {
        state = STAT_ENABLED;
        ShowImage(loader->GetBitmap());
    } else if (loader->state == ImageLoader::STAT_ERROR) {
        state = video_data ? STAT_ENABLED : STAT_DISABLED; // a video can be chosen without a picture too
    }
}

void AppScreenshot::ShowImage(const Ref<Bitmap>& img)
{
    Promo::FitPicture(*img, SIZE_X, SIZE_Y);
    img->SetPosition((SIZE_X - img->Width()) / 2, (SIZE_Y - img->Height()) / 2);
    cont->RemoveAll();
    cont->Add(img);
}

// Videos

void AppScreenshot::LoadVideo(const Ref<VideoData>& video)
{
    CancelDownload();
    ClearVideo();
    if (std::exchange(video_data, video) != video)
        video_bytes = nullptr;
    btn_play_video->SetVisible(false);
    SetVisible(true);
    FlurryAnalytics::TrackEvent("more apps clicked video");
    if (video_bytes)
        return PlayVideo();
    state = STAT_LOADING_VIDEO;
    gui_loading->SetVisible(true);
    download = Promo::Fetch(video->GetURL(), {this, &AppScreenshot::VideoLoaded}, nullptr);
}

void AppScreenshot::CancelDownload()
{
    if (const Ref<Request> request = download.Lock())
        request->Cancel();
}

void AppScreenshot::VideoLoaded(Request& answer)
{
    video_bytes = std::make_shared<Bytes>(answer.TakeAnswer());
    PlayVideo();
    FlurryAnalytics::TrackEvent("more apps video loaded");
}

void AppScreenshot::PlayVideo()
{
    gui_loading->SetVisible(false);
    if (video_bytes->empty()) {
        state = STAT_DISABLED;
        return;
    }
    ClearVideo();
    ErrorLog::Trace("AppScreenshot.PlayVideo size: " + std::to_string(video_bytes->size()));
    player = Make<Video>(SIZE_X, SIZE_Y);
    player->on_end.Add(this, &AppScreenshot::VideoEnded);
    player->on_error.Add(this, &AppScreenshot::VideoFailed);
    player->Play(video_bytes);
    cont->Add(player);
    SetVideoState(STAT_PLAYING);
    btn_play_video->SetVisible(show_controls);
}

void AppScreenshot::SetVideoState(int video_state)
{
    state = video_state;
    video_data->is_playing = state == STAT_PLAYING;
    btn_play_video->GoToAndStop(state == STAT_PLAYING ? PAUSE_FACE : PLAY_FACE);
}

void AppScreenshot::VideoEnded()
{
    ClearVideo();
    SetVideoState(STAT_VIDEO_ENDED);
}

void AppScreenshot::VideoFailed(const std::string& reason)
{
    ErrorLog::Trace("AppScreenshot: " + reason);
    ClearVideo();
    state = STAT_ENABLED;
    btn_play_video->SetVisible(false);
    GlobalMessage::Show("Failed to load video");
}

void AppScreenshot::ClearVideo()
{
    if (!player)
        return;
    player->Close();
    std::exchange(player, nullptr)->RemoveFromParent();
    video_data->is_playing = false;
}

// Each frame

bool AppScreenshot::CheckTouch(const Ref<InputPoint>& point)
{
    const bool has_control = state == STAT_PLAYING || state == STAT_PAUSED || state == STAT_VIDEO_ENDED;
    if (state == STAT_ENABLED && HitsBox(point->Position())) {
        state = STAT_CLICKED;
        if (video_data)
            video_data->is_playing = false;
    } else if (has_control && btn_play_video->HitsBox(point->Position())) {
        TouchControl();
    } else {
        return false;
    }
    Promo::PlayClickSound();
    return true;
}

void AppScreenshot::TouchControl()
{
    if (state == STAT_VIDEO_ENDED) {
        PlayVideo();
    } else if (state == STAT_PLAYING) {
        player->Pause();
        SetVideoState(STAT_PAUSED);
    } else {
        player->Resume();
        SetVideoState(STAT_PLAYING);
    }
}

void AppScreenshot::Update(double /*dt*/)
{
    if (state == STAT_LOADING)
        UpdateLoading();
    else if (state == STAT_CLICKED)
        state = STAT_ENABLED;
    else if (state == STAT_PLAYING && player->BufferedLength() < LAST_MOMENT)
        VideoEnded();
}

} // namespace Velm::Kivoro::MoreApps::Details
