#include "video_codec/StreamReader.h"

#include <algorithm>
#include <cmath>

namespace Ffmpeg
{

using namespace Runtime;

namespace
{

constexpr double RUN_UP = 0.1;      // seconds decoded before the target of a seek, for the decoder to settle
constexpr double MOST_DRIFT = 0.02; // seconds by which counted samples may differ from the file's times
constexpr int LOWEST_RATE = 4000;
constexpr int HIGHEST_RATE = 192000;

class Sound : public SoundTrack
{
public:
    Sound(const VideoInput& input, int rate)
        : reader(input, AVMEDIA_TYPE_AUDIO)
        , rate(rate)
    {
    }

    void Read(int64_t first, float* out, int count) override
    {
        std::fill_n(out, 2 * count, 0.0f);
        try {
            if (first != expected)
                Seek(first);
            Fill(first, out, count);
        } catch (const std::exception&) {
            has_ended = true; // errors are reported by the picture track
        }
        expected = first + count;
    }

private:
    int64_t BlockEnd() const { return block_start + int64_t(block.size() / 2); }

    void Seek(int64_t frame)
    {
        block.clear();
        block_start = 0;
        resampler = nullptr;
        has_ended = false;
        reader.Seek(std::max(double(frame) / rate - RUN_UP, 0.0));
    }

    void Fill(int64_t first, float* out, int count)
    {
        for (;;) {
            const int64_t from = std::max(first, block_start), to = std::min(first + count, BlockEnd());
            if (from < to)
                std::transform(&block[2 * size_t(from - block_start)], block.data() + 2 * (to - block_start),
                               out + 2 * (from - first), Sane);
            if (BlockEnd() >= first + count || has_ended)
                return;
            has_ended = !reader.Next();
            if (!has_ended)
                ConvertBlock();
        }
    }

    /// A single NaN sample would silence the whole mixer.
    static float Sane(float sample) { return std::isfinite(sample) ? std::clamp(sample, -1.0f, 1.0f) : 0; }

    /// Blocks are joined without a gap unless the timestamps differ a lot. An FLV's timestamps are whole
    /// milliseconds, so following them exactly would cause clicks.
    void ConvertBlock()
    {
        const AVFrame& frame = reader.Frame();
        if (frame.sample_rate < LOWEST_RATE || frame.sample_rate > HIGHEST_RATE)
            throw std::runtime_error("the sound's rate is not supported");
        const double time =
            std::clamp(reader.FrameTime(), -VideoCodec::MAX_DURATION, VideoCodec::MAX_DURATION);
        const bool follows = resampler && std::fabs(time - double(BlockEnd()) / rate) < MOST_DRIFT;
        block_start = follows ? BlockEnd() : std::llround(time * rate);

        const Owned<AVFrame> stereo = Own(av_frame_alloc());
        stereo->ch_layout = AV_CHANNEL_LAYOUT_STEREO;
        stereo->format = AV_SAMPLE_FMT_FLT;
        stereo->sample_rate = rate;
        if (!resampler || swr_convert_frame(resampler.get(), stereo.get(), &frame) < 0) {
            resampler = Own(swr_alloc()); // sets itself up for the frame that it is given first
            Check(swr_convert_frame(resampler.get(), stereo.get(), &frame), "the sound cannot be converted");
        }
        const float* samples = reinterpret_cast<const float*>(stereo->data[0]);
        block.assign(samples, samples + 2 * stereo->nb_samples);
    }

    StreamReader reader;
    const int rate;
    Owned<SwrContext> resampler;
    std::vector<float> block; // the frame that was decoded last, as stereo at `rate`
    int64_t block_start = 0;
    int64_t expected = 0; // the frame at which a read can continue without a seek
    bool has_ended = false;
};

} // namespace

std::unique_ptr<SoundTrack> OpenSound(const VideoInput& input, int rate)
{
    try {
        return std::make_unique<Sound>(input, rate);
    } catch (const std::runtime_error&) {
        return nullptr;
    }
}

} // namespace Ffmpeg
