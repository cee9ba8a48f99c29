/*
 * Tells the time either from the system's clocks or from a simulation that stands still between
 * calls of `Advance`. Each function that reads or converts time consults the shared `simulation`,
 * so switching it changes them all at once.
 */
#include "runtime/loop/Clock.h"

#include <chrono>
#include <cmath>
#include <ctime>

namespace Runtime::Clock
{

namespace
{

using Milli = std::chrono::duration<double, std::milli>;

const std::chrono::steady_clock::time_point PROGRAM_START = std::chrono::steady_clock::now();

struct Simulation
{
    bool is_on = false;
    double unix_start = 0;
    double passed = 0;
} simulation;

} // namespace

double Milliseconds()
{
    return simulation.is_on ? simulation.passed
                            : Milli(std::chrono::steady_clock::now() - PROGRAM_START).count();
}

double UnixMilliseconds()
{
    return simulation.is_on ? simulation.unix_start + simulation.passed
                            : Milli(std::chrono::system_clock::now().time_since_epoch()).count();
}

LocalTime Local()
{
    return Local(UnixMilliseconds());
}

LocalTime Local(double unix_milliseconds)
{
    constexpr double FARTHEST = 1e17; // beyond any real date; stored times are untrusted
    // Written as a negation so that NaN, which fails every comparison, is turned away too.
    if (!(std::abs(unix_milliseconds) < FARTHEST))
        return {};
    // Rounds down also before 1970: -1 ms becomes second -1, the last one of 1969 in UTC, where
    // plain truncation would give second 0.
    const auto seconds = time_t(std::floor(unix_milliseconds / 1000));
    tm parts{};
    if (!(simulation.is_on ? gmtime_r(&seconds, &parts) : localtime_r(&seconds, &parts)))
        return {};
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour,
            parts.tm_min,         parts.tm_sec,     parts.tm_wday};
}

double FromLocal(const LocalTime& time)
{
    tm parts{};
    parts.tm_year = time.year - 1900;
    parts.tm_mon = time.month - 1;
    parts.tm_mday = time.day;
    parts.tm_hour = time.hour;
    parts.tm_min = time.minute;
    parts.tm_sec = time.second;
    // Lets `mktime` find out whether daylight saving time applies, which `LocalTime` doesn't tell.
    parts.tm_isdst = -1;
    return double(simulation.is_on ? timegm(&parts) : mktime(&parts)) * 1000;
}

void Simulate(double unix_milliseconds_at_start)
{
    // Replaces the whole record, so a repeated call starts again at 0 passed milliseconds.
    simulation = {true, unix_milliseconds_at_start, 0};
}

bool IsSimulated()
{
    return simulation.is_on;
}

void Advance(double milliseconds)
{
    simulation.passed += milliseconds;
}

void Reset()
{
    simulation = {};
}

} // namespace Runtime::Clock
