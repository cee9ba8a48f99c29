/*
 * Turns the bytes of a sound file into stereo frames at SOUND_RATE, whatever rate the file has.
 * SoundFile opens the bytes once to check them and to fix the length. Each SoundReader then opens
 * a decoder of its own on the same bytes and reads from it directly or through the Resampler.
 * Positions count frames at SOUND_RATE, and Seek has to convert them to the file's rate for the
 * decoder.
 */
#include "runtime/sound/SoundReader.h"

#include "runtime/sound/SoundDecoder.h"

#include <algorithm>
#include <cmath>
#include <samplerate.h>

namespace Runtime
{

namespace
{

constexpr int BLOCK = SoundDecoder::BLOCK;
constexpr int MIN_RATE = 2000;
constexpr int MAX_RATE = 384000;
constexpr int64_t MAX_FRAMES = int64_t(SOUND_RATE) * 3 * 3600;

// An MP3 frame depends on up to ten earlier ones, so after a seek this many samples are decoded and
// discarded.
constexpr int WARM_UP = 12 * 1152;

} // namespace

/// Resamples the decoder's output to `SOUND_RATE`.
class SoundReader::Resampler
{
public:
    Resampler(SoundDecoder& decoder, int rate)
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
        // Input left from before a seek belongs to another place in the sound and must not be
        // resampled.
        waiting = 0;
    }

    int Read(float* out, int count)
    {
        SRC_DATA step = {};
        step.src_ratio = ratio;
        step.data_out = out;
        step.output_frames = count;
        // The converter holds back some input, so a block may yield no output yet; returning 0
        // then would look like the end. Once the decoder has no more, end_of_input makes the
        // converter give out what it still holds.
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
    SoundDecoder& decoder;
    double ratio;
    SRC_STATE* state = nullptr;
    float input[BLOCK * 2];
    int taken = 0;
    int waiting = 0;
};

SoundFile::SoundFile(const Bytes& bytes)
    : bytes(bytes)
{
    const auto decoder = SoundDecoder::Open(this->bytes);
    const int rate = decoder->Rate();
    if (rate < MIN_RATE || rate > MAX_RATE)
        throw Error("a sound of " + std::to_string(rate) + " frames a second");
    // A header may claim any length, but no file holds more than a millisecond per byte.
    const double most = double(bytes.size()) * FRAMES_PER_MILLISECOND;
    // Example: 96000 frames at 48000 a second become 88200. The limit is applied before rounding,
    // so that an absurd claim can't exceed the integer's range.
    frames = std::llround(std::min(double(decoder->CountFrames()) * SOUND_RATE / rate, most));
    if (frames < 1)
        throw Error("a sound without a single frame");
    if (frames > MAX_FRAMES)
        throw Error("a sound of " + std::to_string(frames / SOUND_RATE) + " seconds is too long");
}

SoundReader::SoundReader(std::shared_ptr<const SoundFile> file)
    : file(std::move(file))
    , decoder(SoundDecoder::Open(this->file->bytes))
{
    const int rate = decoder->Rate();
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
    // If the decoder stops early, silence fills the rest, so a Read before the announced end still
    // returns all it was asked for. Example: with 100 frames left and 60 decoded, 40 are silent
    // and 100 is returned.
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
    const double ratio = double(decoder->Rate()) / SOUND_RATE;
    // Example: for frame 44100 of a file at 22050, the decoder goes to 22050 - 13824 = 8226, which
    // is position 16452. The loop below then discards 27648 frames.
    const int64_t start = std::max<int64_t>(0, std::llround(double(frame) * ratio) - WARM_UP);
    decoder->Seek(start);
    if (resampler)
        resampler->Reset();
    position = std::llround(double(start) / ratio);

    float skipped[2 * BLOCK];
    // This ends even if nothing can be decoded, because Read moves the position by the full count
    // up to the file's length.
    while (position < frame)
        Read(skipped, int(std::min<int64_t>(frame - position, BLOCK)));
}

} // namespace Runtime
