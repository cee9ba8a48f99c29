/*
 * Offers the functions of the `Ffmpeg` namespace through the `VideoCodec` interface.
 */
#include "video_codec/Ffmpeg.h"

using namespace Runtime;

namespace
{

class Library final : public VideoCodec
{
public:
    // The log level is global, so this silences FFmpeg in the whole process.
    Library() { av_log_set_level(AV_LOG_QUIET); }

    std::unique_ptr<PictureTrack> OpenPictures(const VideoInput& input) const override
    {
        return Ffmpeg::OpenPictures(input);
    }
    std::unique_ptr<SoundTrack> OpenSound(const VideoInput& input, int rate) const override
    {
        return Ffmpeg::OpenSound(input, rate);
    }
    std::vector<uint8_t> Encode(const Film& film) const override { return Ffmpeg::Encode(film); }
};

} // namespace

const VideoCodec* GetVideoCodec()
{
    // Created by the first call; callers must not delete it.
    static const Library library;
    return &library;
}
