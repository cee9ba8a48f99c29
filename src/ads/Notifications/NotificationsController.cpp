/*
 * Keeps the reminders of a branch in a list and hands two of them to the device when the player
 * leaves. The lookups and removals share two templates and differ only in the predicate that they
 * pass. SetNotificationsOnExit cancels first and then schedules by keyword, so a reminder reaches
 * the device only if it was added under one of the two keywords used there.
 */
#include "ads/Notifications/NotificationsController.h"

#include "ads/AirKivoro.h"
#include "ads/Notifications/NotificationUtils.h"
#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "promo/MoreApps/AppsData.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/base/Text.h"
#include "runtime/loop/Clock.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr int DAY = 24 * 60 * 60; // seconds

/// Seconds until 18:00 on the next day on which new games come, today included.
int UntilNewGames()
{
    constexpr int WEEK = 7, HOUR = 18;
    const int day = Quibbo::MoreApps::AppsData::list.new_app_day;
    LocalTime then = Clock::Local();
    // With day 5, weekday 3 adds 2 days, and weekday 6 adds 5 - 6 + 7 = 6.
    then.day += day - then.weekday + (then.weekday <= day ? 0 : WEEK);
    then.hour = HOUR;
    then.minute = then.second = 0;
    return int((Clock::FromLocal(then) - Clock::UnixMilliseconds()) / 1000);
}

// The predicate holds a reference to the keyword, so it must not outlive the caller's string.
auto HasKeyword(const std::string& keyword)
{
    return [&keyword](const Notification& each) { return each.Keyword == keyword; };
}
auto HasId(int id)
{
    return [id](const Notification& each) { return each.Id == id; };
}

// Returns a copy of the first match, which later changes to the list don't touch.
template <class Is>
std::optional<Notification> Get(const std::vector<Notification>& list, const Is& is)
{
    const auto found = std::find_if(list.begin(), list.end(), is);
    return found == list.end() ? std::nullopt : std::optional(*found);
}

// Takes out the first match only. Others with the same keyword or id stay, and a second call is
// needed for them.
template <class Is>
bool Remove(std::vector<Notification>& list, const Is& is)
{
    const auto found = std::find_if(list.begin(), list.end(), is);
    if (found == list.end())
        return false;
    list.erase(found);
    return true;
}

} // namespace

NotificationsController::NotificationsController()
    : tracker_path(Text::Replace(Config::stats_tracker_path, "*num*", StatsTrackerV2::rand_str))
    , tracker_prefix(StatsTrackerV2::GetMessagePrefix())
    , kivo_native(AirKivoro::GetInstance())
{
}

NotificationsController::~NotificationsController() = default;

// Duplicates are accepted; the one added earliest wins in the lookups.
void NotificationsController::AddNotification(const Notification& notification)
{
    notification_list.push_back(notification);
}

std::optional<Notification> NotificationsController::GetNoticationByKeyword(const std::string& keyword) const
{
    return Get(notification_list, HasKeyword(keyword));
}

std::optional<Notification> NotificationsController::GetNoticationById(int id) const
{
    return Get(notification_list, HasId(id));
}

bool NotificationsController::RemoveNotificationByKeyword(const std::string& keyword)
{
    return Remove(notification_list, HasKeyword(keyword));
}

bool NotificationsController::RemoveNotificationById(int id)
{
    return Remove(notification_list, HasId(id));
}

void NotificationsController::ClearNotifications()
{
    notification_list.clear();
}

void NotificationsController::SetNotificationsOnExit()
{
    if (Config::platform_name == "ios" || Config::platform_name == "web")
        return;
    // This comes before the country check, so that reminders still pending on the device go away
    // in a filtered country too.
    kivo_native->CancelAllNotifations();
    if (std::find(geo_filter.begin(), geo_filter.end(), Config::country) != geo_filter.end())
        return;
    Schedule(NotificationUtils::KEYWORD_APP_UPDATE, DAY);
    Schedule(NotificationUtils::KEYWORD_QUIBBO_WEEKLY, UntilNewGames());
}

void NotificationsController::Schedule(const std::string& keyword, int delay)
{
    // A keyword without a notification is skipped. The id comes from the keyword table, not from
    // the notification's own Id.
    if (const std::optional<Notification> notification = GetNoticationByKeyword(keyword))
        kivo_native->ScheduleNotification(NotificationUtils::GetIdByKeyword(keyword), notification->Title,
                                          notification->Message, delay, ga_id, SavedData::player_id,
                                          tracker_path, tracker_prefix, true);
}

} // namespace Velm::Kivoro
