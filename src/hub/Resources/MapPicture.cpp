#include "hub/Resources/MapPicture.h"

#include "runtime/display/DisplayObject.h"
#include "runtime/picture/Pixels.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

PictureCodec::Pixels Halve(PictureCodec::Pixels whole)
{
    PictureCodec::Pixels half = {(whole.width + 1) / 2, (whole.height + 1) / 2, {}};
    half.argb.resize(size_t(half.width) * half.height);
    Pixels::Premultiply(whole.argb.data(), whole.argb.data(), int(whole.argb.size()));
    const auto row = [&](int y) { return &whole.argb[size_t(std::min(y, whole.height - 1)) * whole.width]; };
    for (int y = 0; y < half.height; y++)
        Pixels::Halve(row(2 * y), row(2 * y + 1), whole.width, &half.argb[size_t(y) * half.width]);
    Pixels::Unpremultiply(half.argb.data(), half.argb.data(), int(half.argb.size()));
    return half;
}

} // namespace

MapPicture::Unpacked MapPicture::Unpack(const Bytes& file, bool halved)
{
    try {
        PictureCodec::Pixels whole = PictureCodec::Decode(file, Picture::MAX_SIDE);
        return {whole.width, whole.height, halved ? Halve(std::move(whole)) : std::move(whole)};
    } catch (const std::exception&) {
        return {};
    }
}

void MapPicture::Take(Unpacked unpacked)
{
    if (pixels)
        DisplayObject::PictureChanged();
    width = unpacked.width;
    height = unpacked.height;
    pixels = Make<Picture>(unpacked.pixels.width, unpacked.pixels.height, std::move(unpacked.pixels.argb));
}

} // namespace Velm::Bumbleglen
