/*
 * Forwards each request to the native library by function name and turns the library's status
 * reports into typed events. One shared object, made on the first GetInstance, owns the connection
 * and the listeners. Most methods go through Ask, which reduces the answer to a flag; what happens
 * later comes back through StatusEvent, which looks the code up in STATUSES and calls the
 * listeners registered with On for that type. Settings are passed on and not remembered here, so
 * add listeners before making a request whose outcome matters.
 */
#include "ads/AirKivoro.h"

#include "runtime/base/Text.h"
#include "runtime/loop/Clock.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// AirKivoroLibrary registers under this same id, so the two strings have to stay equal.
constexpr const char* EXTENSION_ID = "com.kivoro.ane.AirKivoro";

// Holds the one shared object. As a local static it is set up on first use, so it does not depend
// on the order in which other globals are initialised.
Ref<AirKivoro>& Instance()
{
    static Ref<AirKivoro> instance;
    return instance;
}

struct Status
{
    const char* code;
    const char* type;
};
// Pairs each library code with the event type that listeners use. No code is contained in another,
// so the order of the rows does not affect which one matches. A new code needs a row here, or
// StatusEvent drops its reports.
constexpr Status STATUSES[] = {
    {AirKivoro::EXT_RESULT_INTERSTITIAL_LOADED, AirKivoroEvent::INTERSTITIAL_LOADED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_OPENED, AirKivoroEvent::INTERSTITIAL_OPENED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_CLICKED, AirKivoroEvent::INTERSTITIAL_CLICKED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_CLOSED, AirKivoroEvent::INTERSTITIAL_CLOSED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_NOFILL, AirKivoroEvent::INTERSTITIAL_NOFILL},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_ERROR, AirKivoroEvent::INTERSTITIAL_ERROR},
    {AirKivoro::EXT_RESULT_REWARDED_VIDEO_LOADED, AirKivoroEvent::REWARDED_VIDEO_LOADED},
    {AirKivoro::EXT_RESULT_REWARDED_VIDEO_OPENED, AirKivoroEvent::REWARDED_VIDEO_OPENED},
    {AirKivoro::EXT_RESULT_REWARDED_VIDEO_CLOSED, AirKivoroEvent::REWARDED_VIDEO_CLOSED},
    {AirKivoro::EXT_RESULT_REWARDED_VIDEO_COMPLETED, AirKivoroEvent::REWARDED_VIDEO_COMPLETED},
    {AirKivoro::EXT_RESULT_REWARDED_VIDEO_CLICKED, AirKivoroEvent::REWARDED_VIDEO_CLICKED},
    {AirKivoro::EXT_RESULT_REWARDED_VIDEO_NOFILL, AirKivoroEvent::REWARDED_VIDEO_NOFILL},
    {AirKivoro::EXT_RESULT_REWARDED_VIDEO_ERROR, AirKivoroEvent::REWARDED_VIDEO_ERROR},
    {AirKivoro::EXT_RESULT_PLAYABLE_LOADED, AirKivoroEvent::PLAYABLE_LOADED},
    {AirKivoro::EXT_RESULT_PLAYABLE_NOFILL, AirKivoroEvent::PLAYABLE_NOFILL},
    {AirKivoro::EXT_RESULT_PLAYABLE_ERROR, AirKivoroEvent::PLAYABLE_ERROR},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_VIDEO_LOADED, AirKivoroEvent::INTERSTITIAL_VIDEO_LOADED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_VIDEO_OPENED, AirKivoroEvent::INTERSTITIAL_VIDEO_OPENED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_VIDEO_CLOSED, AirKivoroEvent::INTERSTITIAL_VIDEO_CLOSED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_VIDEO_COMPLETED, AirKivoroEvent::INTERSTITIAL_VIDEO_COMPLETED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_VIDEO_CLICKED, AirKivoroEvent::INTERSTITIAL_VIDEO_CLICKED},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_VIDEO_NOFILL, AirKivoroEvent::INTERSTITIAL_VIDEO_NOFILL},
    {AirKivoro::EXT_RESULT_INTERSTITIAL_VIDEO_ERROR, AirKivoroEvent::INTERSTITIAL_VIDEO_ERROR},
    {AirKivoro::EXT_RESULT_PANEL_LOADED, AirKivoroEvent::PANEL_LOADED},
    {AirKivoro::EXT_RESULT_PANEL_SHOW, AirKivoroEvent::PANEL_SHOW},
    {AirKivoro::EXT_RESULT_PANEL_CLICK, AirKivoroEvent::PANEL_CLICK},
    {AirKivoro::EXT_RESULT_PANEL_NOFILL, AirKivoroEvent::PANEL_NOFILL},
    {AirKivoro::EXT_RESULT_PANEL_ERROR, AirKivoroEvent::PANEL_ERROR},
};

} // namespace

Ref<AirKivoro> AirKivoro::GetInstance()
{
    // If the constructor throws, nothing is stored, and the next call tries again from the start.
    if (!Instance())
        Instance() = Make<AirKivoro>();
    return Instance();
}

// Listeners belong to the dropped object, so they have to be added again on the one that the next
// GetInstance makes.
void AirKivoro::Reset()
{
    Instance() = nullptr;
}

AirKivoro::AirKivoro()
    : ext_context(Extension::Open(EXTENSION_ID))
{
    // GetInstance stores the object only after it has been constructed, so the holder is still
    // empty on the regular path. It is filled only when a second object is being made beside the
    // shared one.
    if (Instance())
        throw Error("AirKivoro access instance by calling getInstance()");
    // This check has to come before the context is used to subscribe below.
    if (!ext_context)
        throw Error("AirKivoro ext_context was not created");
    ext_context->on_status.Add(this, &AirKivoro::StatusEvent);
}

void AirKivoro::StatusEvent(const std::string& code, const std::string& level)
{
    // The code is searched for inside the reported text, so a report may carry more text around
    // it.
    const auto status = std::find_if(std::begin(STATUSES), std::end(STATUSES), [&](const Status& each) {
        return code.find(each.code) != std::string::npos;
    });
    // Unknown reports are ignored without an event.
    if (status == std::end(STATUSES))
        return;
    AirKivoroEvent event;
    event.type = status->type;
    // Listeners get the constant from the table, not the full text that was reported.
    event.code = status->code;
    event.level = level;
    // On creates an empty signal for a type nobody has asked for, so an event without listeners is
    // harmless.
    On(event.type)(event);
}

// Common path of the calls that answer yes or no. The function name has to match the library's
// spelling exactly, since AirKivoroLibrary compares it as text and answers false to names it does
// not handle.
bool AirKivoro::Ask(const std::string& function, const std::vector<Value>& arguments)
{
    return ext_context->Call(function, arguments).Flag();
}

bool AirKivoro::IsInstalled(const std::string& bundle_id)
{
    return Ask("IsInstalled", {bundle_id});
}

bool AirKivoro::SetDebugMode(bool on)
{
    return Ask("SetDebugMode", {on});
}

Value AirKivoro::Print(const std::string& tag, const std::string& message)
{
    return ext_context->Call("Print", {tag, message});
}

// Notifications

bool AirKivoro::ScheduleNotification(int id, const std::string& title, const std::string& message, int time,
                                     const std::string& ga_id, const std::string& cid,
                                     const std::string& tracker_path, const std::string& tracker_prefix,
                                     bool reschedule)
{
    // The library reads arguments by position, with the delay third and the id fourth, unlike this
    // method's own parameter order. AirKivoroLibrary refuses a delay of zero or less.
    return Ask("ScheduleNotification", {title, message, reschedule ? ConfirmedTime(time) : time, id, ga_id,
                                        cid, tracker_path, tracker_prefix});
}

// Works out the local hour at which the delay ends and adds twelve hours if that hour is outside
// the daytime window. At 20 o'clock, 7200 seconds lead to hour 22, so the result is 7200 + 43200 =
// 50400 seconds, which ends at 10 the next morning.
int AirKivoro::ConfirmedTime(int seconds)
{
    // HOUR is in seconds, but DAY is in hours.
    constexpr int HOUR = 3600, DAY = 24;
    int hour = int(Clock::Local().hour + double(seconds) / HOUR);
    // Whole days do not change the hour of the day. At 10 o'clock, 180000 seconds are 50 hours: 60
    // less two days is 12, so the delay stays as it is.
    if (const int days = seconds / HOUR / DAY; days > 0)
        hour -= days * DAY;
    // What is left is below 48, so taking off one day is enough. Exactly 24 stays and counts as
    // night, just as 0 would.
    if (hour > DAY)
        hour -= DAY;
    if (AM_LIMIT < hour && hour < PM_LIMIT)
        return seconds;
    // From the evening limit to the next morning's limit is 9 + 24 - 21 = 12 hours.
    return seconds + (AM_LIMIT + DAY - PM_LIMIT) * HOUR;
}

int AirKivoro::GetNotificationID()
{
    // AirKivoroLibrary answers -1, meaning that no notification has opened the program.
    return int(ext_context->Call("GetNotificationID").Whole());
}

int AirKivoro::GetActiveNotificationCount()
{
    return int(ext_context->Call("GetActiveNotificationCount").Whole());
}

std::vector<std::string> AirKivoro::GetActiveNotificationList()
{
    // The library sends the ids as one text joined by commas.
    return Text::Split(ext_context->Call("GetActiveNotificationList").Text(), ",");
}

bool AirKivoro::CancelAllNotifations()
{
    return Ask("CancelAllNotifications");
}

bool AirKivoro::CancelNotificationById(int id)
{
    // AirKivoroLibrary answers true only if a notification with this id was still pending.
    return Ask("CancelNotificationById", {id});
}

// Ads

bool AirKivoro::SetConfigUrl(const std::string& config_url)
{
    return Ask("SetConfigUrl", {config_url});
}

bool AirKivoro::InitDravik()
{
    return Ask("InitDravik");
}

bool AirKivoro::SetGoogleAnalyticsId(const std::string& google_analytics_id)
{
    return Ask("SetGoogleAnalyticsId", {google_analytics_id});
}

// The flag only answers the call itself. Whether an ad came is told later by the loaded, nofill or
// error event, and the other load methods work the same way with the events of their own kind.
bool AirKivoro::LoadInterstitial()
{
    return Ask("LoadInterstitial");
}

bool AirKivoro::LoadInterstitialVideo()
{
    return Ask("LoadInterstitialVideo");
}

bool AirKivoro::LoadRewardedVideo()
{
    return Ask("LoadRewardedVideo");
}

bool AirKivoro::LoadPlayable()
{
    return Ask("LoadPlayable");
}

bool AirKivoro::LoadPanel()
{
    return Ask("LoadPanel");
}

bool AirKivoro::ShowInterstitial()
{
    return Ask("ShowInterstitial");
}

bool AirKivoro::ShowInterstitialVideo()
{
    return Ask("ShowInterstitialVideo");
}

bool AirKivoro::ShowRewardedVideo()
{
    return Ask("ShowRewardedVideo");
}

bool AirKivoro::ShowPanel(bool animated)
{
    return Ask("ShowPanel", {animated});
}

bool AirKivoro::HidePanel(bool animated)
{
    return Ask("HidePanel", {animated});
}

bool AirKivoro::SetInterstitialVideoDuration(int duration)
{
    // The library's name for this function has no "Set" in front.
    return Ask("InterstitialVideoDuration", {duration});
}

bool AirKivoro::SetCloseableVideo(bool status)
{
    return Ask("SetCloseableVideo", {status});
}

// Playables have no show method and no opened or closed events here. This method and the next
// three instead tell the library what happened to one, passing the data on unchanged.
bool AirKivoro::PlayableCompleted(const std::string& data)
{
    return Ask("PlayableCompleted", {data});
}

bool AirKivoro::PlayableClicked(const std::string& data)
{
    return Ask("PlayableClicked", {data});
}

bool AirKivoro::PlayableRelease(const std::string& data)
{
    return Ask("PlayableRelease", {data});
}

bool AirKivoro::PlayableReportError(const std::string& data)
{
    return Ask("PlayableReportError", {data});
}

bool AirKivoro::AutoCacheInterstitial(bool status)
{
    return Ask("AutoCacheInterstitial", {status});
}

bool AirKivoro::AutoCacheInterstitialVideo(bool status)
{
    return Ask("AutoCacheInterstitialVideo", {status});
}

bool AirKivoro::AutoCacheRewardedVideo(bool status)
{
    return Ask("AutoCacheRewardedVideo", {status});
}

bool AirKivoro::AutoCachePlayable(bool status)
{
    return Ask("AutoCachePlayable", {status});
}

bool AirKivoro::AutoCachePanel(bool status)
{
    return Ask("AutoCachePanel", {status});
}

bool AirKivoro::InterstitialCacheLimit(int limit)
{
    return Ask("InterstitialCacheLimit", {limit});
}

bool AirKivoro::InterstitialVideoCacheLimit(int limit)
{
    return Ask("InterstitialVideoCacheLimit", {limit});
}

bool AirKivoro::RewardedVideoCacheLimit(int limit)
{
    return Ask("RewardedVideoCacheLimit", {limit});
}

bool AirKivoro::PlayableCacheLimit(int limit)
{
    return Ask("PlayableCacheLimit", {limit});
}

bool AirKivoro::PanelCacheLimit(int limit)
{
    return Ask("PanelCacheLimit", {limit});
}

bool AirKivoro::AutoCacheDelaySuccessTimeout(int delay)
{
    // This and the next two methods send names without "Timeout", and the delay goes out without
    // conversion.
    return Ask("AutoCacheDelaySuccess", {delay});
}

bool AirKivoro::AutoCacheDelayIdleTimeout(int delay)
{
    return Ask("AutoCacheDelayIdle", {delay});
}

bool AirKivoro::AutoCacheDelayFailedTimeout(int delay)
{
    return Ask("AutoCacheDelayFailed", {delay});
}

bool AirKivoro::ConnectionSpeedLimit(int limit)
{
    return Ask("ConnectionSpeedLimit", {limit});
}

// The methods with "State" or "CappedByAdType" in their names pass a switch, while the InRowLimit
// and CappingPer methods further down pass a number.
bool AirKivoro::SetCampaignCappingState(bool state)
{
    return Ask("SetCampaignCappingState", {state});
}

bool AirKivoro::SetCreativeCappingState(bool state)
{
    return Ask("SetCreativeCappingState", {state});
}

bool AirKivoro::SetGameCappingState(bool state)
{
    return Ask("SetGameCappingState", {state});
}

bool AirKivoro::SetCampaignInRowCappingState(bool state)
{
    return Ask("SetCampaignInRowCappingState", {state});
}

bool AirKivoro::SetCreativeInRowCappingState(bool state)
{
    return Ask("SetCreativeInRowCappingState", {state});
}

bool AirKivoro::SetGameInRowCappingState(bool state)
{
    return Ask("SetGameInRowCappingState", {state});
}

bool AirKivoro::SetCampaignMaxLoadsCappingState(bool state)
{
    return Ask("SetCampaignMaxLoadsCappingState", {state});
}

bool AirKivoro::SetCreativeMaxLoadsCappingState(bool state)
{
    return Ask("SetCreativeMaxLoadsCappingState", {state});
}

bool AirKivoro::SetGameMaxLoadsCappingState(bool state)
{
    return Ask("SetGameMaxLoadsCappingState", {state});
}

bool AirKivoro::SetCampaignsCappedByAdType(bool state)
{
    return Ask("SetCampaignsCappedByAdType", {state});
}

bool AirKivoro::SetCreativeCappedByAdType(bool state)
{
    return Ask("SetCreativeCappedByAdType", {state});
}

bool AirKivoro::SetGamesCappedByAdType(bool state)
{
    return Ask("SetGamesCappedByAdType", {state});
}

bool AirKivoro::SetCampaignsInRowLimit(int capping)
{
    return Ask("SetCampaignsInRowLimit", {capping});
}

bool AirKivoro::SetCreativeInRowLimit(int capping)
{
    return Ask("SetCreativeInRowLimit", {capping});
}

bool AirKivoro::SetGameInRowLimit(int capping)
{
    return Ask("SetGameInRowLimit", {capping});
}

bool AirKivoro::SetCappingPerCampaign(int capping)
{
    return Ask("SetCappingPerCampaign", {capping});
}

bool AirKivoro::SetCappingPerCreative(int capping)
{
    return Ask("SetCappingPerCreative", {capping});
}

bool AirKivoro::SetCappingPerGame(int capping)
{
    return Ask("SetCappingPerGame", {capping});
}

} // namespace Velm::Kivoro
