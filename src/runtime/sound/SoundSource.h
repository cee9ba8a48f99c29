#pragma once

#include "runtime/base/Ref.h"

#include <memory>

namespace Runtime
{

class Channel;

/// Every sound is played and decoded as stereo at this many frames a second.
constexpr int SOUND_RATE = 44100;
constexpr double FRAMES_PER_MILLISECOND = SOUND_RATE / 1000.0;

/// What the mixer plays: interleaved stereo samples of -1 to 1 at `SOUND_RATE`. The mixer calls it from one
/// thread at a time, usually not the main thread.
class SoundSource
{
public:
    virtual ~SoundSource() = default;

    /// Reads the next frames and returns how many: fewer than asked for only at the sound's end.
    virtual int Read(float* out, int count) = 0;
    virtual void Seek(int64_t frame) = 0;
};

/// Plays a source of `length` frames once, from frame `start` on. Returns null when all channels are taken.
Ref<Channel> PlaySource(std::unique_ptr<SoundSource> source, int64_t start, int64_t length);

} // namespace Runtime
