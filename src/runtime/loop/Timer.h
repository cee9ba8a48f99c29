#pragma once

#include "runtime/base/Signal.h"

namespace Runtime::Timers
{

/// Calls once after that many milliseconds, between frames, never from inside this call. The callback's
/// object is kept until then.
void After(double milliseconds, const Callback<>& callback);

/// Reports all timers that are due, in the order of their time. The beat calls it.
void Update();
void Reset();

} // namespace Runtime::Timers
