#pragma once

#include "runtime/files/Files.h"

#include <vector>

namespace Runtime
{

enum class SoundKind
{
    WAV,
    MP3
};

/// Encodes interleaved samples, for the content builder and tests. An MP3 keeps the exact number of frames,
/// so it loops without a gap.
Bytes EncodeSound(const std::vector<float>& samples, SoundKind kind, int channels = 2, int rate = 44100);

} // namespace Runtime
