#include "drive/Session.h"

#include "runtime/base/Error.h"
#include "runtime/loop/Clock.h"

#include <cmath>
#include <cstdio>

namespace Drive
{

using namespace Runtime;

namespace
{

/// Beats from one drawing to the next. Drawing takes most of the time; this is enough to measure it.
constexpr size_t DRAWING = 6;

} // namespace

Session::Session(const ApplicationSettings& settings, const std::string& out)
    : out(out)
{
    SetLogHook([this](std::string_view line) {
        log.emplace_back(line);
        std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
    });
    application = Make<Application>(settings);
}

Session::~Session()
{
    SetLogHook(nullptr);
}

void Session::Beat(double seconds)
{
    if (interrupted)
        throw Error("interrupted");
    if (application->IsExiting())
        throw Error("the hub has closed itself");
    application->Beat(seconds, draws_all || figures.Beats() % DRAWING == 0);
    figures.Add(application->LastCost());
}

void Session::Pass(double seconds)
{
    for (int beats = int(std::lround(seconds / BEAT)); beats > 0; beats--)
        Beat();
}

bool Session::Await(const std::function<bool()>& condition, double seconds)
{
    for (double passed = 0; !condition(); passed += BEAT) {
        if (passed >= seconds)
            return false;
        Beat();
    }
    return true;
}

void Session::SkipDate(double seconds)
{
    const double since_start = Clock::Milliseconds();
    Clock::Simulate(Clock::UnixMilliseconds() - since_start + seconds * 1000);
    Clock::Advance(since_start);
}

bool Session::ReadLogUpTo(const std::string& text)
{
    while (unread_line < log.size())
        if (log[unread_line++].find(text) != std::string::npos)
            return true;
    return false;
}

} // namespace Drive
