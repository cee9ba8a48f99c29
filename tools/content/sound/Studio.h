#pragma once

#include "content/sound/Score.h"

namespace Content
{

/// Renders a score to interleaved stereo samples. It adds a small room's reverb, normalises the loudness and
/// ends without a click. In a loop, the last notes ring on into the beginning.
std::vector<float> Perform(const Score& score);

} // namespace Content
