#include "ScreenPainter.h"

#include "runtime/display/DisplayObject.h"
#include "runtime/loop/Clock.h"
#include "runtime/picture/ShownPicture.h"
#include "runtime/picture/VectorArt.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Runtime
{

namespace
{

/// An offset below this fraction of a pixel is invisible.
constexpr double NOTICEABLE = 1.0 / 512;
/// The milliseconds for which art and masks keep their pixels after they have left the screen.
constexpr double ART_KEPT = 5000;
/// From this many pixels on, a full-size texture is too costly to make for a few triangles of a mesh.
constexpr int LARGE_PICTURE = 256 * 256;

bool IsWhole(double value)
{
    return std::abs(value - std::round(value)) < NOTICEABLE;
}

/// True for a rectangle that covers every pixel wholly or not at all.
bool IsOnPixels(const Rect& rect)
{
    return IsWhole(rect.Left()) && IsWhole(rect.Top()) && IsWhole(rect.Right()) && IsWhole(rect.Bottom());
}

/// Returns true if the part's pixels map one to one onto the screen's.
bool IsPixelForPixel(const Matrix& matrix, const Rect& part)
{
    return matrix.IsUpright() && std::abs(matrix.a - 1) * part.width < NOTICEABLE &&
           std::abs(matrix.d - 1) * part.height < NOTICEABLE && IsWhole(matrix.tx) && IsWhole(matrix.ty);
}

Area Around(const Point* points, int count)
{
    Point first = points[0], last = points[0];
    for (int i = 1; i < count; i++) {
        first = {std::min(first.x, points[i].x), std::min(first.y, points[i].y)};
        last = {std::max(last.x, points[i].x), std::max(last.y, points[i].y)};
    }
    // Shrink it slightly, so that a rounding error doesn't add a row or column of pixels.
    return Area::Around({first.x + NOTICEABLE, first.y + NOTICEABLE, last.x - first.x - 2 * NOTICEABLE,
                         last.y - first.y - 2 * NOTICEABLE});
}

/// Returns how many times a picture is halved before it is sampled for one triangle.
int TriangleLevel(const Point pixels[3], const Point places[3])
{
    const auto from_corner = [](const Point triangle[3]) {
        const Point across = triangle[1] - triangle[0], down = triangle[2] - triangle[0];
        return Matrix{across.x, across.y, down.x, down.y, 0, 0};
    };
    const Matrix to_picture = from_corner(places).Inverted() * from_corner(pixels);
    const auto is_short = [](double x, double y) { return x * x + y * y <= 4; };
    if (is_short(to_picture.a, to_picture.b) && is_short(to_picture.c, to_picture.d))
        return 0; // the usual case
    return PictureLevel(to_picture.Inverted());
}

struct Triangle
{
    /// `indices` points to the triangle's three indices into `points`.
    Triangle(const MeshPoint* points, int point_count, const uint16_t* indices, const Matrix& matrix)
    {
        for (int i = 0; i < 3; i++) {
            if (indices[i] >= point_count)
                throw Error("a mesh names a corner that it lacks");
            const MeshPoint& point = points[indices[i]];
            places[i] = matrix.Apply(Point{point.x, point.y});
            pixels[i] = {point.u, point.v};
        }
    }

    Point places[3]; // on the screen
    Point pixels[3]; // in the picture
};

/// True if more than half of the mesh's triangles are drawn small enough to read a halved copy.
bool IsMostlyHalved(const MeshPoint* points, int point_count, const uint16_t* indices, int index_count,
                    const Matrix& matrix)
{
    int halved = 0;
    for (int i = 0; i + 2 < index_count; i += 3) {
        const Triangle triangle(points, point_count, indices + i, matrix);
        halved += TriangleLevel(triangle.pixels, triangle.places) > 0;
    }
    return 2 * halved > index_count / 3;
}

} // namespace

/// A colour transform as the shader takes it.
struct ScreenPainter::Look
{
    Look(const ColorTransform& colour, bool covered_only);

    bool IsInvisible() const { return multiply[3] == 0 && add[3] == 0; }
    Corner At(Point place, Point pixel) const
    {
        Corner corner = {float(place.x), float(place.y), float(pixel.x), float(pixel.y), {}, {}};
        std::copy(multiply, multiply + 4, corner.multiply);
        std::copy(add, add + 4, corner.add);
        return corner;
    }

    Shader::Colouring colouring = Shader::PLAIN;
    float multiply[4] = {1, 1, 1, 1};
    float add[4] = {};
};

ScreenPainter::Look::Look(const ColorTransform& colour, bool covered_only)
{
    if (colour.IsPlain())
        return;
    const double multipliers[4] = {colour.red, colour.green, colour.blue, colour.alpha};
    const double offsets[4] = {colour.red_offset, colour.green_offset, colour.blue_offset,
                               colour.alpha_offset};
    bool stays_inside = offsets[3] == 0;
    for (int i = 0; i < 4; i++) {
        multiply[i] = float(multipliers[i]);
        add[i] = float(offsets[i] / 255);
        const float lowest = std::min(add[i], multiply[i] + add[i]),
                    highest = std::max(add[i], multiply[i] + add[i]);
        stays_inside = stays_inside && lowest >= 0 && highest <= 1;
    }
    if (!stays_inside) {
        colouring = covered_only ? Shader::COVER_TRANSFORMED : Shader::TRANSFORMED;
        return;
    }
    // If the result needs no clamping, the shader can work on premultiplied colour.
    for (int i = 0; i < 3; i++) {
        multiply[i] *= multiply[3];
        add[i] *= multiply[3];
    }
    colouring = add[0] + add[1] + add[2] > 0 ? Shader::ADDED : Shader::MULTIPLIED;
}

ScreenPainter::ScreenPainter()
    : textures(std::make_shared<Textures>())
    , white(Make<Picture>(1, 1, 0xFFFFFFFF))
{
}

ScreenPainter::~ScreenPainter() = default;

void ScreenPainter::Begin(int width, int height, double design_scale)
{
    const bool frees_unused = drawings_until_freeing > 0 && --drawings_until_freeing == 0;
    const double kept = frees_unused ? 0 : ART_KEPT;
    ForgetOldArt(kept);
    textures->BeginFrame();
    if (frees_unused)
        textures->MergeSheets();
    if (frame.UsesSheets())
        sheets_time = time;
    else if (time - sheets_time > kept)
        frame.FreeSheets();
    time = Clock::Milliseconds();
    scale = design_scale;
    frame.Begin(width, height);
}

void ScreenPainter::FreeUnused()
{
    drawings_until_freeing = 2; // the next drawing shows what is still in use
}

/// Age is measured up to the last drawn frame, since a screen that hasn't changed for long still shows its
/// art.
void ScreenPainter::ForgetOldArt(double kept)
{
    std::erase_if(shown_art, [&](const auto& entry) {
        if (time - entry.second.time <= kept)
            return false;
        if (const Ref<VectorArt> art = entry.second.art.Lock())
            art->DropRasters();
        return true;
    });
}

void ScreenPainter::Show(unsigned framebuffer)
{
    frame.Play(framebuffer);
}

void ScreenPainter::DrawPicture(Picture& picture, const Rect& part, const Matrix& matrix,
                                const ColorTransform& colour, bool smooth)
{
    const Rect shown = part.Intersection(picture.Bounds());
    if (picture.IsFreed() || shown.IsEmpty())
        return;
    const Matrix placed = Matrix{1, 0, 0, 1, -part.x, -part.y} * matrix;
    if (DrawsCoverage())
        CoverBox(shown, placed);
    else
        DrawPart(picture, shown, placed, Look(colour, false), smooth);
}

void ScreenPainter::DrawShown(ShownPicture& picture, const Matrix& matrix, const ColorTransform& colour)
{
    if (DrawsCoverage())
        CoverBox(picture.Bounds(), matrix);
    else
        DrawPart(picture, picture.Bounds(), matrix, Look(colour, false), true);
}

void ScreenPainter::DrawArt(VectorArt& art, const Matrix& matrix, const ColorTransform& colour)
{
    const double shown = std::max(matrix.ScaleX(), matrix.ScaleY());
    const Rect bounds = art.Bounds();
    const Rect place = matrix.Apply(bounds);
    if (!(shown > 0) || Area::Around(place).Intersection(frame.Opening()).IsEmpty())
        return;
    shown_art[&art] = {&art, time};
    const VectorArt::Raster& raster =
        DrawsCoverage() ? art.Coverage(shown / scale, scale) : art.At(shown / scale, scale);
    if (!raster.picture)
        return;
    if (DrawsCoverage() && raster.fills_bounds && matrix.IsUpright() && IsOnPixels(place))
        CoverBox(bounds, matrix);
    else
        DrawPart(*raster.picture, raster.picture->Bounds(), raster.matrix * matrix, Look(colour, true), true);
}

void ScreenPainter::CoverBox(const Rect& box, const Matrix& matrix)
{
    const Matrix from_white = {box.width, 0, 0, box.height, box.x, box.y};
    DrawPart(*white, white->Bounds(), from_white * matrix, Look({}, true), true);
}

template <class AnyPicture>
void ScreenPainter::DrawPart(AnyPicture& picture, const Rect& part, const Matrix& matrix, const Look& look,
                             bool smooth)
{
    const Point pixels[4] = {{part.Left(), part.Top()},
                             {part.Right(), part.Top()},
                             {part.Right(), part.Bottom()},
                             {part.Left(), part.Bottom()}};
    Point places[4];
    std::transform(pixels, pixels + 4, places, [&](Point pixel) { return matrix.Apply(pixel); });
    const Area touched = Around(places, 4);
    if (touched.Intersection(frame.Opening()).IsEmpty() || look.IsInvisible())
        return;

    const Placed& placed = textures->Get(picture, smooth ? PictureLevel(matrix) : 0);
    Corner corners[6];
    for (int i = 0; i < 6; i++) {
        const int corner = i < 3 ? i : (i - 1) % 4; // 0 1 2, 2 3 0
        corners[i] = look.At(places[corner], placed.Find(pixels[corner]));
    }
    const bool is_box =
        static_cast<Object*>(&picture) == white.Get() && matrix.IsUpright() && IsOnPixels(matrix.Apply(part));
    Brush brush = {placed.texture, look.colouring, smooth, placed.opaque && look.colouring == Shader::PLAIN};
    if (look.colouring == Shader::PLAIN && !placed.opaque && !IsPixelForPixel(matrix, part))
        brush.colouring = Shader::EXACT;
    frame.Add(brush, corners, 6, touched, is_box);
}

void ScreenPainter::DrawMesh(Picture& picture, const MeshPoint* points, int point_count,
                             const uint16_t* indices, int index_count, const Matrix& matrix,
                             const ColorTransform& colour)
{
    const Look look(colour, false);
    if (picture.IsFreed() || look.IsInvisible())
        return;
    const Placed* placed = nullptr;
    int placed_level = -1;
    // A few stretched triangles, as on the outside of a bent elbow, read the same copy as their neighbours.
    std::optional<int> least_level; // found when the first triangle asks for the full size
    if (picture.Width() * picture.Height() < LARGE_PICTURE)
        least_level = 0;
    for (int i = 0; i + 2 < index_count; i += 3) {
        const auto [places, pixels] = Triangle(points, point_count, indices + i, matrix);
        const Area touched = Around(places, 3);
        if (touched.Intersection(frame.Opening()).IsEmpty())
            continue;
        int level = TriangleLevel(pixels, places);
        if (level == 0) {
            if (!least_level)
                least_level = IsMostlyHalved(points, point_count, indices, index_count, matrix) ? 1 : 0;
            level = *least_level;
        }
        if (level != placed_level)
            placed = &textures->Get(picture, level);
        placed_level = level;
        Corner corners[3];
        for (int j = 0; j < 3; j++)
            corners[j] = look.At(places[j], placed->Find(pixels[j]));
        frame.Add({placed->texture, std::max(look.colouring, Shader::EXACT)}, corners, 3, touched);
    }
}

void ScreenPainter::PushMask(DisplayObject& mask, const Matrix& matrix)
{
    frame.BeginMask();
    mask.Paint(*this, matrix, {});
    frame.EndMask();
}

void ScreenPainter::PopMask()
{
    frame.EndMasked();
}

} // namespace Runtime
