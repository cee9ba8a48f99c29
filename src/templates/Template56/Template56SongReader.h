#pragma once

#include "runtime/sound/Sound.h"

#include <vector>

namespace Velm::Kivoro
{

/// Reads a song ahead of its playing, a block of samples each frame. It decodes eight blocks at a time and
/// then jumps to where the song has got to. A block lasts less than a frame, so about a quarter of the song
/// is never heard by the detectors.
class Template56SongReader
{
public:
    /// Returns the block for a frame of `dt` seconds, left and right samples in turn. `time` is the place in
    /// the song, in milliseconds, from which to decode when more is needed. The block is empty at the song's
    /// end, and may be after a sudden long frame.
    std::vector<double> Read(Runtime::Sound& song, double time, double dt);

private:
    struct Buffer
    {
        size_t UnreadBytes() const { return (values.size() - read) * sizeof(float); }

        std::vector<float> values;
        size_t read = 0; // how many of them
    };

    Buffer Decode(Runtime::Sound& song, size_t frames) const;

    Buffer sound_data;    // the one that is being read
    Buffer sound_buffer;  // the one that is read next
    int64_t position = 0; // the sample frame that the last `time` stood for
};

} // namespace Velm::Kivoro
