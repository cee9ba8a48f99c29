#include "video_codec/StreamReader.h"

#include <algorithm>
#include <utility>

namespace Ffmpeg
{

using namespace Runtime;

namespace
{

constexpr double MISSING_END = 1;   // seconds that may be missing before a file counts as truncated
constexpr double SHORTEST = 0.001;  // seconds
constexpr size_t SPARE_PIXELS = 64; // the scaler writes whole blocks, also at the end of the last row
constexpr size_t ALIGNMENT = 16;    // bytes; at other addresses the scaler crashes on 32-bit ARM

class Pictures : public PictureTrack
{
public:
    explicit Pictures(const VideoInput& input)
        : reader(input, AVMEDIA_TYPE_VIDEO)
    {
        if (!reader.Next())
            throw std::runtime_error("the video has no picture");
        info = {reader.Frame().width, reader.Frame().height, reader.Duration(), reader.FrameRate()};
        if (std::max(info.width, info.height) > VideoCodec::MAX_SIDE ||
            info.duration > VideoCodec::MAX_DURATION)
            throw std::runtime_error("the video is too large");
        if (!(info.duration >= SHORTEST))
            throw std::runtime_error("the video has no duration");
    }

    VideoInfo Info() const override { return info; }
    double Time() const override { return reader.FrameTime(); }

    bool Next() override
    {
        if (std::exchange(is_first_waiting, false) || reader.Next())
            return true;
        // An FLV doesn't say how long its last picture stays, which may be seconds in a slide show.
        const double last_picture = info.frame_rate > 0 ? 1 / info.frame_rate : 0;
        if (std::max(reader.ReadUntil(), sought) + last_picture < info.duration - MISSING_END)
            throw std::runtime_error("the video is cut off");
        return false;
    }

    VideoFrame GetFrame() override
    {
        const AVFrame& frame = reader.Frame();
        scaler = Own(sws_getCachedContext(scaler.release(), frame.width, frame.height,
                                          AVPixelFormat(frame.format), info.width, info.height,
                                          AV_PIX_FMT_RGB32, SWS_BILINEAR, nullptr, nullptr, nullptr));
        const size_t count = size_t(info.width) * size_t(info.height);
        std::vector<uint32_t> pixels(count + SPARE_PIXELS);
        const size_t gap = -reinterpret_cast<uintptr_t>(pixels.data()) % ALIGNMENT;
        const auto first = pixels.begin() + ptrdiff_t(gap / sizeof(uint32_t));
        uint8_t* const planes[4] = {reinterpret_cast<uint8_t*>(&*first)};
        const int strides[4] = {info.width * int(sizeof(uint32_t))};
        Check(sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, planes, strides),
              "the video's picture cannot be converted");
        pixels.erase(pixels.begin(), first);
        pixels.resize(count);
        return {Time(), std::move(pixels)};
    }

    void Seek(double time) override
    {
        is_first_waiting = false;
        sought = std::max(sought, time);
        reader.Seek(time);
    }

private:
    StreamReader reader;
    VideoInfo info;
    Owned<SwsContext> scaler;
    double sought = 0;            // the latest time that was sought; behind it there may be no picture left
    bool is_first_waiting = true; // the picture that was decoded to learn the size
};

} // namespace

std::unique_ptr<PictureTrack> OpenPictures(const VideoInput& input)
{
    return std::make_unique<Pictures>(input);
}

} // namespace Ffmpeg
