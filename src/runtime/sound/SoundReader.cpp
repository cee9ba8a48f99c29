#include "runtime/sound/SoundReader.h"

#include <algorithm>
#include <cmath>
#include <samplerate.h>
#include <sndfile.h>

namespace Runtime
{

namespace
{

constexpr int BLOCK = 1024; // frames decoded at a time
constexpr int MAX_CHANNELS = 8;
constexpr int MIN_RATE = 2000;
constexpr int MAX_RATE = 384000;
constexpr int64_t MAX_FRAMES = int64_t(SOUND_RATE) * 3 * 3600;

// An MP3 frame leans on up to ten before it: after a jump so many are decoded for nothing.
constexpr int WARM_UP = 12 * 1152;

float Amplitude(float sample)
{
    return std::isnan(sample) ? 0 : std::clamp(sample, -1.0f, 1.0f);
}

/// Lets libsndfile read from memory.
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
        return source.offset = std::clamp<int64_t>(offset, -from, size - from) + from;
    }

    static sf_count_t Read(void* out, sf_count_t count, void* data)
    {
        ByteSource& source = *static_cast<ByteSource*>(data);
        const int64_t size = std::clamp<int64_t>(count, 0, Length(data) - source.offset);
        std::copy_n(source.bytes.begin() + source.offset, size, static_cast<uint8_t*>(out));
        source.offset += size;
        return size;
    }
};

} // namespace

/// The file's own frames, brought to two channels.
class SoundReader::Decoder
{
public:
    explicit Decoder(const Bytes& bytes)
        : source{bytes}
    {
        static SF_VIRTUAL_IO calls = {ByteSource::Length, ByteSource::Seek, ByteSource::Read,
                                      ByteSource::Write, ByteSource::Tell};
        file = sf_open_virtual(&calls, SFM_READ, &info, &source);
        if (!file)
            throw Error(std::string("not a sound: ") + sf_strerror(nullptr));
    }
    ~Decoder() { sf_close(file); }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    const SF_INFO& Info() const { return info; }
    void Seek(int64_t frame) { sf_seek(file, frame, SEEK_SET); }

    int Read(float* out, int count)
    {
        count = int(sf_readf_float(file, block, std::min(count, BLOCK)));
        const int right = info.channels > 1 ? 1 : 0;
        for (int i = 0; i < count; i++) {
            out[2 * i] = Amplitude(block[i * info.channels]);
            out[2 * i + 1] = Amplitude(block[i * info.channels + right]);
        }
        return std::max(count, 0);
    }

private:
    ByteSource source;
    SF_INFO info = {};
    SNDFILE* file = nullptr;
    float block[BLOCK * MAX_CHANNELS];
};

/// Brings the decoder's frames to `SOUND_RATE`.
class SoundReader::Resampler
{
public:
    Resampler(Decoder& decoder, int rate)
        : decoder(decoder)
        , ratio(double(SOUND_RATE) / rate)
    {
        int error = 0;
        state = src_new(SRC_SINC_FASTEST, 2, &error);
        if (!state)
            throw Error(std::string("a sound cannot be resampled: ") + src_strerror(error));
    }
    ~Resampler() { src_delete(state); }
    Resampler(const Resampler&) = delete;
    Resampler& operator=(const Resampler&) = delete;

    void Reset()
    {
        src_reset(state);
        waiting = 0;
    }

    int Read(float* out, int count)
    {
        SRC_DATA step = {};
        step.src_ratio = ratio;
        step.data_out = out;
        step.output_frames = count;
        do {
            if (waiting == 0)
                waiting = decoder.Read(input, BLOCK), taken = 0;
            step.data_in = input + 2 * taken;
            step.input_frames = waiting;
            step.end_of_input = waiting == 0;
            if (src_process(state, &step) != 0)
                return 0;
            taken += int(step.input_frames_used);
            waiting -= int(step.input_frames_used);
        } while (step.output_frames_gen == 0 && !step.end_of_input);
        return int(step.output_frames_gen);
    }

private:
    Decoder& decoder;
    double ratio;
    SRC_STATE* state = nullptr;
    float input[BLOCK * 2];
    int taken = 0;
    int waiting = 0;
};

SoundFile::SoundFile(const Bytes& bytes)
    : bytes(bytes)
{
    const SF_INFO info = SoundReader::Decoder(this->bytes).Info();
    const int type = info.format & SF_FORMAT_TYPEMASK;
    if (type != SF_FORMAT_MPEG && type != SF_FORMAT_WAV && type != SF_FORMAT_WAVEX)
        throw Error("not a sound: neither MP3 nor WAV");
    if (info.channels < 1 || info.channels > MAX_CHANNELS)
        throw Error("a sound of " + std::to_string(info.channels) + " channels");
    if (info.samplerate < MIN_RATE || info.samplerate > MAX_RATE)
        throw Error("a sound of " + std::to_string(info.samplerate) + " frames a second");
    // A header may claim any length, but no file holds more than a millisecond in a byte.
    const double most = double(bytes.size()) * FRAMES_PER_MILLISECOND;
    frames = std::llround(std::min(double(info.frames) * SOUND_RATE / info.samplerate, most));
    if (frames < 1)
        throw Error("a sound without a single frame");
    if (frames > MAX_FRAMES)
        throw Error("a sound of " + std::to_string(frames / SOUND_RATE) + " seconds is too long");
}

SoundReader::SoundReader(std::shared_ptr<const SoundFile> file)
    : file(std::move(file))
    , decoder(std::make_unique<Decoder>(this->file->bytes))
{
    const int rate = decoder->Info().samplerate;
    if (rate != SOUND_RATE)
        resampler = std::make_unique<Resampler>(*decoder, rate);
}

SoundReader::~SoundReader() = default;

int SoundReader::Read(float* out, int count)
{
    count = int(std::clamp<int64_t>(file->frames - position, 0, std::max(count, 0)));
    int done = 0;
    while (done < count) {
        const int got = Fetch(out + 2 * done, count - done);
        if (got == 0)
            break;
        done += got;
    }
    std::fill(out + 2 * done, out + 2 * count, 0.0f);
    position += count;
    return count;
}

int SoundReader::Fetch(float* out, int count)
{
    return resampler ? resampler->Read(out, count) : decoder->Read(out, count);
}

void SoundReader::Seek(int64_t frame)
{
    frame = std::clamp<int64_t>(frame, 0, file->frames);
    if (frame == position)
        return;
    const double ratio = double(decoder->Info().samplerate) / SOUND_RATE;
    const int64_t start = std::max<int64_t>(0, std::llround(double(frame) * ratio) - WARM_UP);
    decoder->Seek(start);
    if (resampler)
        resampler->Reset();
    position = std::llround(double(start) / ratio);

    float skipped[2 * BLOCK];
    while (position < frame)
        Read(skipped, int(std::min<int64_t>(frame - position, BLOCK)));
}

} // namespace Runtime
