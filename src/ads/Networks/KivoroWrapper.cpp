/*
 * Shows ads through the AirKivoro library, which is asked for a type of ad and not for a key. Init
 * hands over the caching and capping options and listens to each event in REPORTS; OnEvent finds
 * the event's row there and acts on its step. LoadAd picks its call from LOADS in the same way.
 * ShowFullScreen notes the type on the screen in type_showing, and Ended finishes an ad only if
 * its type matches, so events about other ads cannot end it.
 */
#include "ads/Networks/KivoroWrapper.h"

#include "ads/AirKivoro.h"
#include "core/Configuration/Config.h"
#include "promo/Panel/MoreApps.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Entry = AdServiceLogData;

namespace
{

constexpr const char* INTERSTITIAL = AdLocation::TYPE_INTERSTITIAL;
constexpr const char* VIDEO = AdLocation::TYPE_VIDEO;
constexpr const char* INTERSTITIAL_VIDEO = AdLocation::TYPE_INTERSTITIAL_VIDEO;
constexpr const char* PANEL = AdLocation::TYPE_PANEL;

// The stages that the four ad types have in common, so that OnEvent can switch on a stage instead
// of on each event of each type.
enum class Step
{
    LOADED,
    OPENED,
    CLICKED,
    COMPLETED,
    CLOSED,
    NO_FILL,
    FAILED
};

/// What an event of the library says about which type of ad.
struct Report
{
    // OnEvent searches by this field and takes the first row that matches, so an event belongs in
    // one row only.
    const char* event;
    const char* type;
    Step step;
    const char* name; // in the text log
};

using E = AirKivoroEvent;
// Init listens to exactly these events, which is why OnEvent can count on finding a row. A new
// event needs only a row here if an existing step fits it. Interstitials have no row for
// COMPLETED, which Opened makes up for, and panels have none for COMPLETED or CLOSED.
constexpr Report REPORTS[] = {
    {E::INTERSTITIAL_LOADED, INTERSTITIAL, Step::LOADED, "interstitialLoaded"},
    {E::INTERSTITIAL_OPENED, INTERSTITIAL, Step::OPENED, "interstitialOpened"},
    {E::INTERSTITIAL_CLICKED, INTERSTITIAL, Step::CLICKED, "interstitialClicked"},
    {E::INTERSTITIAL_CLOSED, INTERSTITIAL, Step::CLOSED, "interstitialClosed"},
    {E::INTERSTITIAL_NOFILL, INTERSTITIAL, Step::NO_FILL, "interstitialNoFill"},
    {E::INTERSTITIAL_ERROR, INTERSTITIAL, Step::FAILED, "interstitialError"},
    {E::REWARDED_VIDEO_LOADED, VIDEO, Step::LOADED, "rewardedVideoLoaded"},
    {E::REWARDED_VIDEO_OPENED, VIDEO, Step::OPENED, "rewardedVideoOpened"},
    {E::REWARDED_VIDEO_CLOSED, VIDEO, Step::CLOSED, "rewardedVideoClosed"},
    {E::REWARDED_VIDEO_COMPLETED, VIDEO, Step::COMPLETED, "rewardedVideoCompleted"},
    {E::REWARDED_VIDEO_CLICKED, VIDEO, Step::CLICKED, "rewardedVideoClicked"},
    {E::REWARDED_VIDEO_NOFILL, VIDEO, Step::NO_FILL, "rewardedVideoNoFill"},
    {E::REWARDED_VIDEO_ERROR, VIDEO, Step::FAILED, "rewardedVideoError"},
    {E::INTERSTITIAL_VIDEO_LOADED, INTERSTITIAL_VIDEO, Step::LOADED, "interstitialVideoLoaded"},
    {E::INTERSTITIAL_VIDEO_OPENED, INTERSTITIAL_VIDEO, Step::OPENED, "interstitialVideoOpened"},
    {E::INTERSTITIAL_VIDEO_CLOSED, INTERSTITIAL_VIDEO, Step::CLOSED, "interstitialVideoClosed"},
    {E::INTERSTITIAL_VIDEO_COMPLETED, INTERSTITIAL_VIDEO, Step::COMPLETED, "interstitialVideoCompleted"},
    {E::INTERSTITIAL_VIDEO_CLICKED, INTERSTITIAL_VIDEO, Step::CLICKED, "interstitialVideoClicked"},
    {E::INTERSTITIAL_VIDEO_NOFILL, INTERSTITIAL_VIDEO, Step::NO_FILL, "interstitialVideoNoFill"},
    {E::INTERSTITIAL_VIDEO_ERROR, INTERSTITIAL_VIDEO, Step::FAILED, "interstitialVideoError"},
    {E::PANEL_LOADED, PANEL, Step::LOADED, "panelLoaded"},
    {E::PANEL_SHOW, PANEL, Step::OPENED, "panelShow"},
    {E::PANEL_CLICK, PANEL, Step::CLICKED, "panelClick"},
    {E::PANEL_NOFILL, PANEL, Step::NO_FILL, "panelNoFill"},
    {E::PANEL_ERROR, PANEL, Step::FAILED, "panelError"},
};

// Needs an entry for each Step, because OnEvent reads it with at(), which throws when the key is
// absent.
const std::map<Step, const char*> LOG_ENTRIES = {
    {Step::LOADED, Entry::EVENT_PARAM_LOADED},   {Step::OPENED, Entry::EVENT_PARAM_OPENED},
    {Step::CLICKED, Entry::EVENT_PARAM_CLICKED}, {Step::COMPLETED, Entry::EVENT_PARAM_COMPLETED},
    {Step::CLOSED, Entry::EVENT_PARAM_CLOSED},   {Step::NO_FILL, Entry::EVENT_PARAM_NO_FILL},
    {Step::FAILED, Entry::EVENT_PARAM_ERROR}};

/// How each type of ad is loaded.
struct Load
{
    // Compared with the type of the ad in LoadAd; a type without a row cannot be loaded.
    const char* type;
    const char* words; // in the text log
    // A pointer to a member function, so that one loop can start any of the loads on the dravik
    // object.
    bool (AirKivoro::*start)();
};

constexpr Load LOADS[] = {{INTERSTITIAL, "interstitial.", &AirKivoro::LoadInterstitial},
                          {VIDEO, "video.", &AirKivoro::LoadRewardedVideo},
                          {PANEL, "panel", &AirKivoro::LoadPanel},
                          {INTERSTITIAL_VIDEO, "interstitial video.", &AirKivoro::LoadInterstitialVideo}};

} // namespace

KivoroWrapper::KivoroWrapper()
    : AdService(SERVICE_KIVORO)
    , dravik(AirKivoro::GetInstance())
{
}

KivoroWrapper::~KivoroWrapper() = default;

// The start

void KivoroWrapper::SetData(const Xml& network)
{
    AdService::SetData(network);
    ReadKeys(network, {&app_id, &security_token});
}

void KivoroWrapper::AddedLocation(AdLocation& location)
{
    // Only the type that is active when the location is added counts here. Panels are left out of
    // preloading.
    if (location.GetActiveType() == PANEL)
        location.needs_preload = false;
}

void KivoroWrapper::Init()
{
    // An Error from the library ends here as a log line and a disabled network, so it does not
    // reach the caller of Init.
    try {
        LogEvent("KivoroWrapper::Init() Initializing... app_id: " + app_id);
        dravik->InitDravik();
        dravik->SetGoogleAnalyticsId(Config::ga_id);
        // The options go in before the network is marked as enabled.
        SetUpCaching();
        SetUpCapping();
        // One method listens to all of them and tells them apart by the event's type.
        for (const Report& report : REPORTS)
            dravik->On(report.event).Add(this, &KivoroWrapper::OnEvent);
        state = STAT_ENABLED;
        AdService::Init();
    } catch (const Error& error) {
        LogEvent("KivoroWrapper::Init() ERROR: " + Numbers::ToText(error.Id()) + " msg: " + error.Message());
        state = STAT_DISABLED;
    }
}

void KivoroWrapper::SetUpCaching()
{
    // Hands over the Config values as they stand when Init runs, so Config must have been filled
    // by then.
    dravik->ConnectionSpeedLimit(Config::dravik_connection_speed_limit);
    dravik->AutoCacheInterstitial(Config::dravik_auto_interstitial_pre_cache);
    dravik->AutoCacheInterstitialVideo(Config::dravik_auto_interstitial_video_pre_cache);
    dravik->AutoCacheRewardedVideo(Config::dravik_auto_rewarded_video_pre_cache);
    dravik->InterstitialCacheLimit(Config::dravik_interstitial_pre_cache_limit);
    dravik->InterstitialVideoCacheLimit(Config::dravik_interstitial_video_pre_cache_limit);
    dravik->RewardedVideoCacheLimit(Config::dravik_rewarded_video_pre_cache_limit);
    dravik->AutoCacheDelaySuccessTimeout(Config::dravik_precache_timeout_success);
    dravik->AutoCacheDelayIdleTimeout(Config::dravik_precache_timeout_idle);
    dravik->AutoCacheDelayFailedTimeout(Config::dravik_precache_timeout_failed);
    dravik->AutoCachePanel(Config::dravik_auto_panel_pre_cache);
    dravik->PlayableCacheLimit(Config::dravik_playable_pre_cache_limit);
    dravik->PanelCacheLimit(Config::dravik_panel_pre_cache_limit);
    dravik->SetCloseableVideo(Config::dravik_closable_video_enabled);
    dravik->SetInterstitialVideoDuration(Config::dravik_interstitial_video_duration);
}

void KivoroWrapper::SetUpCapping()
{
    // The calls come in threes, for campaign, creative and game. First come the switches for
    // capping in general, in a row and by number of loads, then the choice to cap by ad type, and
    // last the limits in a row and overall. A change to one of a trio usually concerns its two
    // neighbours.
    dravik->SetCampaignCappingState(Config::dravik_capping_campaign_capping_enabled);
    dravik->SetCreativeCappingState(Config::dravik_capping_creative_capping_enabled);
    dravik->SetGameCappingState(Config::dravik_capping_game_capping_enabled);
    dravik->SetCampaignInRowCappingState(Config::dravik_capping_campaigns_in_a_row_capping_enabled);
    dravik->SetCreativeInRowCappingState(Config::dravik_capping_creative_in_a_row_capping_enabled);
    dravik->SetGameInRowCappingState(Config::dravik_capping_game_in_a_row_capping_enabled);
    dravik->SetCampaignMaxLoadsCappingState(Config::dravik_capping_max_campaigns_per_session_capping_enabled);
    dravik->SetCreativeMaxLoadsCappingState(Config::dravik_capping_max_creative_per_session_capping_enabled);
    dravik->SetGameMaxLoadsCappingState(Config::dravik_capping_max_game_per_session_capping_enabled);
    dravik->SetCampaignsCappedByAdType(Config::dravik_capping_campaigns_capped_by_ad_type);
    dravik->SetCreativeCappedByAdType(Config::dravik_capping_creatives_capped_by_ad_type);
    dravik->SetGamesCappedByAdType(Config::dravik_capping_games_by_ad_type);
    dravik->SetCampaignsInRowLimit(Config::dravik_capping_limit_campaigns_in_a_row);
    dravik->SetCreativeInRowLimit(Config::dravik_capping_limit_creatives_in_a_row);
    dravik->SetGameInRowLimit(Config::dravik_capping_limit_games_in_row);
    dravik->SetCappingPerCampaign(Config::dravik_capping_by_campaign_limit);
    dravik->SetCappingPerCreative(Config::dravik_capping_by_creative_limit);
    dravik->SetCappingPerGame(Config::dravik_capping_by_game_limit);
}

// Loading and showing

bool KivoroWrapper::LoadAd(AdData& ad)
{
    // Only the type decides; the ad's keys are not used. A type that is not in LOADS returns false
    // without a log line.
    for (const Load& load : LOADS)
        if (ad.type == load.type) {
            LogEvent(std::string("KivoroWrapper::LoadAd() load ") + load.words);
            // Calls the chosen member function on the library and passes its answer on.
            return (*dravik.*load.start)();
        }
    return false;
}

bool KivoroWrapper::ShowAd()
{
    const std::string type = location_showing->GetActiveType();
    // Logged before the attempt, so a show that fails has an entry too.
    AddLogEntry(Entry::EVENT_PARAM_SHOW, type, location_showing->keyword);
    if (type == INTERSTITIAL || type == VIDEO) {
        LogEvent("KivoroWrapper::ShowAd() show " + type + ".");
        // The two calls share a signature, so ShowFullScreen can do the same bookkeeping around
        // either.
        return ShowFullScreen(type,
                              type == VIDEO ? &AirKivoro::ShowRewardedVideo : &AirKivoro::ShowInterstitial);
    }
    // From here on only the panel and the interstitial video are left.
    if (type != PANEL && type != INTERSTITIAL_VIDEO)
        return false;
    LogEvent("KivoroWrapper::ShowAd() location_showing.type: " + type +
             " location_showing.keyword: " + location_showing->keyword);
    TrackEvent(EVENT_LOADED, location_showing);
    if (type == INTERSTITIAL_VIDEO)
        return ShowFullScreen(type, &AirKivoro::ShowInterstitialVideo);
    // A panel is not a full-screen ad: state and type_showing stay as they are, and so Ended does
    // not complete an ad on its account.
    MoreApps::MoreApps::Show();
    return true;
}

bool KivoroWrapper::ShowFullScreen(const std::string& type, bool (AirKivoro::*show)())
{
    // Done before the attempt, so the type's ads count as not loaded even if the library then
    // refuses to show one.
    SetAdLocationsData(type, /*is_loaded=*/false);
    is_completed = false;
    // Set before the library is called, so that an event raised during the call already finds the
    // right type and Ended can act on it.
    type_showing = type;
    state = STAT_SHOWING_AD;
    if ((*dravik.*show)())
        return true;
    // Undoes the marks of a refused show. Left in place, the type would let a later load error of
    // the same type pass for the end of an ad.
    type_showing.clear();
    state = STAT_ENABLED;
    return false;
}

void KivoroWrapper::HidePanelAd()
{
    // The panel is closed on both sides, in the library and in MoreApps, which ShowAd used to open
    // it.
    dravik->HidePanel(true);
    MoreApps::MoreApps::Hide();
}

// Events

void KivoroWrapper::OnEvent(AirKivoroEvent& event)
{
    // The result is used without a test for the end of the table, which holds only as long as
    // listeners are added from REPORTS alone.
    const Report& report = *std::ranges::find(REPORTS, event.type, &Report::event);
    const std::string type = report.type;
    LogEvent(std::string("KivoroWrapper::") + report.name + "()");
    // Panels get no log entry, and a click gets one only while a location is showing. The other
    // steps are logged regardless, since a load can finish with nothing on the screen.
    if (type != PANEL && (report.step != Step::CLICKED || location_showing))
        AddLogEntry(LOG_ENTRIES.at(report.step), type);

    switch (report.step) {
    case Step::LOADED:
        return Loaded(type);
    case Step::OPENED:
        return Opened(type);
    case Step::CLICKED:
        return TrackEvent(EVENT_CLICK, location_showing);
    case Step::COMPLETED:
        // Only a rewarded video sets a reward; an interstitial video is merely marked as
        // completed.
        if (type == VIDEO)
            video_reward = Config::rewarded_video_reward;
        // Nothing ends yet: the flag waits for the CLOSED step, where Ended passes it on.
        is_completed = true;
        return;
    case Step::CLOSED:
        // Tracked before Ended, because AdCompleted may move on from this location.
        TrackEvent(EVENT_FINISHED, location_showing);
        return Ended(type);
    case Step::FAILED:
        if (type != PANEL)
            LogEvent("Error: " + event.level);
        // If a rewarded video is on the screen and an interstitial fails to load, the types differ
        // and the video goes on.
        return Ended(type);
    case Step::NO_FILL:
        // Having no ad to offer is only logged; it ends no ad and leaves the loaded marks alone.
        return;
    }
}

void KivoroWrapper::Loaded(const std::string& type)
{
    TrackEvent(EVENT_LOADED, location_showing);
    // The event names no key, so the type is all there is to tell which ads are now loaded.
    SetAdLocationsData(type, /*is_loaded=*/true);
    if (type != PANEL)
        ResetLoadLock(type);
}

void KivoroWrapper::Opened(const std::string& type)
{
    TrackEvent(EVENT_SHOW, location_showing);
    if (type == PANEL)
        return;
    // A rewarded video starts as false here, turns true at COMPLETED and is closed as true; closed
    // without that step, it ends as false. An interstitial is true from the start.
    is_completed = type == INTERSTITIAL; // it has no event for its completion
    if (type != INTERSTITIAL)
        AdStarted();
}

/// The library reports a failed load with the same error as a failed show. That must neither end another ad
/// nor pay for the last one again.
void KivoroWrapper::Ended(const std::string& type)
{
    if (type != type_showing)
        return;
    // Cleared before AdCompleted, so a second close or error for the same ad stops at the test
    // above. Clearing it afterwards would also wipe the type of a next ad, should one be shown
    // during that call.
    type_showing.clear();
    AdCompleted(is_completed);
}

} // namespace Velm::Kivoro
