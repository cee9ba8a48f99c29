/*
 * Decodes picture files into pixels, halved if wanted, and puts them into an object that views
 * share. Unpack does the decoding and touches no shared state; Take then installs its result.
 */
#include "hub/Resources/MapPicture.h"

#include "runtime/display/DisplayObject.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

Ref<Picture> ToPicture(PictureCodec::Pixels pixels)
{
    return Make<Picture>(pixels.width, pixels.height, std::move(pixels.argb));
}

} // namespace

MapPicture::Unpacked MapPicture::Unpack(const Bytes& file, bool halved)
{
    try {
        Unpacked picture;
        // DecodeHalved reports the size in the file through width and height, while the pixels
        // themselves have the smaller size. Decode has just one size for both.
        if (halved) {
            picture.pixels =
                PictureCodec::DecodeHalved(file, Picture::MAX_SIDE, picture.width, picture.height);
        } else {
            picture.pixels = PictureCodec::Decode(file, Picture::MAX_SIDE);
            picture.width = picture.pixels.width;
            picture.height = picture.pixels.height;
        }
        return picture;
    } catch (const std::exception&) {
        return {};
    }
}

void MapPicture::Take(Unpacked unpacked, const File& file)
{
    if (pixels)
        DisplayObject::PictureChanged();
    width = unpacked.width;
    height = unpacked.height;
    // Worked out before the pixels are moved away. A file of 2048x1536 stored as 1024x768 gives
    // true, so decoding it again yields the same stored size.
    const bool halved = unpacked.pixels.width < width || unpacked.pixels.height < height;
    pixels = Make<ShownPicture>(ToPicture(std::move(unpacked.pixels)),
                                [file, halved] { return ToPicture(Unpack(*file, halved).pixels); });
}

} // namespace Velm::Bumbleglen
