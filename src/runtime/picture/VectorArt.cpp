#include "runtime/picture/VectorArt.h"

#include "Pixels.h"

#include <cairo.h>
#include <cmath>

namespace Runtime
{

namespace
{

const int MARGIN = 1;         // transparent pixels around a raster, so that its edges are smooth when scaled
const size_t MAX_RASTERS = 3; // per list; each is for another device scale, such as the screen's
const int HIT_SIZE = 256;     // the minimum pixels along the longer side of a raster for hit tests
const double FLAT_AREA = 512 * 512; // smaller art of one colour keeps its soft edges

/// The pixels of all rasters together; new art gets at most half of what is left, but always a few. Our
/// screens have up to a tenth of them, on a large display.
const double MOST_TOGETHER = 64 << 20;
const double LEAST_PIXELS = 64 * 64;

/// The pixels of a raster. They count for as long as they exist.
class RasterPicture : public Picture
{
public:
    RasterPicture(int width, int height)
        : Picture(width, height)
        , count(double(width) * height)
    {
        all += count;
    }
    static double Left() { return MOST_TOGETHER - all; }

protected:
    ~RasterPicture() override { all -= count; }

private:
    static inline double all = 0;
    const double count;
};

/// True when the picture is opaque in every pixel that lies wholly inside the rectangle.
bool IsFilled(const Picture& picture, const Rect& rect)
{
    constexpr double ROUNDING = 1.0 / 512;
    const int left = int(std::ceil(rect.Left() - ROUNDING)), right = int(rect.Right() + ROUNDING);
    const int top = int(std::ceil(rect.Top() - ROUNDING)), bottom = int(rect.Bottom() + ROUNDING);
    for (int y = std::max(0, top); y < std::min(picture.Height(), bottom); y++) {
        const uint32_t* row = picture.Data() + size_t(y) * picture.Width();
        uint32_t all = 0xFF000000;
        for (int x = std::max(0, left); x < std::min(picture.Width(), right); x++)
            all &= row[x];
        if (all < 0xFF000000)
            return false;
    }
    return true;
}

double StepAbove(double scale)
{
    if (!(scale > 0) || !std::isfinite(scale))
        return 1;
    return std::exp2(std::clamp(std::ceil(std::log2(scale) - 1e-6), -10.0, 10.0));
}

} // namespace

const VectorArt::Raster& VectorArt::At(double scale, double device_scale)
{
    return Find(normal, scale, device_scale, false);
}

const VectorArt::Raster& VectorArt::Coverage(double scale, double device_scale)
{
    return Find(covered, scale, device_scale, true);
}

const VectorArt::Raster& VectorArt::Find(std::vector<Kept>& rasters, double scale, double device_scale,
                                         bool coverage)
{
    const double wanted = StepAbove(scale) * (device_scale > 0 ? device_scale : 1) * Fineness();
    // The scales for one device scale differ by powers of two, and the largest raster serves them all.
    const auto is_akin = [=](const Kept& kept) {
        const double steps = std::log2(kept.scale / wanted);
        return std::abs(steps - std::round(steps)) < 1e-6;
    };
    auto found = std::find_if(rasters.begin(), rasters.end(), is_akin);
    if (found == rasters.end() || found->scale < wanted * (1 - 1e-6)) {
        Kept made = {wanted, Rasterise(wanted, coverage)};
        if (found == rasters.end() && rasters.size() == MAX_RASTERS)
            --found;
        if (found != rasters.end())
            rasters.erase(found);
        found = rasters.insert(rasters.end(), std::move(made));
    }
    std::rotate(rasters.begin(), found, found + 1);
    return rasters.front().raster;
}

VectorArt::Raster VectorArt::Rasterise(double scale, bool coverage)
{
    const Rect bounds = Bounds();
    if (bounds.IsEmpty())
        return {};
    const double longest = std::max(bounds.width, bounds.height), area = bounds.width * bounds.height;
    const double most = std::clamp<double>(RasterPicture::Left() / 2, LEAST_PIXELS, MAX_PIXELS);
    scale = std::min({scale, (Picture::MAX_SIDE - 2 * MARGIN - 2) / longest, std::sqrt(most / area)});
    const double left = std::floor(bounds.Left() * scale) - MARGIN;
    const double top = std::floor(bounds.Top() * scale) - MARGIN;
    int width = int(std::ceil(bounds.Right() * scale) + MARGIN - left);
    int height = int(std::ceil(bounds.Bottom() * scale) + MARGIN - top);
    Matrix to_pixels = {scale, 0, 0, scale, -left, -top};
    Raster raster = {nullptr, {1 / scale, 0, 0, 1 / scale, left / scale, top / scale}};
    if (bounds.width * bounds.height >= FLAT_AREA && IsFlat()) {
        width = height = 1;
        raster.matrix = {bounds.width, 0, 0, bounds.height, bounds.x, bounds.y};
        to_pixels = raster.matrix.Inverted();
    }

    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
    cairo_t* context = cairo_create(surface);
    cairo_translate(context, to_pixels.tx, to_pixels.ty);
    cairo_scale(context, to_pixels.a, to_pixels.d);
    Render(context, coverage);
    cairo_surface_flush(surface);

    if (const uint8_t* data = cairo_image_surface_get_data(surface)) {
        const Ref<Picture> picture = Make<RasterPicture>(width, height);
        uint32_t* row = picture->Change(picture->Bounds());
        const int stride = cairo_image_surface_get_stride(surface);
        bool covers = false;
        for (int y = 0; y < height; ++y, data += stride, row += width)
            covers |= Pixels::Unpremultiply(reinterpret_cast<const uint32_t*>(data), row, width);
        if (covers)
            raster.picture = picture;
        raster.fills_bounds = coverage && IsFilled(*picture, raster.matrix.Inverted().Apply(bounds));
    }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    return raster;
}

bool VectorArt::Covers(Point point)
{
    const Rect bounds = Bounds();
    if (!bounds.Contains(point))
        return false;
    const Raster& raster = Coverage(HIT_SIZE / std::max(bounds.width, bounds.height));
    if (!raster.picture)
        return false;
    const Point pixel = raster.matrix.Inverted().Apply(point);
    return raster.picture->IsSolid(int(pixel.x), int(pixel.y));
}

void VectorArt::Invalidate()
{
    normal.clear();
    covered.clear();
}

} // namespace Runtime
