#include "runtime/loop/Pace.h"

#include <algorithm>
#include <cmath>

namespace Runtime
{

namespace
{

constexpr double LATE = Pace::PERIOD / 4; // a smaller delay is normal scheduling jitter
constexpr int MOST_UNDRAWN = 3;           // a machine that is always late still shows something

} // namespace

Pace::Pace(double now)
    : due(now)
    , undrawn(MOST_UNDRAWN) // the window is still empty, so the first beat draws even if it is late
{
}

bool Pace::Start(double now)
{
    const double late = std::max(0.0, now - due);
    const bool draws = late < LATE || undrawn == MOST_UNDRAWN;
    undrawn = draws ? 0 : undrawn + 1;
    due += (std::floor(late / PERIOD) + 1) * PERIOD;
    return draws;
}

} // namespace Runtime
