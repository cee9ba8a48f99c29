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

/// A grid of 32-bit pixels, 0xAARRGGBB with straight colour, that any number of display objects can show. A
/// pixel of alpha 0 or 1 keeps its exact red, green and blue. Reads outside give 0, writes outside are
/// dropped. Rectangles are cut to whole pixels, toward zero, and clipped. What the screen shows follows every
/// change at the next drawing.
class Picture : public Object
{
public:
    static constexpr int MAX_SIDE = 8192;

    /// Filled with one colour. Fractions of the size are cut; below 1 and above `MAX_SIDE` it throws, and for
    /// not-a-number.
    Picture(double width, double height, uint32_t argb = 0);

    int Width() const { return width; }
    int Height() const { return height; }
    Rect Bounds() const { return {0, 0, double(width), double(height)}; }

    uint32_t Pixel(int x, int y) const { return IsInside(x, y) ? pixels[size_t(y) * width + x] : 0; }
    void SetPixel(int x, int y, uint32_t argb)
    {
        if (!IsInside(x, y))
            return;
        pixels[size_t(y) * width + x] = argb;
        MarkChanged(x, y, 1, 1);
    }

    void Fill(const Rect& rect, uint32_t argb);
    /// Puts pixels in place of those at (x, y), without blending. `source` may be this picture.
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
    /// Multiplies the alpha by that of the mask, colour kept; fractions are cut, so repeated strokes end at
    /// 0.
    void MultiplyAlpha(const Picture& mask, int x, int y);
    void Transform(const Rect& rect, const ColorTransform& colour);

    struct DrawOptions
    {
        Matrix matrix = {};
        ColorTransform colour = {};
        const Rect* clip = nullptr;
        bool smooth = true;
    };
    /// Draws an object with its children, masks and texts, shown or not. Its own place, scale, rotation and
    /// alpha are not applied; the caller passes them. Pixels that nothing covers stay as they are.
    void Draw(DisplayObject& object, const DrawOptions& options);
    void Draw(DisplayObject& object, const Matrix& matrix = {});

    /// Smallest rectangle around the pixels of which the bits under `mask` equal `argb` (or differ from it);
    /// empty when there are none.
    Rect Find(uint32_t mask, uint32_t argb, bool equal = true) const;

    Ref<Picture> Clone() const;
    /// A new picture of the rectangle's size; what lies outside this one is transparent.
    Ref<Picture> Part(const Rect& rect) const;
    /// Gives the memory back at once. Whoever shows the picture shows nothing from then on.
    void Free();
    bool IsFreed() const { return pixels.empty(); }

    /// Direct access for loops over many pixels: row after row, width x height. The rectangle tells what the
    /// caller is going to change.
    const uint32_t* Data() const { return pixels.data(); }
    uint32_t* Change(const Rect& rect);

    Bytes EncodePng() const;                  // every pixel exactly
    Bytes EncodeJpeg(int quality = 80) const; // 0 to 100; the colour alone

    /// Decodes PNG, JPEG or GIF within the call; throws for anything else and for more than `MAX_SIDE` on a
    /// side.
    static Ref<Picture> Decode(const Bytes& bytes);
    /// Decodes on a background thread. Reports the picture, or none for bytes that are no picture; the
    /// callback's object is kept until then.
    static void DecodeLater(Bytes bytes, const Callback<const Ref<Picture>&>& done);

    /// The copy that a painter keeps of the pixels, freed with them.
    struct Copies
    {
        virtual ~Copies() = default;
    };
    std::unique_ptr<Copies> texture;
    /// What changed since the painter last asked; the painter empties it.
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
    /// Steps through the rows of a rectangle, alone or together with the rows of another picture.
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
