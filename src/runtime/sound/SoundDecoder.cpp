/*
 * Decodes sound bytes held in memory, through libsndfile or mpg123, into stereo float frames at
 * the file's own rate. SoundDecoder::Open chooses the library by the first four bytes. The library
 * then pulls its input through the callbacks of ByteSource, which moves an offset over bytes it
 * only borrows. Both decoders return at most BLOCK frames from a Read and pass the samples through
 * Amplitude, so callers get finite values from -1 to 1.
 */
#include "runtime/sound/SoundDecoder.h"

#include <algorithm>
#include <cmath>
#include <mpg123.h>
#include <sndfile.h>

namespace Runtime
{

namespace
{

// Sizes the block that WavDecoder reads into. A file with more channels is refused, since a full
// block of its frames wouldn't fit.
constexpr int MAX_CHANNELS = 8;
constexpr long LONGEST_GAP = 64 << 10; // the most junk bytes that are skipped before an MP3 frame

float Amplitude(float sample)
{
    // NaN needs its own test because clamp would return it unchanged. Infinities are clamped to -1
    // or 1.
    return std::isnan(sample) ? 0 : std::clamp(sample, -1.0f, 1.0f);
}

/// Lets the libraries read from memory.
struct ByteSource
{
    const Bytes& bytes;
    int64_t offset = 0;

    static sf_count_t Length(void* data) { return sf_count_t(static_cast<ByteSource*>(data)->bytes.size()); }
    static sf_count_t Tell(void* data) { return static_cast<ByteSource*>(data)->offset; }
    static sf_count_t Write(const void*, sf_count_t, void*) { return 0; }

    static sf_count_t Seek(sf_count_t offset, int origin, void* data)
    {
        ByteSource& source = *static_cast<ByteSource*>(data);
        const int64_t size = Length(data);
        const int64_t from = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? source.offset : size;
        // The distance is clamped before it is added, so the sum can't overflow and the offset
        // stays between 0 and the size. Example: 30 forward from 90 in 100 bytes is cut to 10 and
        // ends at 100.
        return source.offset = std::clamp<int64_t>(offset, -from, size - from) + from;
    }

    static sf_count_t Read(void* out, sf_count_t count, void* data)
    {
        ByteSource& source = *static_cast<ByteSource*>(data);
        // Near the end only the remaining bytes are copied, and at the end the result is 0, which
        // the libraries take as the end of the file.
        const int64_t size = std::clamp<int64_t>(count, 0, Length(data) - source.offset);
        std::copy_n(source.bytes.begin() + source.offset, size, static_cast<uint8_t*>(out));
        source.offset += size;
        return size;
    }
};

class WavDecoder : public SoundDecoder
{
public:
    explicit WavDecoder(const Bytes& bytes)
        : source{bytes}
    {
        static SF_VIRTUAL_IO calls = {ByteSource::Length, ByteSource::Seek, ByteSource::Read,
                                      ByteSource::Write, ByteSource::Tell};
        file.reset(sf_open_virtual(&calls, SFM_READ, &info, &source));
        // There is no handle to ask after a failed open; given null, libsndfile describes that
        // last failure.
        if (!file)
            throw Error(std::string("not a sound: ") + sf_strerror(nullptr));
        if (info.channels < 1 || info.channels > MAX_CHANNELS)
            throw Error("a sound of " + std::to_string(info.channels) + " channels");
    }

    int Rate() const override { return info.samplerate; }
    int64_t CountFrames() override { return info.frames; }
    void Seek(int64_t frame) override { sf_seek(file.get(), frame, SEEK_SET); }

    int Read(float* out, int count) override
    {
        count = int(sf_readf_float(file.get(), block, std::min(count, BLOCK)));
        // Mono is copied to both sides. Of more than two channels only the first two are heard:
        // with six, frame 2 comes from block[12] and block[13].
        const int right = info.channels > 1 ? 1 : 0;
        for (int i = 0; i < count; i++) {
            out[2 * i] = Amplitude(block[i * info.channels]);
            out[2 * i + 1] = Amplitude(block[i * info.channels + right]);
        }
        return std::max(count, 0);
    }

private:
    // Declared before the file, so it is destroyed after it and still exists while the library
    // closes. The library keeps its address, so the decoder must stay where it was created.
    ByteSource source;
    SF_INFO info = {};
    std::unique_ptr<SNDFILE, decltype(&sf_close)> file{nullptr, sf_close};
    float block[BLOCK * MAX_CHANNELS];
};

/// libsndfile reads MP3 too, but it guesses the length of a file that doesn't state it, and wants the first
/// frame right at the start.
class Mp3Decoder : public SoundDecoder
{
public:
    explicit Mp3Decoder(const Bytes& bytes)
        : source{bytes}
    {
        if (!file)
            throw std::bad_alloc();
        // Gapless decoding drops the padding that encoders add at both ends, which would otherwise
        // be heard as a pause between loops.
        mpg123_param(file.get(), MPG123_ADD_FLAGS, MPG123_QUIET | MPG123_GAPLESS | MPG123_SKIP_ID3V2, 0);
        mpg123_param(file.get(), MPG123_RESYNC_LIMIT, LONGEST_GAP, 0);
        const auto read = [](void* data, void* out, size_t count) {
            return ssize_t(ByteSource::Read(out, sf_count_t(count), data));
        };
        const auto seek = [](void* data, off_t offset, int origin) {
            return off_t(ByteSource::Seek(offset, origin, data));
        };
        mpg123_replace_reader_handle(file.get(), read, seek, nullptr);
        AcceptRate(ANY_RATE);
        // Asking for the format makes mpg123 look for the first frame, so bytes without one are
        // refused here and not at the first Read.
        if (mpg123_open_handle(file.get(), &source) != MPG123_OK ||
            mpg123_getformat(file.get(), &rate, nullptr, nullptr) != MPG123_OK)
            throw Error("not a sound: neither MP3 nor WAV");
        AcceptRate(rate); // later frames of another rate are converted
    }

    int Rate() const override { return int(rate); }
    void Seek(int64_t frame) override { mpg123_seek(file.get(), off_t(frame), SEEK_SET); }

    int64_t CountFrames() override
    {
        // The scan goes through all frames, so the length is counted and not estimated from the
        // file's size. If it still can't be told, the result is negative, which SoundFile rejects.
        mpg123_scan(file.get());
        return mpg123_length(file.get());
    }

    int Read(float* out, int count) override
    {
        constexpr size_t FRAME_SIZE = 2 * sizeof(float);
        size_t size = 0;
        int result;
        // mpg123 announces a format before the first samples, often without any data. Returning
        // then would give 0, which means the end of the file. Other results end the loop, and
        // whatever was decoded before an error is still returned.
        do
            result = mpg123_read(file.get(), out, std::min(count, BLOCK) * FRAME_SIZE, &size);
        while (result == MPG123_NEW_FORMAT && size == 0);
        std::transform(out, out + size / sizeof(float), out, Amplitude);
        return int(size / FRAME_SIZE);
    }

private:
    static constexpr long ANY_RATE = 0;

    void AcceptRate(long accepted)
    {
        // All formats are cleared first, since mpg123 accepts many by default. With only stereo
        // floats left, it converts mono files itself.
        mpg123_format_none(file.get());
        mpg123_format2(file.get(), accepted, MPG123_STEREO, MPG123_ENC_FLOAT_32);
    }

    ByteSource source;
    std::unique_ptr<mpg123_handle, decltype(&mpg123_delete)> file{mpg123_new(nullptr, nullptr),
                                                                  mpg123_delete};
    long rate = 0;
};

} // namespace

std::unique_ptr<SoundDecoder> SoundDecoder::Open(const Bytes& bytes)
{
    const std::string_view start(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // RIFX is the big-endian form of RIFF. Everything else, even input shorter than four bytes,
    // goes to mpg123, whose decoder throws if it finds no frame.
    if (start.starts_with("RIFF") || start.starts_with("RIFX"))
        return std::make_unique<WavDecoder>(bytes);
    return std::make_unique<Mp3Decoder>(bytes);
}

} // namespace Runtime
