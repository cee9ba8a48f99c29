#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Runtime
{

class DisplayObject;

/// A grid of 32-bit pixels, 0xAARRGGBB with straight (not premultiplied) colour, that any number of display
/// objects can show. A pixel of alpha 0 or 1 keeps its exact red, green and blue. Reads outside the picture
/// return 0, and writes outside are ignored. Rectangles are truncated to whole pixels and clipped. Changes
/// appear on the screen the next time it is drawn.
class Picture : public Object
{
public:
    static constexpr int MAX_SIDE = 8192;
    /// A pixel with at least this alpha counts in hit tests.
    static constexpr uint32_t SOLID_ALPHA = 10;

    /// Creates a picture filled with one colour. The size is truncated to whole pixels. Throws if a side is
    /// below 1, above `MAX_SIDE` or NaN.
    Picture(double width, double height, uint32_t argb = 0);

    int Width() const { return width; }
    int Height() const { return height; }
    Rect Bounds() const { return {0, 0, double(width), double(height)}; }

    uint32_t Pixel(int x, int y) const { return IsInside(x, y) ? pixels[size_t(y) * width + x] : 0; }
    bool IsSolid(int x, int y) const { return Pixel(x, y) >> 24 >= SOLID_ALPHA; }
    void SetPixel(int x, int y, uint32_t argb)
    {
        if (!IsInside(x, y))
            return;
        pixels[size_t(y) * width + x] = argb;
        MarkChanged(x, y, 1, 1);
    }

    void Fill(const Rect& rect, uint32_t argb);
    /// Copies `part` of `source` to (x, y), without blending. `source` may be this picture.
    void Copy(const Picture& source, const Rect& part, int x, int y);
    enum class Channel
    {
        BLUE = 0,
        GREEN = 8,
        RED = 16,
        ALPHA = 24
    };
    void CopyChannel(const Picture& source, const Rect& part, int x, int y, Channel from, Channel to);
    /// Each channel becomes (source x multiplier + own x (256 - multiplier)) / 256.
    void Merge(const Picture& source, const Rect& part, int x, int y, int red, int green, int blue,
               int alpha);
    void Transform(const Rect& rect, const ColorTransform& colour);

    struct DrawOptions
    {
        Matrix matrix = {};
        ColorTransform colour = {};
        const Rect* clip = nullptr;
        bool smooth = true;
    };
    /// Draws an object with its children, masks and texts, even if it is hidden. Its own position, scale,
    /// rotation and alpha are not applied; the caller passes them in. Pixels that it doesn't cover stay
    /// unchanged.
    void Draw(DisplayObject& object, const DrawOptions& options);
    void Draw(DisplayObject& object, const Matrix& matrix = {});

    /// Returns the bounding box of the pixels whose bits under `mask` equal `argb` (or differ from it, if
    /// `equal` is false). It is empty if no pixel matches.
    Rect Find(uint32_t mask, uint32_t argb, bool equal = true) const;

    Ref<Picture> Clone() const;
    /// Returns a copy of a rectangle as a new picture. Any part outside this picture is transparent.
    Ref<Picture> Part(const Rect& rect) const;
    /// Frees the pixels at once. Objects that show the picture draw nothing from then on.
    void Free();
    bool IsFreed() const { return pixels.empty(); }

    /// Direct access to the width x height pixels, row by row, for fast loops. Pass `Change` the rectangle
    /// that you are going to modify.
    const uint32_t* Data() const { return pixels.data(); }
    uint32_t* Change(const Rect& rect);

    Bytes EncodePng() const;                  // lossless
    Bytes EncodeJpeg(int quality = 80) const; // quality is 0 to 100; alpha is dropped

    /// Decodes PNG, JPEG or GIF synchronously. Throws for any other format, and if a side exceeds `MAX_SIDE`.
    static Ref<Picture> Decode(const Bytes& bytes);
    /// Decodes on a background thread and calls `done` with the picture, or with null if decoding fails. The
    /// callback's object is kept alive until then. The picture is halved as often as both its sides stay at
    /// least `enough` pixels long.
    static void DecodeLater(Bytes bytes, const Callback<const Ref<Picture>&>& done, int enough = MAX_SIDE);

    /// A painter's own copy of the pixels, such as a texture. It is freed together with the pixels.
    struct Copies
    {
        virtual ~Copies() = default;
    };
    std::unique_ptr<Copies> texture;
    /// The area that has changed since the painter last updated its copy. The painter resets it.
    Rect changed;

protected:
    ~Picture() override;

private:
    Picture(int width, int height, std::vector<uint32_t> pixels);
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);

    bool IsInside(int x, int y) const
    {
        return unsigned(x) < unsigned(width) && unsigned(y) < unsigned(height);
    }
    void MarkChanged(int x, int y, int w, int h)
    {
        if (x < changed.x || y < changed.y || x + w > changed.Right() || y + h > changed.Bottom())
            GrowChanged({double(x), double(y), double(w), double(h)});
    }
    void GrowChanged(const Rect& rect);
    /// Calls `step` for each row of a rectangle, optionally with the matching row of another picture.
    template <class Step>
    void ForRows(const Rect& rect, Step step);
    template <class Step>
    void ForRows(const Picture& source, const Rect& part, int x, int y, Step step);
    template <class Step>
    void Combine(const Picture& source, const Rect& part, int x, int y, Step step);

    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;
};

} // namespace Runtime
