#pragma once

#include "runtime/picture/Picture.h"

#include <functional>

namespace Runtime
{

/// A picture that is only displayed, so its pixels can be dropped once the screen has a texture of them. They
/// are recreated when a painter has no copy, or no copy of the size that it needs.
class ShownPicture : public Object
{
public:
    using Source = std::function<Ref<Picture>()>;

    /// `source` must recreate the same pixels.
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

    std::unique_ptr<Picture::Copies> texture; // the screen's copy

private:
    const int width, height;
    Ref<Picture> pixels;
    const Source source;
};

} // namespace Runtime
