/*
 * Encodes float samples to WAV or MP3 bytes in memory through libsndfile's virtual file calls.
 * `EncodeSound` passes a `ByteTarget` as the user data, and the callbacks move its offset and grow
 * its bytes as the library writes, seeks and reads back. The bytes are complete only once the file
 * has been closed.
 */
#include "runtime/sound/SoundWriter.h"

#include <algorithm>
#include <sndfile.h>

namespace Runtime
{

namespace
{

constexpr double MP3_SMALLNESS = 0.4; // 0 is the best quality, 1 the smallest file

/// Lets libsndfile write to memory; it goes back to complete its header.
struct ByteTarget
{
    Bytes bytes;
    sf_count_t offset = 0;

    static ByteTarget& Of(void* data) { return *static_cast<ByteTarget*>(data); }
    static sf_count_t Length(void* data) { return sf_count_t(Of(data).bytes.size()); }
    static sf_count_t Tell(void* data) { return Of(data).offset; }

    static sf_count_t Seek(sf_count_t offset, int origin, void* data)
    {
        const sf_count_t from = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? Tell(data) : Length(data);
        // May land past the end without growing the bytes; a later write then fills the gap with
        // zeros.
        return Of(data).offset = std::max<sf_count_t>(from + offset, 0);
    }

    static sf_count_t Read(void* out, sf_count_t count, void* data)
    {
        ByteTarget& target = Of(data);
        // With 100 bytes and the offset at 90, a request for 20 gives 10. Past the end the
        // difference is negative and gives 0.
        count = std::clamp<sf_count_t>(Length(data) - target.offset, 0, count);
        std::copy_n(target.bytes.begin() + target.offset, count, static_cast<uint8_t*>(out));
        target.offset += count;
        return count;
    }

    static sf_count_t Write(const void* in, sf_count_t count, void* data)
    {
        ByteTarget& target = Of(data);
        // Rewriting a header must not cut off what follows: 4 bytes at offset 4 of 100 leave 100,
        // while 4 at offset 98 make 102.
        target.bytes.resize(std::max(target.bytes.size(), size_t(target.offset + count)));
        std::copy_n(static_cast<const uint8_t*>(in), count, target.bytes.begin() + target.offset);
        target.offset += count;
        return count;
    }
};

} // namespace

Bytes EncodeSound(const std::vector<float>& samples, SoundKind kind, int channels, int rate)
{
    SF_VIRTUAL_IO calls = {ByteTarget::Length, ByteTarget::Seek, ByteTarget::Read, ByteTarget::Write,
                           ByteTarget::Tell};
    SF_INFO info = {};
    info.samplerate = rate;
    info.channels = channels;
    info.format =
        kind == SoundKind::MP3 ? SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III : SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    ByteTarget target;
    SNDFILE* file = sf_open_virtual(&calls, SFM_WRITE, &info, &target);
    if (!file)
        throw Error(std::string("a sound cannot be encoded: ") + sf_strerror(nullptr));
    if (kind == SoundKind::MP3) {
        // Both settings must reach the encoder before the first samples do.
        int mode = SF_BITRATE_MODE_VARIABLE;
        double smallness = MP3_SMALLNESS;
        sf_command(file, SFC_SET_BITRATE_MODE, &mode, sizeof(mode));
        sf_command(file, SFC_SET_COMPRESSION_LEVEL, &smallness, sizeof(smallness));
    }
    // Counts single samples, not frames, so the size must be a multiple of `channels`; otherwise
    // nothing is written and the check below throws.
    const sf_count_t written = sf_write_float(file, samples.data(), sf_count_t(samples.size()));
    // Closed before the check, so that the file is also released when that throws.
    sf_close(file);
    if (written != sf_count_t(samples.size()))
        throw Error("a sound cannot be encoded");
    return std::move(target.bytes);
}

} // namespace Runtime
