/*
 * Supplies what the shared screenshot view leaves to the panel: the prefix of tracked events, the
 * state without a picture, and the playing flag on the video's record.
 */
#include "promo/Panel/AppScreenshot.h"

#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

namespace Velm::Kivoro::MoreApps::Details
{

using namespace Runtime;

namespace
{

const ClipClass<AppScreenshot> REGISTERED("Velm.Kivoro.MoreApps.Details.AppScreenshot");

} // namespace

void AppScreenshot::TrackVideo(const std::string& action) const
{
    FlurryAnalytics::TrackEvent("more apps " + action);
}

int AppScreenshot::StateWithoutPicture() const
{
    return video_data ? STAT_ENABLED : STAT_DISABLED; // a video can be chosen without a picture too
}

void AppScreenshot::NotePlaying(bool is_playing)
{
    // A plain screenshot has no record to mark.
    if (video_data)
        video_data->is_playing = is_playing;
}

} // namespace Velm::Kivoro::MoreApps::Details
