#pragma once

#include "runtime/picture/PictureCodec.h"
#include "runtime/picture/ShownPicture.h"

namespace Velm::Bumbleglen
{

/// A picture of the world map. The files have two pixels for each design unit, which a screen of 768 rows
/// can't show: there the picture keeps its size and holds a quarter of the pixels.
class MapPicture : public Runtime::Object
{
public:
    using File = std::shared_ptr<const Runtime::Bytes>;

    /// Plain data, which any thread may make.
    struct Unpacked
    {
        int width = 0; // 0 for a file that is no picture
        int height = 0;
        Runtime::PictureCodec::Pixels pixels;
    };
    static Unpacked Unpack(const Runtime::Bytes& file, bool halved);

    /// Whoever shows the picture shows these pixels from now on.
    void Take(Unpacked unpacked, const File& file);
    bool IsHalved() const { return pixels->Width() < width; }

    int width = 0; // as the file has them
    int height = 0;
    Runtime::Ref<Runtime::ShownPicture> pixels;
};

} // namespace Velm::Bumbleglen
