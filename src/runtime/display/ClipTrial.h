#pragma once

#include "runtime/files/Files.h"

/// Protects the hub from clip files that it could not draw. A few kilobytes of vector art can keep librsvg
/// busy for days, take all the memory, or end the program.
namespace Runtime::ClipTrial
{

/// Returns true if everything in a clip file can be drawn within ten seconds and a gigabyte. Another program
/// tries it (src/clip_trial/). Blocks until then: call it on a background thread. Throws if that program
/// can't be started, or if the hub is closed meanwhile.
bool CanBeDrawn(const Bytes& clip_file);

/// Deletes the clip files that can't be drawn, in a folder and those in it, and returns their paths. Call it
/// for each package that was downloaded, also on a background thread.
std::vector<std::string> DeleteUndrawable(const std::string& folder);

} // namespace Runtime::ClipTrial
