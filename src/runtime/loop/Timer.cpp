#include "runtime/loop/Timer.h"

#include "runtime/loop/Clock.h"

#include <map>
#include <ranges>

namespace Runtime::Timers
{

namespace
{

struct Timer
{
    Callback<> callback;
    Ref<Object> owner;
};

std::multimap<double, Timer> timers; // ordered by due time, then by when they were started

// Sixtieths of a second don't add up exactly, but 30 beats must count as half a second.
constexpr double ROUNDING = 0.001;

} // namespace

void After(double milliseconds, const Callback<>& callback)
{
    const double delay = milliseconds > 0 ? milliseconds : 0; // NaN means no delay
    timers.emplace(Clock::Milliseconds() + delay, Timer{callback, callback.Owner()});
}

void Update()
{
    // Collect the due timers first, so that a timer started by a callback waits for a later beat.
    std::multimap<double, Timer> due;
    const double now = Clock::Milliseconds() + ROUNDING;
    while (!timers.empty() && timers.begin()->first <= now)
        due.insert(due.end(), timers.extract(timers.begin()));
    for (const Timer& timer : std::views::values(due))
        Guarded([&] { timer.callback(); });
}

void Reset()
{
    std::multimap<double, Timer>().swap(timers);
}

} // namespace Runtime::Timers
