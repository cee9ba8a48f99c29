#pragma once

#include "runtime/base/Ref.h"

#include <functional>

/// Work off the main thread. What runs there sees only plain data that it was given: objects of the runtime
/// belong to the main thread.
namespace Runtime::Background
{

/// Runs `work` on a background thread and then `done` on the main thread between frames, never from inside
/// this call. `keep` is held until `done` has run.
void Run(std::function<void()> work, std::function<void()> done, const Ref<Object>& keep = nullptr);

/// Runs `done` between frames without any work before it: an answer that was there at once.
void Later(std::function<void()> done, const Ref<Object>& keep = nullptr);

/// Reports what has finished. The beat calls it.
void Update();
bool IsIdle();        // nothing under way and nothing to report
void WaitUntilIdle(); // for the simulated clock: blocks until all work has finished, reports nothing
void Reset();

} // namespace Runtime::Background
