#pragma once

#include "runtime/picture/Picture.h"

#include <string_view>
#include <vector>

typedef struct _cairo cairo_t;

namespace Runtime
{

/// The base class of art that is made of lines and fills. It is rasterised at the displayed scale, rounded up
/// to a power of two and multiplied by the device's scale. The raster is cached, so an object can grow,
/// shrink and rotate without being rasterised in every frame.
class VectorArt : public Object
{
public:
    /// The most pixels in a raster. Art that would need more is rasterised at a lower resolution.
    static constexpr int MAX_PIXELS = 8 << 20;

    struct Raster
    {
        Ref<Picture> picture;      // null if the art is empty
        Matrix matrix;             // from the picture's pixels to the art's coordinates
        bool fills_bounds = false; // with `Coverage`: true if no pixel inside the bounds is transparent
    };

    virtual Rect Bounds() const = 0; // line widths included
    /// Returns the raster for a scale; the screen passes its own scale as `device_scale`. The reference is
    /// valid until the next call.
    const Raster& At(double scale, double device_scale = 1);
    /// Like `At`, but with every opacity set to 1, for masks and hit tests.
    const Raster& Coverage(double scale, double device_scale = 1);
    virtual bool Covers(Point point);
    void DropRasters() { Invalidate(); } // they are recreated on demand

    /// Creates art from SVG markup, either a whole document or its content. The art uses the markup's
    /// coordinates (those of the `viewBox` if there is one; the document's width and height are ignored).
    /// External resources are never read, and embedded pictures are not shown. The markup is parsed when it
    /// is first measured or drawn; if it is broken, the art is empty and a line is logged. Equal markup
    /// returns the same object.
    static Ref<VectorArt> FromSvg(std::string_view markup);

protected:
    /// Draws the art. `context` is scaled to the art's coordinates. If `coverage` is set, every opacity must
    /// be 1.
    virtual void Render(cairo_t* context, bool coverage) = 0;
    /// The oversampling factor of the raster. 2 keeps small letters crisp at fractional positions.
    virtual double Fineness() const { return 1; }
    /// Returns true if the art fills its bounds with one colour. If it is also large, such as an overlay over
    /// the whole screen, its raster is a single pixel.
    virtual bool IsFlat() const { return false; }
    void Invalidate(); // call it when the art has changed

private:
    struct Kept
    {
        double scale;
        Raster raster;
    };

    const Raster& Find(std::vector<Kept>& rasters, double scale, double device_scale, bool coverage);
    Raster Rasterise(double scale, bool coverage);

    std::vector<Kept> normal, covered; // most recently used first
};

} // namespace Runtime
