/*
 * Builds a tracker address from an action, the ids, the variant type and the platform, and sends
 * it as a hit; both public calls differ only in the action name that they pass to Send.
 */
#include "promo/MoreApps/StatsTracker.h"

#include "core/Debugging/ErrorLog.h"
#include "telemetry/ServiceIntegrations/Hit.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

namespace Velm::Quibbo::MoreApps
{

using namespace Runtime;

namespace
{

void Send(const std::string& action, int target_id, int data_id, const std::string& type)
{
    if (!Text::IsWebAddress(StatsTracker::tracker_url))
        return;
    // tracker_url must bring no query of its own, since the ? is added here. data_id goes out as
    // quibbo_app_id.
    const std::string address = StatsTracker::tracker_url + "?action=" + action +
                                "&target_id=" + Numbers::ToText(target_id) +
                                "&quibbo_app_id=" + Numbers::ToText(data_id) + "&type=" + type +
                                "&platform=" + StatsTracker::platform;
    ErrorLog::Trace("Calling URL: " + address);
    SendHit(address);
}

} // namespace

void StatsTracker::TrackPromoItemView(int target_id, int data_id, const std::string& type)
{
    Send("track_quibbo_item_view", target_id, data_id, type);
}

void StatsTracker::TrackPromoItemClick(int target_id, int data_id, const std::string& type)
{
    Send("track_quibbo_item_click", target_id, data_id, type);
}

} // namespace Velm::Quibbo::MoreApps
