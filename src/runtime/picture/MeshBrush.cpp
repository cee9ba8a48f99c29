/*
 * Shapes become textured triangles whose soft edges come from the alpha of one white texture,
 * built on first use. `Box` and `RoundEnd` append a small grid of points and `Connect` turns it
 * into triangles; both arrays are static and hold them until `Flush` draws everything in a single
 * call. One call carries one colour, so `SetColour` flushes what is pending before it switches.
 */
#include "MeshBrush.h"

#include "runtime/picture/Picture.h"

#include <cmath>

namespace Runtime
{

namespace
{

const size_t MAX_POINTS = 65000;
const double OVERLAP = 1.0 / 16; // pixels by which a round end overlaps its line, to avoid a gap

/// A texture of white antialiased shapes: discs of increasing size, a corner, and cross-sections (slices) of
/// thin lines. Drawing a thin line with a corner on each side would take three times as many triangles.
class Tips
{
public:
    static const Tips& Get()
    {
        static const Tips& tips = *new Tips; // never destroyed, since it would outlive the screen
        return tips;
    }

    struct Disc
    {
        double diameter;
        float centre_x, centre_y, half; // of its place in the picture
    };
    /// Returns the smallest disc with at least that diameter, or else the largest.
    const Disc& Find(double diameter) const
    {
        // Each step is larger by a factor of 2^(1/4). A diameter of 10 gives 3.32 * 4 = 13.29,
        // rounded up to step 14, a disc of 11.3. The small subtraction keeps a rounding error from
        // pushing an exact size to the next disc.
        const double step = std::ceil(std::log2(std::max(diameter, 1.0)) * STEPS - 1e-6);
        return discs[size_t(std::min(step, double(COUNT - 1)))];
    }

    /// The pixels of a line's cross-section, top to bottom. To their left it is transparent.
    struct Slice
    {
        float left, top, bottom;
    };
    static constexpr double WIDEST_SLICE = 8;
    const Slice& FindSlice(double width) const
    {
        // Rounds to the nearest eighth of a pixel: 2.3 gives 10.9, so slice 10, which is 2.25
        // wide. A width above `WIDEST_SLICE` would index past the array.
        return slices[size_t(std::max(width - 1, 0.0) * SLICES + 0.5)];
    }

    Ref<Picture> picture;
    /// The texture coordinate at which the corner is transparent.
    static constexpr float CORNER = 0.5f;

private:
    static constexpr int STEPS = 4; // for each doubling
    static constexpr int COUNT = 6 * STEPS + 1;
    static constexpr int SLICES = 8; // for each pixel of width
    static constexpr int WIDTH = 256, HEIGHT = 152, SLICE_HEIGHT = 10;

    Tips()
        : picture(Make<Picture>(WIDTH, HEIGHT + SLICE_HEIGHT))
    {
        // Pixel 0 stays transparent and pixels 1 and 2 are white, so a coordinate that goes from
        // 0.5 to 1.5 fades from nothing to full when filtered.
        for (int y = 1; y < 3; ++y)
            for (int x = 1; x < 3; ++x)
                picture->SetPixel(x, y, 0xFFFFFFFF);
        int left = 4, top = 0, row = 0;
        for (int i = COUNT - 1; i >= 0; --i) {
            const double diameter = std::exp2(double(i) / STEPS);
            // The two extra pixels leave a transparent margin around the disc, so its rim can fade
            // out.
            const int cell = int(std::ceil(diameter)) + 2;
            if (left + cell > WIDTH) {
                left = 0;
                top += row;
                row = 0;
            }
            Draw(left, top, cell, diameter / 2);
            discs[size_t(i)] = {diameter, float(left + cell / 2.0), float(top + cell / 2.0),
                                float(cell / 2.0)};
            left += cell;
            row = std::max(row, cell);
        }
        for (size_t i = 0; i < slices.size(); ++i)
            DrawSlice(i, 1 + double(i) / SLICES);
    }

    void DrawSlice(size_t index, double width)
    {
        // The box reaches half a pixel beyond the line on both sides, so `width` + 1 pixels are
        // spread over `count` steps. A width of 2.5 gives 4 steps of 0.875 pixels and the alphas
        // 0, 0.875, 1, 0.875, 0.
        const int left = int(index) * 3, count = int(std::ceil(width + 1));
        for (int y = 0; y <= count; ++y) {
            const double inside = std::min(y, count - y) * (width + 1) / count;
            const uint32_t alpha = uint32_t(std::min(inside, 1.0) * 255 + 0.5);
            for (const int x : {1, 2})
                picture->SetPixel(left + x, HEIGHT + y, alpha ? alpha << 24 | 0xFFFFFF : 0);
        }
        // The halves address pixel centres. The column at `left` stays transparent, which lets the
        // ends of a thin line fade.
        slices[index] = {float(left) + 0.5f, HEIGHT + 0.5f, float(HEIGHT + count) + 0.5f};
    }

    void Draw(int left, int top, int cell, double radius)
    {
        for (int y = 0; y < cell; ++y)
            for (int x = 0; x < cell; ++x) {
                const double distance = std::hypot(x + 0.5 - cell / 2.0, y + 0.5 - cell / 2.0);
                const double covered = std::clamp(radius + 0.5 - distance, 0.0, 1.0);
                if (const uint32_t alpha = uint32_t(covered * 255 + 0.5))
                    picture->SetPixel(left + x, top + y, alpha << 24 | 0xFFFFFF);
            }
    }

    std::array<Disc, COUNT> discs;
    std::array<Slice, size_t((WIDEST_SLICE - 1) * SLICES + 1)> slices;
};

// The absolute value is the area of the parallelogram that the two vectors span.
double Cross(Point a, Point b)
{
    return a.x * b.y - a.y * b.x;
}

/// One axis of a box whose size is in pixels: the vertex positions as fractions of the side, and the texture
/// coordinates that fade its edges.
struct Fade
{
    int count = 0;
    std::array<double, 4> places;
    std::array<float, 4> texels;

    Fade(double size, const Tips::Slice& slice)
    {
        // The slice already holds the whole profile, so two places do instead of four.
        Add(-0.5 / size, slice.top);
        Add(1 + 0.5 / size, slice.bottom);
    }
    Fade(double size, float none, bool hard_start = false, bool hard_end = false)
    {
        // A side below one pixel never reaches full alpha: at 0.25 the ramp stops at 0.25, which
        // keeps the total coverage right. A side of 10 gets ramps from -0.5 to 0.5 and from 9.5 to
        // 10.5 pixels.
        const float full = none + float(std::min(size, 1.0));
        if (hard_start) {
            Add(0, full);
        } else {
            Add(-0.5 / size, none);
            Add(std::min(0.5, size - 0.5) / size, full);
        }
        if (hard_end) {
            Add(1, full);
        } else {
            Add(std::max(0.5, size - 0.5) / size, full);
            Add(1 + 0.5 / size, none);
        }
    }

private:
    void Add(double place, float texel)
    {
        places[size_t(count)] = place;
        texels[size_t(count++)] = texel;
    }
};

} // namespace

std::vector<MeshPoint> MeshBrush::points;
std::vector<uint16_t> MeshBrush::indices;

MeshBrush::MeshBrush(Painter& painter, const ColorTransform& colour)
    : painter(painter)
    , outer(colour)
    , colour(colour)
{
}

void MeshBrush::SetColour(uint32_t rgb, double alpha)
{
    ColorTransform own;
    // The texture is white, so scaling its channels yields the colour itself.
    own.red = (rgb >> 16 & 255) / 255.0;
    own.green = (rgb >> 8 & 255) / 255.0;
    own.blue = (rgb & 255) / 255.0;
    own.alpha = alpha;
    own = own.Then(outer);
    if (own == colour)
        return;
    Flush();
    colour = own;
}

void MeshBrush::Box(Point corner, Point along, Point across, bool joins_start, bool joins_end)
{
    const double area = std::abs(Cross(along, across));
    // Written as a negation so that a NaN is rejected too. Past this point neither side has a
    // length of zero.
    if (!(area > 1e-6))
        return;
    // The area divided by one side is the distance between the two edges parallel to it, so fades
    // keep their width in a skewed box.
    const double length = area / across.Length(), width = area / along.Length();
    const bool is_thin = width >= 1 && width <= Tips::WIDEST_SLICE;
    // Other widths have no slice, so 1 merely keeps the index in range and the result goes unused.
    const Tips::Slice& slice = Tips::Get().FindSlice(is_thin ? width : 1);
    const Fade columns(length, is_thin ? slice.left : Tips::CORNER, joins_start, joins_end);
    const Fade rows = is_thin ? Fade(width, slice) : Fade(width, Tips::CORNER);
    for (size_t y = 0; y < size_t(rows.count); ++y)
        for (size_t x = 0; x < size_t(columns.count); ++x) {
            const Point place = corner + along * columns.places[x] + across * rows.places[y];
            points.push_back({float(place.x), float(place.y), columns.texels[x], rows.texels[y]});
        }
    Connect(columns.count, rows.count);
}

void MeshBrush::RoundEnd(Point end, Point along, Point across)
{
    const Tips::Disc& disc = Tips::Get().Find(2 * std::max(along.Length(), across.Length()));
    // The disc's rim lies at `diameter` / 2 but its cell reaches out to `half`. Enlarging by that
    // ratio, 66 / 64 for the largest disc, puts the rim on the given radii.
    const double reach = 2 * disc.half / disc.diameter;
    const double overlap = OVERLAP / disc.half;
    for (const double side : {-1.0, 1.0})
        for (const double ahead : {-overlap, 1.0}) {
            const Point place = end + along * (reach * ahead) + across * (reach * side);
            points.push_back({float(place.x), float(place.y), disc.centre_x + float(ahead) * disc.half,
                              disc.centre_y + float(side) * disc.half});
        }
    Connect(2, 2);
}

void MeshBrush::Connect(int columns, int rows)
{
    const size_t first = points.size() - size_t(columns * rows);
    size_t next = indices.size();
    indices.resize(next + size_t((columns - 1) * (rows - 1) * 6));
    for (int y = 0; y + 1 < rows; ++y)
        for (int x = 0; x + 1 < columns; ++x) {
            // A grid of 2 by 2 that starts at point 8 gives the triangles 8, 9, 10 and 9, 11, 10.
            const size_t a = first + size_t(y * columns + x), b = a + size_t(columns);
            for (const size_t corner : {a, a + 1, b, a + 1, b + 1, b})
                indices[next++] = uint16_t(corner);
        }
    // Indices have 16 bits. A grid adds at most 16 points, so none exceeds 65015 before the arrays
    // are emptied.
    if (points.size() > MAX_POINTS)
        Flush();
}

void MeshBrush::Flush()
{
    if (!points.empty())
        painter.DrawMesh(*Tips::Get().picture, points.data(), int(points.size()), indices.data(),
                         int(indices.size()), {}, colour);
    // Clearing keeps the allocated memory for the next brush.
    points.clear();
    indices.clear();
}

} // namespace Runtime
