#pragma once

#include "ads/Notifications/Notification.h"

#include "runtime/base/Ref.h"

#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

class AirKivoro;

/// The notifications of one branch. When the player leaves the branch, all pending notifications on the
/// device are cancelled and the branch's own are scheduled again.
class NotificationsController : public Runtime::Object
{
public:
    /// Throws on a device without the maker's native library.
    NotificationsController();

    void AddNotification(const Notification& notification);
    std::optional<Notification> GetNoticationByKeyword(const std::string& keyword) const;
    std::optional<Notification> GetNoticationById(int id) const;
    bool RemoveNotificationByKeyword(const std::string& keyword);
    bool RemoveNotificationById(int id);
    void ClearNotifications();

    void SetNotificationsOnExit();

    std::vector<Notification> notification_list;
    std::string tracker_path;
    std::string tracker_prefix;
    std::string ga_id;
    std::vector<std::string> geo_filter = {"US"}; // countries where nothing is scheduled

protected:
    ~NotificationsController() override;

private:
    void Schedule(const std::string& keyword, int delay);

    Runtime::Ref<AirKivoro> kivo_native;
};

} // namespace Velm::Kivoro
