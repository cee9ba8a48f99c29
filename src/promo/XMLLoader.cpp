/*
 * Fetches a document through `DataLoader` and starts it again when an attempt runs too long or
 * fails. Each attempt goes through `LoadRequest`, which stamps the time that `TakeProgress` later
 * measures from. A failure starts another attempt while `repeats_left` is positive, and otherwise
 * goes to the base class.
 */
#include "promo/XMLLoader.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double LONGEST_ATTEMPT = 120'000; // milliseconds
}

std::string XMLLoader::AddressOf(const std::string& url) const
{
    return (full_url ? "" : QuibboConfig::base_url) + url +
           (rand ? "&rand=" + Numbers::ToText(Runtime::Random::Next()) : "");
}

void XMLLoader::Trace(const Request& asked) const
{
    ErrorLog::Trace("XMLLoader.Load URL: " + asked.address);
}

void XMLLoader::LoadRequest()
{
    // Stamped anew for each attempt; with the old time, the next progress report would restart the
    // load again.
    last_time = Clock::Milliseconds();
    DataLoader::LoadRequest();
}

void XMLLoader::TakeProgress(const Request& answer)
{
    DataLoader::TakeProgress(answer);
    if (Clock::Milliseconds() - last_time <= LONGEST_ATTEMPT)
        return;
    LoadRequest();
    GlobalMessage::Show(Promo::TEXT_SLOW_LOAD);
}

void XMLLoader::TakeFailure(const Request& answer)
{
    ErrorLog::Report("LoaderController load error: " + answer.ErrorText() + ", url: " + answer.address);
    repeats_left > 0 ? LoadRequest() : DataLoader::TakeFailure(answer);
}

} // namespace Velm::Kivoro
