#pragma once

#include "runtime/picture/PictureCodec.h"
#include "runtime/picture/ShownPicture.h"

namespace Velm::Bumbleglen
{

/// A picture of the world map. The files have two pixels per design unit, more than a screen of 768 rows can
/// show. On such a screen the picture keeps its logical size but stores only a quarter of the pixels.
class MapPicture : public Runtime::Object
{
public:
    using File = std::shared_ptr<const Runtime::Bytes>;

    /// The decoded pixels. They are plain data, so any thread may create them.
    struct Unpacked
    {
        int width = 0; // 0 if the file is not a picture
        int height = 0;
        Runtime::PictureCodec::Pixels pixels;
    };
    static Unpacked Unpack(const Runtime::Bytes& file, bool halved);

    /// Replaces the pixels. Every view of this picture shows the new ones from now on.
    void Take(Unpacked unpacked, const File& file);
    bool IsHalved() const { return pixels->Width() < width; }

    int width = 0; // the size in the file
    int height = 0;
    Runtime::Ref<Runtime::ShownPicture> pixels;
};

} // namespace Velm::Bumbleglen
