#pragma once

#include "runtime/base/Ref.h"

#include <functional>

/// Runs work on background threads. The work may only use plain data that it was given, since runtime objects
/// belong to the main thread.
namespace Runtime::Background
{

/// Runs `work` on a background thread and then `done` on the main thread between frames, never from inside
/// this call. `keep` is held until `done` has run.
void Run(std::function<void()> work, std::function<void()> done, const Ref<Object>& keep = nullptr);

/// Runs `done` between frames without any background work, for a result that is available at once.
void Later(std::function<void()> done, const Ref<Object>& keep = nullptr);

/// Calls `done` for all finished work. The main loop calls it.
void Update();
bool IsIdle();        // true if no work and no callback is pending
void WaitUntilIdle(); // for the simulated clock: blocks until all work has finished, but calls no `done`
void Reset();         // discards waiting work, and blocks until the work under way has ended
bool IsEnding();      // true while `Reset` blocks, so that long work can give up

} // namespace Runtime::Background
