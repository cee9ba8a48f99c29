#include "runtime/picture/VectorArt.h"

#include "Pixels.h"

#include "runtime/loop/Clock.h"

#include <cairo.h>
#include <cmath>
#include <ctime>

namespace Runtime
{

namespace
{

const int MARGIN = 1;         // transparent pixels around a raster, so that its edges are smooth when scaled
const size_t MAX_RASTERS = 3; // per list; each is for another device scale, such as the screen's
const int HIT_SIZE = 256;     // the minimum pixels along the longer side of a raster for hit tests
const double FLAT_AREA = 512 * 512; // smaller art of one colour keeps its soft edges

// Pixels times shapes that take a tenth of a second at most, even with gradients and masks.
const double SURELY_QUICK = 1e7;
const double FIRST_TRIAL = 64 * 64; // pixels
const double TRIAL_STEP = 4;        // in scale

/// The pixels of all rasters together; new art gets at most half of what is left. Our screens have up to a
/// fifth of them, on a large display.
const double MOST_TOGETHER = 32 << 20;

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

/// Counts the seconds in which art was rasterised since the last beat.
class WorkOfBeat
{
public:
    static constexpr double MOST = 0.5; // what we draw ourselves takes a few hundredths

    double Left()
    {
        if (std::exchange(beat, Clock::Milliseconds()) != Clock::Milliseconds())
            done = 0;
        return MOST - done;
    }
    static double Now() // without the work of other threads, such as the decoding of pictures
    {
        timespec time = {};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return time.tv_sec + time.tv_nsec / 1e9;
    }
    double Add(double start)
    {
        const double seconds = Now() - start;
        done += seconds;
        return seconds;
    }

private:
    double beat = 0, done = 0;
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
        Kept made = Rasterise(wanted, coverage);
        if (found == rasters.end() && rasters.size() == MAX_RASTERS)
            --found;
        if (found != rasters.end())
            rasters.erase(found);
        found = rasters.insert(rasters.end(), std::move(made));
    }
    std::rotate(rasters.begin(), found, found + 1);
    return rasters.front().raster;
}

VectorArt::Kept VectorArt::Rasterise(double wanted, bool coverage)
{
    const Rect bounds = Bounds();
    if (bounds.IsEmpty())
        return {wanted, {}};
    const double longest = std::max(bounds.width, bounds.height), area = bounds.width * bounds.height;
    const double most =
        takes_its_time ? MAX_PIXELS : std::clamp<double>(RasterPicture::Left() / 2, FIRST_TRIAL, MAX_PIXELS);
    const double scale =
        std::min({wanted, (Picture::MAX_SIDE - 2 * MARGIN - 2) / longest, std::sqrt(most / area)});
    if (takes_its_time || area * scale * scale * Density() <= SURELY_QUICK)
        return {wanted, Fill(scale, coverage)};

    // Small pictures tell how long a large one would take.
    static WorkOfBeat work;
    for (double tried = std::sqrt(FIRST_TRIAL / area); tried < scale; tried *= TRIAL_STEP) {
        const double left = work.Left(), start = work.Now();
        const Raster small = Fill(tried, coverage);
        const double growth = std::pow(std::min(TRIAL_STEP, scale / tried), 2);
        const double expected = work.Add(start) * growth;
        if (expected > WorkOfBeat::MOST)
            return {wanted, small};
        if (expected > left)
            return {wanted / 2, small}; // there is time in a later beat
    }
    const double start = work.Now();
    const Raster whole = Fill(scale, coverage);
    work.Add(start);
    return {wanted, whole};
}

VectorArt::Raster VectorArt::Fill(double scale, bool coverage)
{
    const Rect bounds = Bounds();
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
