/*
 * Takes an ad from request to end and keeps the countdowns between ads. ShowAd hands a keyword to
 * TryShowAd, which tries the networks in the order given by SelectLocations until one starts, and
 * BeginAd then records that network as the active service. From there Update drives the spinner
 * and calls EndAd once the service leaves its showing state or `closing` is set. Start comes
 * first: it makes Update wait for the configuration, and a request is refused until `state` is
 * STAT_ENABLED. All of it works on the shared `ad_manager` and the public statics, so the order of
 * writes matters.
 */
#include "ads/Ads/AdServices.h"

#include "ads/Ads/AdServicesState.h"
#include "core/Configuration/Config.h"
#include "core/Configuration/Translations.h"
#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/ConfigLoader.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double PATIENCE = 5; // seconds of the spinner before it gets its close button

bool IsOneOf(const std::string& text, std::initializer_list<const char*> texts)
{
    // Each comparison has a std::string on one side, so it compares characters and not pointers.
    return std::ranges::count(texts, text) > 0;
}

void SetVisible(const Ref<DisplayObject>& optional, bool visible)
{
    if (optional)
        optional->SetVisible(visible);
}

// A countdown blocks only while it is above zero. One that starts at 30 lets the ad through once
// 30 seconds of frames have been taken off; NaN, the value before any configuration, fails the
// test and blocks nothing. The end of a branch is tested first, so its own countdown decides for
// it whatever the forced list holds.
bool IsHeldBack(const std::string& keyword)
{
    if (keyword == AdLocation::KEYWORD_BRANCH_END)
        return ad_manager.branch_end_ad_timeout > 0;
    if (std::ranges::count(AdLocation::FORCED_LOCATIONS, keyword) > 0)
        return ad_manager.ad_timeout > 0;
    return keyword == AdLocation::KEYWORD_SCENE_BANNER && ad_manager.banner_timeout > 0;
}

void RestartCountdowns(const std::string& keyword, const std::string& type)
{
    // UpdateSpinner adds to this value. It starts as NaN, and NaN plus a frame time stays NaN, so
    // without this zero the close button would never appear.
    ad_manager.ad_timeout_close = 0;
    if (IsOneOf(type,
                {AdLocation::TYPE_INTERSTITIAL, AdLocation::TYPE_VIDEO, AdLocation::TYPE_INTERSTITIAL_VIDEO}))
        AdServices::ResetForcedAdTimeout();
    if (keyword == AdLocation::KEYWORD_SCENE_BANNER)
        ad_manager.banner_timeout = ad_manager.banner_interval;
    if (keyword == AdLocation::KEYWORD_BRANCH_END)
        ad_manager.branch_end_ad_timeout = Config::branch_end_video_ad_interval;
}

void BeginAd(const Ref<AdService>& service, AdLocation& location)
{
    // Read once, before SetUsed touches the active ad, so that tracking, muting and countdowns all
    // work with the same type.
    const std::string type = location.GetActiveType();
    StatsTrackerV2::TrackShowAd(service->keyword, type, location.keyword);
    AdServices::state = AdServices::STAT_SHOWING_AD;
    if (location.keyword == AdLocation::KEYWORD_START)
        AdServices::start_ad_shown = true;
    if (!IsOneOf(type, {AdLocation::TYPE_PANEL, AdLocation::TYPE_PLAYABLE, AdLocation::TYPE_MORE_APPS}))
        AdServices::mute_app_sounds_function();
    ad_manager.active_service = service;
    service->ad_show_counts[location.keyword]++;
    // Unless the service allows recycling, an ad that has started is marked as used.
    if (!service->allow_recycle)
        location.GetActiveAd()->SetUsed();
    RestartCountdowns(location.keyword, type);
}

void UpdateSpinner(const AdService& service, double dt)
{
    const Ref<Clip> spinner = AdServices::gui_waiting.Lock();
    if (!spinner)
        return;
    // The two flags differ: this one hides the spinner on every frame, while `hide_gui_waiting`
    // leaves it as it is.
    if (service.dont_show_loader)
        return spinner->SetVisible(false);
    if (service.hide_gui_waiting)
        return;
    spinner->SetVisible(true);
    // With frames of 0.5 seconds, ten calls bring the count to 5 and the eleventh shows the button
    // and starts again from zero. Once the ad has started, the button is no longer brought up.
    if (ad_manager.ad_timeout_close >= PATIENCE && !service.ad_started) {
        SetVisible(AdServices::btn_waiting_close.Lock(), true);
        ad_manager.ad_timeout_close = 0;
    } else {
        ad_manager.ad_timeout_close += dt;
    }
}

void EndAd(const AdService& service)
{
    AdServices::state = AdServices::STAT_ENABLED;
    ad_manager.ad_timeout_close = 0;
    SetVisible(AdServices::gui_waiting.Lock(), false);
    SetVisible(AdServices::btn_waiting_close.Lock(), false);
    // The exchange also clears the request, so it can't end the next ad. This path leaves
    // `active_service` set, which is harmless to Update because it looks at the service only while
    // `state` is STAT_SHOWING_AD.
    if (std::exchange(AdServices::closing, false)) { // the game window has resumed the sounds
        AdServices::ad_completed = false;
        return;
    }
    AdServices::resume_app_sounds_function();

    AdLocation& location = *service.location_showing;
    ErrorLog::Trace("AdServices ad ended: " + location.keyword +
                        ", completed: " + Value(service.ad_was_shown).ToText(),
                    ErrorLog::INFORMATION);
    // A banner doesn't report completion; the flag stays as TryShowAd cleared it.
    if (location.keyword != AdLocation::KEYWORD_SCENE_BANNER)
        AdServices::ad_completed = service.ad_was_shown;
    if (location.keyword == AdLocation::KEYWORD_MOVIE_THEATER)
        AdServices::video_reward = service.video_reward;
    // The timer counts only from here: it is NaN at first, and adding frame times to NaN changes
    // nothing until this zero.
    if (IsOneOf(location.GetActiveType(), {AdLocation::TYPE_INTERSTITIAL, AdLocation::TYPE_VIDEO}))
        AdServices::ad_completed_timer = 0;
    ad_manager.active_service = nullptr;
}

/// The services take turns, so that at most one load starts in a frame.
void UpdateServices(double dt)
{
    ad_manager.ad_timeout -= dt;
    ad_manager.banner_timeout -= dt;
    ad_manager.branch_end_ad_timeout -= dt;
    AdServices::ad_completed_timer += dt;

    const std::vector<Ref<AdService>>& services = ad_manager.ad_services;
    // The list must not be empty, or the remainder would divide by zero; Update checks that before
    // calling. With three services the turns go 0, 1, 2, 0.
    const size_t turn = ad_manager.service_iterator % services.size();
    ad_manager.service_iterator = (turn + 1) % services.size();
    services[turn]->TryLoadAd();
    for (const Ref<AdService>& service : services)
        service->Update(dt);
}

} // namespace

// For its owner

void AdServices::Start(const Ref<Container>& stage)
{
    // ReadNetworks later hands this stage to each service it sets up, so it has to be stored
    // before the configuration is read.
    ad_manager.stage = stage;
    ad_manager.start_time = Clock::Milliseconds();
    EnableShow();
    state = STAT_LOADING_CONFIG;
}

void AdServices::EnableShow()
{
    ad_manager.show_new_ads = true;
}

void AdServices::DisableShow()
{
    ad_manager.show_new_ads = false;
}

// The services are updated first, so an ad that ends during this frame is also closed in it.
void AdServices::Update(double dt)
{
    if (!ad_manager.ad_services.empty())
        UpdateServices(dt);

    if (state == STAT_LOADING_CONFIG && ConfigLoader::state == ConfigLoader::STAT_LOADED) {
        ReadConfig(ConfigLoader::data);
    } else if (const Ref<AdService> service = ad_manager.active_service;
               service && state == STAT_SHOWING_AD) {
        UpdateSpinner(*service, dt);
        if (service->state != AdService::STAT_SHOWING_AD || closing)
            EndAd(*service);
    }
}

void AdServices::Activate()
{
    // Only idle, enabled services are told; one that is disabled or showing an ad is passed over.
    for (const Ref<AdService>& service : ad_manager.ad_services)
        if (service->state == AdService::STAT_ENABLED)
            service->Activate();
}

void AdServices::Deactivate()
{
    for (const Ref<AdService>& service : ad_manager.ad_services)
        if (service->state == AdService::STAT_ENABLED)
            service->Deactivate();
}

// Dropping the state also drops the services and the marks of those started ahead. The spinner,
// its button and the two sound callbacks stay, as the game window sets them.
void AdServices::Reset()
{
    ad_manager = {};
    AdServiceLogData::Reset();
    state = STAT_DISABLED;
    ad_completed = closing = start_ad_shown = ad_log_enabled = false;
    video_reward = 0;
    ad_completed_timer = ad_show_interval = NEVER;
}

// For scenes and the game window

bool AdServices::HasLocation(const std::string& keyword)
{
    return std::ranges::any_of(ad_manager.ad_services, [&](const Ref<AdService>& service) {
        return bool(service->FindLocation(keyword));
    });
}

bool AdServices::CanShowAd(const std::string& keyword)
{
    return ad_manager.show_new_ads && IAPList::ads_enabled &&
           std::ranges::any_of(ad_manager.ad_services,
                               [&](const Ref<AdService>& service) { return service->CanShow(keyword); });
}

bool AdServices::ShowAd(const std::string& keyword, bool display_warning)
{
    // The kiosk's place is exempt from `ads_enabled`, but not from `show_new_ads`.
    if (!ad_manager.show_new_ads || (!IAPList::ads_enabled && keyword != AdLocation::KEYWORD_MOVIE_THEATER))
        return false;
    if (TryShowAd(keyword))
        return true;
    if (display_warning)
        GlobalMessage::Show(Translations::Get("gameplay_no_video_ads"));
    return false;
}

bool AdServices::TryShowAd(const std::string& keyword)
{
    ErrorLog::Trace("AdServices.TryShowAd location: " + keyword, ErrorLog::SCREEN);
    if (state != STAT_ENABLED || IsHeldBack(keyword))
        return false;
    // Cleared only once the request has passed the checks above; a refused one leaves the last
    // result in place.
    ad_completed = false;
    // A copy, because SelectLocations returns the shared list, which its next call clears.
    const std::vector<Ref<AdLocation>> candidates = SelectLocations(keyword);
    for (const Ref<AdLocation>& location : candidates) {
        const Ref<AdService> service = location->GetActiveService();
        // Set before the ad starts, since EndAd finds the place through it.
        service->location_showing = location;
        if (service->ShowAd()) {
            BeginAd(service, *location);
            return true;
        }
    }
    return false;
}

void AdServices::HideAdsForLocation(const std::string& keyword)
{
    for (const Ref<AdService>& service : ad_manager.ad_services)
        service->HideAdForLocation(keyword);
}

void AdServices::HidePanelAds()
{
    for (const Ref<AdService>& service : ad_manager.ad_services)
        service->HidePanelAd();
}

void AdServices::ResetForcedAdTimeout()
{
    // This can only lengthen the wait: with 40 seconds left and an interval of 30, the 40 stay. If
    // either value is NaN the comparison fails and nothing changes.
    if (ad_manager.ad_timeout < ad_show_interval)
        ad_manager.ad_timeout = ad_show_interval;
}

} // namespace Velm::Kivoro
