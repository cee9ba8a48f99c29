/*
 * Draws round marks straight into a picture's pixels. Each public function describes its shape as
 * a `SoftDisc` and hands it to `ForDisc`, which clips it, walks its rows and splits each into a
 * core of full strength and a band where the strength falls off. The functions differ in the two
 * callbacks that change those pixels. Pixels hold straight alpha in their top byte, so blending
 * has to weigh colours by alpha.
 */
#include "Stamps.h"

#include "Lanes.h"
#include "Picture.h"
#include "Pixels.h"

namespace Runtime::Stamps
{

namespace
{

using Lanes::Four;
using Lanes::Pair;

constexpr uint32_t RGB = 0xFFFFFF, OPAQUE = 0xFF000000;

// Clipping also keeps coordinates from being negative, which the rounding in `SpanInside` relies
// on.
Area Clipped(const Area& box, const Picture& picture)
{
    return box.Intersection({0, 0, picture.Width(), picture.Height()});
}

/// Returns the first pixel of a row that lies inside a circle, and the one after the last.
std::pair<int, int> SpanInside(double centre_x, double dy, double radius, int left, int right)
{
    // Pixels exactly on the circle are left out. With a centre of 5 and a radius of 2.5 the ends
    // are 2.5 and 7.5, giving {3, 8}; with a radius of 2 they are 3 and 7, giving {4, 7}.
    const double square = radius * radius - dy * dy;
    if (!(radius > 0 && square > 0))
        return {right, right};
    const double half = std::sqrt(square);
    // Limits the value before the cast, since converting a double beyond the range of int is
    // undefined.
    const auto held = [&](double x) { return x > left ? int(std::min<double>(x, right)) : left; };
    const double from = centre_x - half, to = centre_x + half;
    const int last = held(to);
    return {held(from + 1), last < to && last < right ? last + 1 : last};
}

/// Walks over a disc whose height is its width divided by `squash`. Each row's part of full strength goes to
/// `core(pixels, x, y, count)`, and each pixel of the band to `rim(pixel, x, y, strength)`.
template <class Core, class Rim>
Area ForDisc(Picture& picture, const SoftDisc& disc, double squash, Core core, Rim rim)
{
    const Area box = Clipped(disc.box, picture);
    // One infinite or NaN term makes the whole sum non-finite, so a single test covers them all.
    if (box.IsEmpty() || !std::isfinite(disc.centre.x + disc.centre.y + disc.radius + disc.band + squash))
        return {};
    const double band = std::max(0.0, disc.band);
    const float per_band = band > 0 ? float(1 / band) : 0, radius = float(disc.radius);
    // Points to column 0 of the row, not to the box, so the loops index it with picture
    // coordinates.
    uint32_t* row = picture.Change(box.ToRect()) + size_t(box.y) * picture.Width();
    for (int y = box.y; y < box.Bottom(); y++, row += picture.Width()) {
        // Stretches vertical distances so that an ellipse can be tested as a circle.
        const double dy = (y - disc.centre.y) * squash;
        const auto [first, end] = SpanInside(disc.centre.x, dy, disc.radius, box.x, box.Right());
        // If the row misses the core, both ends equal `end`, and the first `soften` covers the
        // whole span. Without a band the core is the whole span and `rim` is never called.
        const auto [core_first, core_end] = SpanInside(disc.centre.x, dy, disc.radius - band, first, end);
        const auto soften = [&](int from, int to) {
            for (int x = from; x < to; x++) {
                const float dx = float(x - disc.centre.x);
                const float strength = (radius - std::sqrt(dx * dx + float(dy * dy))) * per_band;
                rim(row[x], x, y, strength > 0 ? std::min(strength, 1.f) : 0.f);
            }
        };
        soften(first, core_first);
        if (core_end > core_first)
            core(row + core_first, core_first, y, core_end - core_first);
        soften(core_end, end);
    }
    return box;
}

/// The disc whose band is the antialiased rim of an ellipse. Pixels are measured at their centres.
SoftDisc Antialiased(Point centre, Point radii)
{
    // The strength is a half on the true edge: for a circle with a radius of 10 it is 1 at a
    // distance of 9.5, 0.5 at 10 and 0 at 10.5. Subtracting half a pixel from the centre makes up
    // for `ForDisc` measuring to integer coordinates.
    return {Area::Around({centre.x - radii.x - 1, centre.y - radii.y - 1, 2 * radii.x + 2, 2 * radii.y + 2}),
            centre - Point{0.5, 0.5}, radii.x + 0.5, 1};
}

/// Changes a row four pixels at a time.
template <class Step>
void Change(uint32_t* row, int count, Step step)
{
    int i = 0;
    for (Four pixels; i + 4 <= count; i += 4) {
        std::memcpy(&pixels, row + i, sizeof(pixels));
        pixels = step(pixels);
        std::memcpy(row + i, &pixels, sizeof(pixels));
    }
    // The remaining pixels, up to three, go through the same step in all four lanes, and one lane
    // is kept.
    for (; i < count; i++)
        row[i] = step(Four{} + row[i])[0];
}

// The factor must be 0 to 1. The new alpha is rounded down.
uint32_t WithAlphaTimes(uint32_t pixel, float factor)
{
    return uint32_t(float(Pixels::Alpha(pixel)) * factor) << 24 | (pixel & RGB);
}

/// Normal blending of one colour, with an alpha of 1 to 255, over straight pixels.
struct Coat
{
    Four operator()(Four pixels) const
    {
        const Pair first = Lanes::First(pixels), last = Lanes::Last(pixels);
        // The top byte of the combined value is 255 only if all four pixels are opaque.
        if ((pixels[0] & pixels[1] & pixels[2] & pixels[3]) >= OPAQUE) {
            // Shares count 256ths, so 255 becomes 256 and 128 becomes 129.
            const Pair share = Pair{} + uint16_t(alpha + (alpha >> 7));
            return Lanes::Join(Lanes::Mix(first, colour, share), Lanes::Mix(last, colour, share));
        }
        // The more transparent a pixel is, the more of its new colour comes from the coat.
        using Reals = float __attribute__((vector_size(16)));
        using Wholes = int32_t __attribute__((vector_size(16)));
        // The resulting alpha. An alpha of 128 over 128 gives 191.7, stored as 192, and the coat's
        // share is 171 of 256. It is at least `alpha`, so an alpha of 0 must be kept out to avoid
        // dividing by zero.
        const Reals covered =
            __builtin_convertvector(Wholes(pixels >> 24), Reals) * (1 - alpha / 255.f) + float(alpha);
        const Four shares = Four(__builtin_convertvector(256.f * alpha / covered + 0.5f, Wholes));
        // Repeats each pixel's share for its four 16-bit channels.
        const Pair halves = Pair(shares | shares << 16);
        const Four mixed = Lanes::Join(
            Lanes::Mix(first, colour, __builtin_shufflevector(halves, halves, 0, 0, 1, 1, 2, 2, 3, 3)),
            Lanes::Mix(last, colour, __builtin_shufflevector(halves, halves, 4, 4, 5, 5, 6, 6, 7, 7)));
        return (mixed & RGB) | Four(__builtin_convertvector(covered + 0.5f, Wholes)) << 24;
    }

    Pair colour;
    int alpha;
};

/// Mixes premultiplied values, so that a transparent pixel adds no black.
uint32_t Mixed(uint32_t from, uint32_t to, float share)
{
    const float own = float(Pixels::Alpha(from)) * (1 - share), other = float(Pixels::Alpha(to)) * share;
    const uint32_t alpha = std::min(255u, uint32_t(own + other + 0.5f));
    // Also avoids 0 / 0 below when both pixels are transparent.
    if (alpha == 0)
        return 0;
    const Pair mixed = Lanes::Mix(Lanes::First(Four{from}), Lanes::First(Four{to}),
                                  Pair{} + uint16_t(256 * other / (own + other) + 0.5f));
    return alpha << 24 | (Lanes::Join(mixed, mixed)[0] & RGB);
}

} // namespace

void Erase(Picture& picture, Point centre, double radius)
{
    ForDisc(
        picture, Antialiased(centre, {radius, radius}), 1,
        [](uint32_t* row, int, int, int count) {
            Change(row, count, [](Four pixels) { return pixels & RGB; });
        },
        [](uint32_t& pixel, int, int, float strength) { pixel = WithAlphaTimes(pixel, 1 - strength); });
}

Area Paint(Picture& picture, Point centre, Point radii, uint32_t rgb, double alpha)
{
    const Coat coat = {Lanes::First(Four{} + (OPAQUE | rgb)), int(std::clamp(alpha, 0.0, 1.0) * 255 + 0.5)};
    if (!(radii.x > 0 && radii.y > 0) || coat.alpha == 0)
        return {};
    const auto core = [&](uint32_t* row, int, int, int count) {
        if (coat.alpha == 255)
            Change(row, count, [=](Four) { return Four{} + (OPAQUE | rgb); });
        else
            Change(row, count, coat);
    };
    const auto rim = [&](uint32_t& pixel, int, int, float strength) {
        // A strength that rounds to no alpha is skipped, as `Coat` needs at least 1.
        if (const int weaker = int(float(coat.alpha) * strength + 0.5f))
            pixel = Coat{coat.colour, weaker}(Four{} + pixel)[0];
    };
    return ForDisc(picture, Antialiased(centre, radii), radii.x / radii.y, core, rim);
}

void Reveal(Picture& picture, const Picture& source, const SoftDisc& disc)
{
    if (source.Bounds() != picture.Bounds())
        throw Error("a stamp's source must have the size of its picture");
    const auto at = [&](int x, int y) { return source.Data() + size_t(y) * source.Width() + x; };
    ForDisc(
        picture, disc, 1, [&](uint32_t* row, int x, int y, int count) { std::copy_n(at(x, y), count, row); },
        [&](uint32_t& pixel, int x, int y, float strength) {
            // Keeping the larger alpha stops the soft edge of one stamp from dimming what an
            // earlier one revealed.
            if (const uint32_t faint = WithAlphaTimes(*at(x, y), strength);
                Pixels::Alpha(faint) > Pixels::Alpha(pixel))
                pixel = faint;
        });
}

void Clear(Picture& picture, const SoftDisc& disc)
{
    ForDisc(
        picture, disc, 1, [](uint32_t* row, int, int, int count) { std::fill_n(row, count, 0); },
        [](uint32_t& pixel, int, int, float strength) { pixel = WithAlphaTimes(pixel, 1 - strength); });
}

void Replace(Picture& picture, const Picture& source, const SoftDisc& disc)
{
    if (source.Width() < disc.box.width || source.Height() < disc.box.height)
        throw Error("a stamp's source must cover its box");
    const auto at = [&](int x, int y) {
        // Uses the unclipped box: if it starts at -3, the picture's column 0 takes the source's
        // column 3.
        return source.Data() + size_t(y - disc.box.y) * source.Width() + (x - disc.box.x);
    };
    ForDisc(
        picture, disc, 1, [&](uint32_t* row, int x, int y, int count) { std::copy_n(at(x, y), count, row); },
        [&](uint32_t& pixel, int x, int y, float strength) {
            // Mixing equal pixels could still change them, as `Mixed` drops the colour of a
            // transparent one.
            if (pixel != *at(x, y))
                pixel = Mixed(pixel, *at(x, y), strength);
        });
}

} // namespace Runtime::Stamps
