#pragma once

#include "content/sound/Score.h"

namespace Content
{

/// Plays a score: stereo frames, left and right in turn. It sounds in a small room, is as loud as every other
/// sound, and ends without a click; a loop's last tones ring on into its beginning.
std::vector<float> Perform(const Score& score);

} // namespace Content
