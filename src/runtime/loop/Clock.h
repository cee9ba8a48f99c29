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

/// The program's clocks. Under the simulated clock they start at a fixed date and advance only with the
/// beats, and local time is UTC.
namespace Clock
{

double Milliseconds();     // since the program's start
double UnixMilliseconds(); // since 1970, UTC
LocalTime Local();
LocalTime Local(double unix_milliseconds);
/// Returns milliseconds since 1970. Fields that are out of range carry over: day 0 is the last day of the
/// previous month. The weekday is ignored.
double FromLocal(const LocalTime& time);

/// Switches to the simulated clock, which only moves when `Advance` is called.
void Simulate(double unix_milliseconds_at_start = 1'700'000'000'000.0);
bool IsSimulated();
void Advance(double milliseconds);
void Reset(); // switches back to the real clocks

} // namespace Clock
} // namespace Runtime
