#pragma once

#include "runtime/files/Files.h"

namespace Runtime
{

/// Returns true if everything in a clip file can be drawn within ten seconds and a gigabyte. Another program
/// tries it (src/clip_trial/), so it also finds out if drawing would end this one. Blocks until then: call it
/// on a background thread.
bool CanBeDrawn(const Bytes& clip_file);

} // namespace Runtime
