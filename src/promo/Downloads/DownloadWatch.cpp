/*
 * Measures how long a download has run and how long its percentage has stood still. `Start` sets
 * the clock and rearms the warning, `Update` compares each percentage with the last, and `Track`
 * reports the elapsed time.
 */
#include "promo/Downloads/DownloadWatch.h"

#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"
#include "promo/MoreApps/Analytics.h"

#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{
constexpr double STALL_TIME = 10; // seconds
}

DownloadWatch::DownloadWatch(std::string event_prefix, std::string log_name)
    : event_prefix(std::move(event_prefix))
    , log_name(std::move(log_name))
{
}

void DownloadWatch::Start(const std::string& new_description)
{
    description = new_description;
    download_started_time = Clock::Milliseconds();
    has_warned = false;
}

void DownloadWatch::Update(double percent, double dt)
{
    // The exchange stores the new percentage and yields the old one, so an equal value adds `dt`
    // and a different one restarts the count.
    progress_time = std::exchange(current_progress, percent) == percent ? progress_time + dt : 0;
    // The flag is set only past the limit, as the first test short-circuits. Later stalls then
    // return here until `Start` clears it.
    if (progress_time <= STALL_TIME || std::exchange(has_warned, true))
        return;
    ErrorLog::Trace(log_name + ". CheckProgress. Download freeze");
    GlobalMessage::Show(Promo::TEXT_SLOW_LOAD);
    Track("download freezes");
}

void DownloadWatch::Track(const std::string& outcome) const
{
    // Rounds up to whole seconds: 2100 ms is sent as 3.
    MoreApps::TrackHubEvent(event_prefix + " " + outcome, description, "Download time",
                            std::ceil((Clock::Milliseconds() - download_started_time) / 1000));
}

} // namespace Velm::Quibbo
