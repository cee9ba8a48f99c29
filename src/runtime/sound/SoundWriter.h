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

/// Encodes plain samples, the channels of a frame in turn; for the content builder and tests. An MP3 keeps
/// the exact number of frames, so a loop stays without a gap.
Bytes EncodeSound(const std::vector<float>& samples, SoundKind kind, int channels = 2, int rate = 44100);

} // namespace Runtime
