/*
 * Holds the application that a script drives and lets its time pass. Pass and Await both advance
 * through Beat, which stops the script if the application is closing, decides whether to draw, and
 * records the cost. A log hook gathers lines in unread_log until ReadLogUpTo consumes them or
 * ForgetLog drops them.
 */
#include "drive/Session.h"

#include "runtime/base/Error.h"
#include "runtime/loop/Clock.h"
#include "runtime/loop/ExitSignals.h"

#include <cmath>
#include <cstdio>

namespace Drive
{

using namespace Runtime;

Session::Session(const ApplicationSettings& settings, const std::string& out)
    : out(out)
{
    // Set before the application is made, so that lines logged while it starts are kept too.
    SetLogHook([this](std::string_view line) {
        unread_log.emplace_back(line);
        errors += line.find("Error") != line.npos;
        std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
    });
    application = Make<Application>(settings);
}

Session::~Session()
{
    // The hook uses unread_log, which is destroyed before the application, so it has to be gone by
    // then.
    SetLogHook(nullptr);
}

void Session::Beat(double seconds)
{
    if (ExitSignals::HasCome()) {
        application->Exit(); // saves, as the hub does
        throw Error("interrupted");
    }
    if (application->IsExiting())
        throw Error("the hub has closed itself");
    // With a period of 6, beats 0, 6, 12 and so on are drawn.
    application->Beat(seconds, draws_all || figures.Beats() % drawing_period == 0);
    figures.Add(application->LastCost());
}

void Session::Pass(double seconds)
{
    // Rounds to the nearest beat, so 0.5 s is 30 beats even if the division comes out slightly
    // below.
    for (int beats = int(std::lround(seconds / BEAT)); beats > 0; beats--)
        Beat();
}

bool Session::Await(const std::function<bool()>& condition, double seconds)
{
    // The condition is tested before the first beat and again after the last, so 0 seconds tests
    // it once without a beat.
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
    // Starts the clock earlier by the time already passed, then advances it by that time. After 5
    // s, a skip of 60 s starts it 55 s after the present date, and the 5 s bring it to 60.
    Clock::Simulate(Clock::UnixMilliseconds() - since_start + seconds * 1000);
    Clock::Advance(since_start);
}

bool Session::ReadLogUpTo(const std::string& text)
{
    while (!unread_log.empty()) {
        const bool is_found = unread_log.front().find(text) != std::string::npos;
        // Removes the matching line as well, so the next call goes on with the line after it.
        unread_log.pop_front();
        if (is_found)
            return true;
    }
    return false;
}

} // namespace Drive
