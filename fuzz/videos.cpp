// Reads any bytes as an FLV or MP4 video: its pictures and its sound, from the start and after a seek.

#include "runtime/video/VideoCodec.h"

#include <cstdlib>
#include <stdexcept>

using namespace Runtime;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    constexpr int RATE = 44100;
    constexpr int MOST_PICTURES = 20;
    const VideoCodec* codec = VideoCodec::Load();
    if (!codec)
        std::abort();
    const VideoInput input = {std::make_shared<std::vector<uint8_t>>(data, data + size), ""};
    std::vector<float> samples(2 * RATE);
    if (const auto sound = codec->OpenSound(input, RATE))
        for (const int first : {0, RATE / 2})
            sound->Read(first, samples.data(), RATE);
    try {
        const auto pictures = codec->OpenPictures(input);
        const VideoInfo info = pictures->Info();
        for (int pass = 0; pass < 2; pass++) {
            for (int i = 0; i < MOST_PICTURES && pictures->Next(); i++)
                if (pictures->GetFrame().pixels.size() != size_t(info.width) * size_t(info.height))
                    std::abort();
            pictures->Seek(info.duration / 2);
        }
    } catch (const std::runtime_error&) {
        // What a caller catches.
    }
    return 0;
}
