#pragma once

#include <cstdint>

namespace Runtime
{

/// A moment on the local calendar.
struct LocalTime
{
    int year = 1970;
    int month = 1; // 1 to 12
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int weekday = 4; // 0 is Sunday
};

/// The program's clocks. Under the simulated clock they move with the beats alone, from a fixed date, and the
/// local calendar is that of UTC.
namespace Clock
{

double Milliseconds();     // since the program's start
double UnixMilliseconds(); // since 1970, UTC
LocalTime Local();
LocalTime Local(double unix_milliseconds);
/// Milliseconds since 1970. Parts beyond their range count on: day 0 is the last of the month before. The
/// weekday is not looked at.
double FromLocal(const LocalTime& time);

/// Sets the simulated clock going: it stands still until `Advance`.
void Simulate(double unix_milliseconds_at_start = 1'700'000'000'000.0);
bool IsSimulated();
void Advance(double milliseconds);
void Reset(); // the real clocks again

} // namespace Clock
} // namespace Runtime
