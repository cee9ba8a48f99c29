#pragma once

#include "runtime/picture/Picture.h"

#include <string_view>
#include <vector>

typedef struct _cairo cairo_t;

namespace Runtime
{

/// Something drawn by lines and areas, without pixels of its own. It is rasterised at the scale at which it
/// is shown (the smallest power of two not below it, times the device's scale) and the raster is kept, so
/// that an object may grow, shrink and turn without being drawn anew at every step.
class VectorArt : public Object
{
public:
    /// No raster has more pixels than this: art that is larger than any screen is drawn less finely.
    static constexpr int MAX_PIXELS = 8 << 20;

    struct Raster
    {
        Ref<Picture> picture; // none when nothing is covered
        Matrix matrix;        // from the picture's pixels to the art's coordinates
    };

    virtual Rect Bounds() const = 0; // line widths included
    /// The art at a scale; the screen passes its own through `device_scale`. The reference holds until the
    /// next call.
    const Raster& At(double scale, double device_scale = 1);
    /// The same with every opacity at 1: what it covers, for masks and hit tests.
    const Raster& Coverage(double scale, double device_scale = 1);
    virtual bool Covers(Point point);
    void DropRasters() { Invalidate(); } // they are made anew when they are asked for

    /// SVG markup: a whole document, or the inside of one. Its coordinates are the art's own (those of the
    /// `viewBox` where there is one; the document's width and height don't matter). Nothing outside the
    /// markup is ever read, and pictures inside it are not shown. Parsed when it is first measured or drawn;
    /// broken markup covers nothing and logs one line. Equal markup gives the same object.
    static Ref<VectorArt> FromSvg(std::string_view markup);

protected:
    /// Draws with the context scaled to the art's coordinates. In coverage every opacity is 1.
    virtual void Render(cairo_t* context, bool coverage) = 0;
    /// How many times finer than shown the art is rasterised: 2 keeps small letters crisp between two pixels.
    virtual double Fineness() const { return 1; }
    /// One colour all over its bounds. When it is large, as a veil over the screen is, one pixel stands for
    /// it.
    virtual bool IsFlat() const { return false; }
    void Invalidate(); // what is drawn has changed

private:
    struct Kept
    {
        double scale;
        Raster raster;
    };

    const Raster& Find(std::vector<Kept>& rasters, double scale, double device_scale, bool coverage);
    Raster Rasterise(double scale, bool coverage);

    std::vector<Kept> normal, covered; // last used first
};

} // namespace Runtime
