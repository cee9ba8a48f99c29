#pragma once

#include "runtime/picture/Picture.h"

#include <functional>

namespace Runtime
{

/// A picture that is only ever shown, and so needs no pixels of its own beside the screen's copy. They are
/// made again for a painter that has no copy, or none at the size that it wants.
class ShownPicture : public Object
{
public:
    using Source = std::function<Ref<Picture>()>;

    /// The source gives the same pixels again.
    ShownPicture(const Ref<Picture>& pixels, Source source)
        : width(pixels->Width())
        , height(pixels->Height())
        , pixels(pixels)
        , source(std::move(source))
    {
    }

    int Width() const { return width; }
    int Height() const { return height; }
    Rect Bounds() const { return {0, 0, double(width), double(height)}; }

    const Ref<Picture>& Pixels() { return pixels ? pixels : pixels = source(); }
    void LetGoOfPixels() { pixels = nullptr; }

    std::unique_ptr<Picture::Copies> texture; // the screen's

private:
    const int width, height;
    Ref<Picture> pixels;
    const Source source;
};

} // namespace Runtime
