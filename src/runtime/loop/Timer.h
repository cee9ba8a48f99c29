#pragma once

#include "runtime/base/Signal.h"

namespace Runtime::Timers
{

/// Calls `callback` once after the delay, between frames and never from inside this call. The callback's
/// object is kept alive until then.
void After(double milliseconds, const Callback<>& callback);

/// Fires all timers that are due, earliest first. The main loop calls it.
void Update();
void Reset();

} // namespace Runtime::Timers
