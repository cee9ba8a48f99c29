#include "promo/MoreApps/Details/AppScreenshot.h"

#include "promo/Common.h"
#include "promo/MoreApps/Analytics.h"

#include "runtime/base/Numbers.h"

namespace Velm::Quibbo::MoreApps::Details
{

using namespace Runtime;

namespace
{

const ClipClass<AppScreenshot> REGISTERED("Velm.Quibbo.MoreApps.Details.AppScreenshot");

// Frames of the view; the selected look follows each.
constexpr int PICTURE_FRAME = 1;
constexpr int VIDEO_FRAME = 3;

constexpr double LAST_MOMENT = 0.1; // seconds; a video with less than this to play has ended

} // namespace

AppScreenshot::AppScreenshot(const Symbol& art)
    : VideoView(art)
{
    AppScreenshot::Clear();
}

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

void AppScreenshot::ShowImage(const Ref<Bitmap>& img)
{
    Promo::FitPicture(*img, SIZE_X, SIZE_Y);
    img->SetPosition((SIZE_X - img->Width()) / 2, (SIZE_Y - img->Height()) / 2);
    cont->RemoveAll();
    cont->Add(img);
}

void AppScreenshot::LoadVideo(const Ref<VideoData>& video)
{
    if (video == video_data && video_bytes && !video_bytes->empty())
        PlayVideo();
    else
        VideoView::LoadVideo(video);
    TrackVideo("clicked video");
}

void AppScreenshot::TrackVideo(const std::string& action) const
{
    const Ref<AppData> app = video_data->app_data.Lock();
    TrackPromoEvent(action, Numbers::ToText(video_data->id) + ", " + (app ? app->title : ""));
}

void AppScreenshot::VideoLoaded()
{
    TrackVideo("video loaded");
    state = STAT_DISABLED; // for an empty answer
    gui_loading->SetVisible(false);
    VideoView::VideoLoaded();
}

bool AppScreenshot::HasReachedEnd(double seconds_left, double /*dt*/)
{
    return seconds_left < LAST_MOMENT;
}

void AppScreenshot::EndVideo()
{
    VideoView::EndVideo();
    ClearVideo();
}

void AppScreenshot::Clear()
{
    VideoView::Clear();
    GoToAndStop(PICTURE_FRAME);
    btn_play_video->SetVisible(false);
    gui_loading->SetVisible(false);
    SetVisible(false);
}

void AppScreenshot::Update(double dt)
{
    if (state != STAT_LOADING)
        return VideoView::Update(dt);
    if (const Ref<Bitmap> img = loader->GetBitmap()) {
        state = STAT_ENABLED;
        ShowImage(img);
    } else if (loader->state == ImageLoader::STAT_ERROR) {
        state = STAT_DISABLED;
    }
}

} // namespace Velm::Quibbo::MoreApps::Details
