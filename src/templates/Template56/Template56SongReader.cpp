#include "templates/Template56/Template56SongReader.h"

#include "runtime/sound/SoundSource.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
/// The size of a block in samples per second of `dt`. The detectors' thresholds are made for it.
constexpr double BLOCK_RATE = 32 * 1000 * 2;
} // namespace

std::vector<double> Template56SongReader::Read(Sound& song, double time, double dt)
{
    // The same number serves as a count of samples, of bytes and of stereo frames below.
    const size_t step = size_t(BLOCK_RATE * dt);
    if (position + step > song.Length() * FRAMES_PER_MILLISECOND)
        return {};
    position = int64_t(time * FRAMES_PER_MILLISECOND);

    if (sound_data.UnreadBytes() < step && sound_buffer.UnreadBytes() > 0)
        sound_data = std::exchange(sound_buffer, {});
    else if (sound_data.UnreadBytes() == 0)
        sound_data = Decode(song, 2 * step);

    std::vector<double> block;
    if (sound_data.UnreadBytes() >= step) {
        const size_t count = std::min(step + step % 2, sound_data.values.size() - sound_data.read);
        const auto first = sound_data.values.begin() + sound_data.read;
        block.assign(first, first + count);
        sound_data.read += count;
    }
    if (sound_data.UnreadBytes() <= 2 * step)
        sound_buffer = Decode(song, 4 * step);
    return block;
}

Template56SongReader::Buffer Template56SongReader::Decode(Sound& song, size_t frames) const
{
    Buffer buffer = {std::vector<float>(2 * frames)};
    buffer.values.resize(2 * song.Samples(position, int(frames), buffer.values.data()));
    return buffer;
}

} // namespace Velm::Kivoro
