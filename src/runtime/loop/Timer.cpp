#include "runtime/loop/Timer.h"

#include "runtime/loop/Clock.h"

#include <map>

namespace Runtime::Timers
{

namespace
{

struct Timer
{
    Callback<> callback;
    Ref<Object> owner;
};

std::multimap<double, Timer> timers; // by the time when they are due, then in order of their start

// Sixtieths of a second don't add up exactly: 30 beats are half a second all the same.
constexpr double ROUNDING = 0.001;

} // namespace

void After(double milliseconds, const Callback<>& callback)
{
    const double delay = milliseconds > 0 ? milliseconds : 0; // not-a-number is at once
    timers.emplace(Clock::Milliseconds() + delay, Timer{callback, callback.Owner()});
}

void Update()
{
    // Taken out first: what a timer starts is for a later beat, however short it is.
    std::multimap<double, Timer> due;
    const double now = Clock::Milliseconds() + ROUNDING;
    while (!timers.empty() && timers.begin()->first <= now)
        due.insert(due.end(), timers.extract(timers.begin()));
    for (const auto& [time, timer] : due)
        Guarded([&] { timer.callback(); });
}

void Reset()
{
    std::multimap<double, Timer>().swap(timers);
}

} // namespace Runtime::Timers
