#pragma once

#include "runtime/picture/Picture.h"

#include <memory>
#include <string>
#include <string_view>

typedef struct _cairo cairo_t;

namespace Runtime
{

/// Something drawn by lines and areas, without pixels of its own. It is rasterised at the scale at which it
/// is shown (the smallest power of two not below it, times the device's scale) and kept until a larger one is
/// needed.
class VectorArt : public Object
{
public:
    struct Raster
    {
        Ref<Picture> picture; // none when nothing is covered
        Matrix matrix;        // from the picture's pixels to the art's coordinates
    };

    virtual Rect Bounds() const = 0; // line widths included
    /// The art at a scale; the screen passes its own through `device_scale`.
    const Raster& At(double scale, double device_scale = 1);
    /// The same with every opacity at 1: what it covers, for masks and hit tests.
    const Raster& Coverage(double scale, double device_scale = 1);
    bool Covers(Point point);

    /// SVG markup: a whole document or the inside of one. Parsed when it is first measured or drawn; broken
    /// markup covers nothing and logs one line. Equal markup gives the same object.
    static Ref<VectorArt> FromSvg(std::string_view markup);

protected:
    /// Draws with the context scaled to the art's coordinates. In coverage every opacity is 1.
    virtual void Render(cairo_t* context, bool coverage) = 0;
    void Invalidate(); // what is drawn has changed

private:
    Raster normal, coverage;
    double normal_scale = 0, coverage_scale = 0;
};

} // namespace Runtime
