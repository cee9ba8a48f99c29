#include "telemetry/StatsTrackerV2.h"

namespace Velm
{

std::string StatsTrackerV2::GetMessagePrefix()
{
    return "uid=" + user_id + ";sid=" + session_id + ";v=" + TRACKER_VERSION;
}

} // namespace Velm
