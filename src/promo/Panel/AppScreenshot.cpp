#include "promo/Panel/AppScreenshot.h"

#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

namespace Velm::Kivoro::MoreApps::Details
{

using namespace Runtime;

namespace
{

const ClipClass<AppScreenshot> REGISTERED("Velm.Kivoro.MoreApps.Details.AppScreenshot");

} // namespace

void AppScreenshot::SetVideo(const Ref<VideoData>& video)
{
    video_data = video;
    SetSelected(false);
}

void AppScreenshot::LoadVideo(const Ref<VideoData>& video)
{
    ShowVideo(video->GetURL());
    video_data = video;
    FlurryAnalytics::TrackEvent("more apps clicked video");
}

void AppScreenshot::VideoLoaded()
{
    FlurryAnalytics::TrackEvent("more apps video loaded");
    ScreenshotView::VideoLoaded();
}

void AppScreenshot::Clear()
{
    ScreenshotView::Clear();
    video_data = nullptr;
}

int AppScreenshot::StateWithoutPicture() const
{
    return video_data ? STAT_ENABLED : STAT_DISABLED; // a video can be chosen without a picture too
}

void AppScreenshot::NotePlaying(bool is_playing)
{
    if (video_data)
        video_data->is_playing = is_playing;
}

} // namespace Velm::Kivoro::MoreApps::Details
