/*
 * Gives a row of ad networks their wrappers, which mostly read keys and log calls; the ShowAd
 * methods here return false. Each SetData lets AdService read the network first and then fills its
 * own fields through ReadKeys. A few add a rule of their own, such as a delay before requests,
 * fallback addresses or a shorter way to end an ad.
 */
#include "ads/Networks/StubNetworks.h"

#include "core/Configuration/MakerSettings.h"

namespace Velm::Kivoro
{

using namespace Runtime;

KidozWrapper::KidozWrapper()
    : StubNetwork(SERVICE_KIDOZ)
{
    is_panel_expanded = false;
}

void KidozWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&publisher_id, &security_token});
}

AdColonyWrapper::AdColonyWrapper()
    : StubNetwork(SERVICE_AD_COLONY)
{
}

void AdColonyWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&app_key, &interstitial_zone_id, &rewarded_video_zone_id});
}

FyberWrapper::FyberWrapper()
    : StubNetwork(SERVICE_FYBER)
{
}

void FyberWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&app_id, &security_token});
}

void FyberWrapper::Update(double dt)
{
    AdService::Update(dt);
    // The delay runs only after initialization and stops counting once requests are allowed.
    if (!initialized || allow_ad_requests)
        return;
    request_ad_timer += dt;
    // Requests open on the update whose dt brings the sum up to the delay. The timer goes back to
    // zero, so clearing allow_ad_requests later starts a full delay again.
    if (request_ad_timer >= REQUEST_AD_DELAY) {
        allow_ad_requests = true;
        request_ad_timer = 0;
    }
}

SuperAwesomeWrapper::SuperAwesomeWrapper()
    : AdService(SERVICE_SUPER_AWESOME)
{
}

void SuperAwesomeWrapper::Init()
{
    LogEvent("SuperAwesomeWrapper::Init() initializing...");
}

bool SuperAwesomeWrapper::ShowAd()
{
    // Needs location_showing to be set, even though no ad is shown.
    LogEvent("SuperAwesomeWrapper::ShowAd() location_showing.type = " + location_showing->GetActiveType());
    return false;
}

AdMobWrapper::AdMobWrapper()
    : AdService(SERVICE_AD_MOB)
{
}

void AdMobWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&app_id});
}

void AdMobWrapper::Init()
{
    LogEvent(test_mode ? "AdMobWrapper::Init() Initializing test mode"
                       : "AdMobWrapper::Init() Initializing...");
    AdService::Init();
}

void AdMobWrapper::AddedLocation(AdLocation& location)
{
    // Banners are left out of preloading; other types keep the setting they came with.
    if (location.GetActiveType() == AdLocation::TYPE_BANNER)
        location.needs_preload = false;
}

bool AdMobWrapper::ShowAd()
{
    LogEvent("AdMobWrapper::ShowAd() type: " + location_showing->GetActiveType());
    return false;
}

IronSourceWrapper::IronSourceWrapper()
    : StubNetwork(SERVICE_IRON_SOURCE)
{
}

void IronSourceWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&app_key});
}

AppLovinWrapper::AppLovinWrapper()
    : AdService(SERVICE_APP_LOVIN)
{
}

void AppLovinWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&sdk_key, &report_key});
}

void AppLovinWrapper::Init()
{
    LogEvent("AppLovinWrapper::Init() initializing ");
}

void AppLovinWrapper::Update(double dt)
{
    AdService::Update(dt);
    if (state == STAT_SHOWING_AD)
        timeout += dt;
}

VungleWrapper::VungleWrapper()
    : StubNetwork(SERVICE_VUNGLE)
{
}

void VungleWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&app_key, &interstitial_placement_id, &rewarded_video_placement_id});
}

DebugAdWrapper::DebugAdWrapper()
    : StubNetwork(SERVICE_DEBUG)
{
    title = "DebugAd";
}

void DebugAdWrapper::AdCompleted(bool success)
{
    // Sets these three fields itself and does not call AdService::AdCompleted. Success is kept in
    // ad_was_shown, and the network is ready for the next ad at once.
    state = STAT_ENABLED;
    ad_was_shown = success;
    ad_started = false;
}

PopJamWrapper::PopJamWrapper()
    : AdService(SERVICE_POPJAM)
{
    title = "PopJam";
    hide_gui_waiting = true;
    panel_expanded = false;
}

void PopJamWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&panel_url, &download_url});
    // Must follow ReadKeys, which may fill the fields. Each address is tested by itself, so a
    // network can give one and take the other from MakerSettings.
    if (panel_url.empty())
        panel_url = MakerSettings::popjam_panel_url;
    if (download_url.empty())
        download_url = MakerSettings::popjam_download_url;
}

} // namespace Velm::Kivoro
