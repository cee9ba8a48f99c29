/*
 * Fits a loaded picture into the view, or lets the base class play a video in it. `Load` and
 * `SetLoader` enter the loading state, in which `Update` polls the loader instead of running the
 * base's update. `ShowVideo` clears the view first, then plays the bytes it still holds or
 * downloads new ones.
 */
#include "promo/ScreenshotView.h"

#include "promo/Common.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Promo
{

using namespace Runtime;

namespace
{

// Frames of the view; the selected look follows each.
constexpr int PICTURE_FRAME = 1;
constexpr int VIDEO_FRAME = 3;

constexpr double LAST_MOMENT = 0.1; // seconds; a video with less than this to play has ended

} // namespace

ScreenshotView::ScreenshotView(const Symbol& art)
    : VideoView(art)
{
    // Named with its class, because a virtual call from a constructor could not reach a subclass's
    // override anyway.
    ScreenshotView::Clear();
}

void ScreenshotView::Load(const std::string& url)
{
    SetLoader(NewPictureLoader());
    loader->Load(WebOnly(url));
}

void ScreenshotView::SetLoader(const Ref<ImageLoader>& picture_loader)
{
    state = STAT_LOADING;
    loader = picture_loader;
    btn_play_video->SetVisible(false);
    SetVisible(true);
}

void ScreenshotView::SetSelected(bool selected)
{
    // Pictures use frames 1 and 2, videos 3 and 4: a selected video gets 3 + 1 = 4.
    GoToAndStop((HasVideo() ? VIDEO_FRAME : PICTURE_FRAME) + (selected ? 1 : 0));
}

void ScreenshotView::ShowImage(const Ref<Bitmap>& img)
{
    FitPicture(*img, SIZE_X, SIZE_Y);
    // Measured after the fitting, so that the margins are equal: a picture 80 wide in a view 100
    // wide would start at 10.
    img->SetPosition((SIZE_X - img->Width()) / 2, (SIZE_Y - img->Height()) / 2);
    cont->RemoveAll();
    cont->Add(img);
}

void ScreenshotView::ShowVideo(const std::string& url)
{
    if (IsDownloading(url)) // an impatient tap must not start it again
        return;
    Clear();
    SetVisible(true);
    HasVideoOf(url) ? PlayVideo() : Download(url);
}

void ScreenshotView::VideoLoaded()
{
    state = STAT_DISABLED; // for an empty answer
    gui_loading->SetVisible(false);
    VideoView::VideoLoaded();
}

bool ScreenshotView::HasReachedEnd(double seconds_left, double /*dt*/)
{
    return seconds_left < LAST_MOMENT;
}

void ScreenshotView::EndVideo()
{
    VideoView::EndVideo();
    // Drops the player but not the bytes, and the state stays at ended, so a touch on the control
    // can play the video again without a download.
    ClearVideo();
}

void ScreenshotView::Clear()
{
    VideoView::Clear();
    GoToAndStop(PICTURE_FRAME);
    btn_play_video->SetVisible(false);
    gui_loading->SetVisible(false);
    SetVisible(false);
}

void ScreenshotView::Update(double dt)
{
    if (state != STAT_LOADING)
        return VideoView::Update(dt);
    if (const Ref<Bitmap> img = loader->GetBitmap()) {
        state = STAT_ENABLED;
        ShowImage(img);
    } else if (loader->state == ImageLoader::STAT_ERROR) {
        state = StateWithoutPicture();
    }
}

} // namespace Velm::Promo
