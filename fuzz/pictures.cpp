// Reads any bytes as a PNG, JPEG or GIF picture.

#include "runtime/base/Error.h"
#include "runtime/picture/PictureCodec.h"

#include <cstdlib>

using namespace Runtime;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    constexpr int MAX_SIDE = 512; // large ones only take time
    try {
        const PictureCodec::Pixels pixels = PictureCodec::Decode(Bytes(data, data + size), MAX_SIDE);
        if (pixels.argb.size() != size_t(pixels.width) * size_t(pixels.height))
            std::abort();
    } catch (const Error&) {
        // What a caller catches.
    }
    return 0;
}
