/*
 * Reports offer events and reads the video state kept by AdServices.
 */
#include "framework/PopUps/Offers.h"

#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

namespace Velm::Kivoro::Offers
{

void Track(const std::string& event)
{
    if (!Config::debug)
        FlurryAnalytics::TrackEvent(event);
}

bool IsVideoShowing()
{
    return AdServices::state == AdServices::STAT_SHOWING_AD;
}

bool TakeWatchedVideo()
{
    // While an ad shows, the exchange is skipped, so the flag stays for a later call.
    return !IsVideoShowing() && std::exchange(AdServices::ad_completed, false);
}

} // namespace Velm::Kivoro::Offers
