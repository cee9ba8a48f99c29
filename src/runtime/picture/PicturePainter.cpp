/*
 * Draws pictures, textured triangles and rasterised vector art into the pixels of a `Picture`.
 * Each becomes one or more convex polygons in target coordinates. `FillPolygon` cuts them into
 * rows, and `FillRow` handles pieces of at most `CHUNK` pixels: read, recolour, fade by the mask,
 * blend. The member `clip` bounds all output, and `Draw` narrows it for a while. Masks form a
 * stack whose top already includes those below it, so pushes and pops must pair up.
 */
#include "PicturePainter.h"

#include "Picture.h"
#include "PictureReader.h"
#include "Pixels.h"
#include "VectorArt.h"

#include "runtime/display/DisplayObject.h"

#include <limits>
#include <optional>

namespace Runtime
{

namespace
{

/// Pixels that are worked on at once.
constexpr int CHUNK = 512;
constexpr int ROWS_IN_STRIP = 16;

/// Snaps a corner to 1/256 of a pixel, so that a matrix's rounding errors don't move an edge.
Point OnGrid(Point point)
{
    return {std::round(point.x * 256) / 256, std::round(point.y * 256) / 256};
}

/// The first pixel whose centre is not before an edge.
int FirstCentre(double edge)
{
    // The same rounding gives the start and the exclusive end, so shapes that share an edge
    // neither overlap nor leave a gap. An edge at 3.5 gives pixel 3, whose centre lies on it, and
    // an edge at 3.6 gives pixel 4.
    return Area::Cut(std::ceil(edge - 0.5));
}

/// The pixels of a row whose centres lie inside a convex shape: the first, and the one after the last.
std::pair<int, int> Covered(const Point* corners, int count, double centre)
{
    double left = std::numeric_limits<double>::infinity(), right = -left;
    for (int i = 0; i < count; i++) {
        // Always go from the upper end to the lower, so that two triangles compute a shared edge identically.
        const Point* upper = &corners[i];
        const Point* lower = &corners[(i + 1) % count];
        if (upper->y > lower->y)
            std::swap(upper, lower);
        // The lower end is excluded, so a centre level with a corner between two descending edges
        // counts for one of them only. A horizontal edge never passes, which keeps its height of 0
        // out of the division below.
        if (!(upper->y <= centre && centre < lower->y))
            continue;
        const double x = upper->x + (centre - upper->y) * ((lower->x - upper->x) / (lower->y - upper->y));
        left = std::min(left, x);
        right = std::max(right, x);
    }
    return {FirstCentre(left), FirstCentre(right)};
}

/// The part of its picture that a mesh shows.
Rect PartOf(const MeshPoint* points, int count)
{
    const auto [left, right] =
        std::minmax_element(points, points + count, [](auto& a, auto& b) { return a.u < b.u; });
    const auto [top, bottom] =
        std::minmax_element(points, points + count, [](auto& a, auto& b) { return a.v < b.v; });
    // Without points, the iterators must not be dereferenced.
    return count ? Rect{left->u, top->v, right->u - left->u, bottom->v - top->v} : Rect{};
}

/// Returns the matrix from the target to the picture's pixels, given a triangle's vertices and their
/// positions.
Matrix MeshMatrix(const MeshPoint* const corners[3], const Point places[3])
{
    // The corners correspond to (0, 0), (1, 0) and (0, 1) in a space between target and picture.
    // The inverse leads from the target into that space, and the second matrix leads on to the
    // picture. With places (10, 10), (20, 10) and (10, 30), the target point (15, 10) becomes
    // (0.5, 0), halfway between the picture positions of the first two corners.
    const Point across = places[1] - places[0], down = places[2] - places[0];
    const Matrix to_target = {across.x, across.y, down.x, down.y, places[0].x, places[0].y};
    const MeshPoint &a = *corners[0], &b = *corners[1], &c = *corners[2];
    return to_target.Inverted() * Matrix{b.u - a.u, b.v - a.v, c.u - a.u, c.v - a.v, a.u, a.v};
}

} // namespace

/// Applies a colour transform to pixels before they are blended into the target.
class PicturePainter::Look
{
public:
    /// With `covered_only`, transparent pixels stay transparent whatever the transform adds.
    Look(const ColorTransform& colour, bool covered_only)
        : covered_only(covered_only)
    {
        if (colour.IsPlain())
            return;
        // Pure fading works on premultiplied and straight pixels alike, so it spares the
        // conversion that a full transform needs.
        fades = colour.IsAlphaOnly() && colour.alpha_offset == 0 && colour.alpha <= 1;
        // `Pixels::Fade` takes one share per pixel, so all entries get the same value. An alpha of
        // 0.5 gives 128, and a negative one gives 0.
        if (fades)
            shares.fill(uint8_t(std::max(0.0, colour.alpha) * 255 + 0.5));
        else
            transform.emplace(colour);
    }

    bool IsPlain() const { return !fades && !transform; }
    bool IsInvisible() const { return fades && shares[0] == 0; }

    /// Changes the pixels in place. Returns true if they are premultiplied afterwards.
    bool Apply(uint32_t* pixels, int count, bool premultiplied) const
    {
        if (fades)
            Pixels::Fade(pixels, count, shares.data(), premultiplied);
        if (!transform)
            return premultiplied;
        if (premultiplied)
            Pixels::Unpremultiply(pixels, pixels, count);
        // An alpha offset can make even transparent pixels visible. A picture then shows it in its
        // whole rectangle, while vector art, drawn with `covered_only`, keeps its outline.
        for (int i = 0; i < count; i++)
            if (Pixels::Alpha(pixels[i]))
                pixels[i] = (*transform)(pixels[i]);
            else
                pixels[i] = covered_only ? 0 : (*transform)(0); // a colour hidden at alpha 0 is not shown
        return false;
    }

private:
    bool covered_only;
    bool fades = false; // true if only the alpha is multiplied
    // Set only if `fades` is true. Its size limits `Apply` to `CHUNK` pixels per call.
    std::array<uint8_t, CHUNK> shares;
    std::optional<Pixels::Transform> transform;
};

// The clip is cut to the target here, so the filling code can index the target's pixels without
// checking again.
PicturePainter::PicturePainter(Picture& target, const Area& clip, bool smooth)
    : target(target)
    , clip(clip.Intersection({0, 0, target.Width(), target.Height()}))
    , smooth(smooth)
{
}

PicturePainter::~PicturePainter() = default;

void PicturePainter::DrawPicture(Picture& picture, const Rect& part, const Matrix& matrix,
                                 const ColorTransform& colour, bool smooth)
{
    // While a mask is being drawn, a picture counts as its full rectangle, whatever the alpha of
    // its pixels.
    Draw(picture, part, matrix, Look(colour, false), smooth, draws_coverage);
}

void PicturePainter::Draw(Picture& picture, const Rect& part, const Matrix& matrix, const Look& look,
                          bool smooth, bool whole)
{
    const Rect shown = part.Intersection(picture.Bounds());
    if (shown.IsEmpty() || clip.IsEmpty() || look.IsInvisible())
        return;
    // A copy is read, because the source would otherwise change while it is being drawn. The copy
    // isn't the target, so this recurses only once.
    if (&picture == &target) {
        Draw(*picture.Clone(), part, matrix, look, smooth, whole);
        return;
    }
    // The corner of `part`, not of `shown`, goes to the matrix's origin. With `part.x` at -10, the
    // picture's left edge therefore lands at 10.
    const Matrix placed = Matrix{1, 0, 0, 1, -part.x, -part.y} * matrix;
    const Matrix to_picture = placed.Inverted();
    Point corners[4] = {{shown.Left(), shown.Top()},
                        {shown.Right(), shown.Top()},
                        {shown.Right(), shown.Bottom()},
                        {shown.Left(), shown.Bottom()}};
    for (Point& corner : corners)
        corner = OnGrid(placed.Apply(corner));
    if (whole) {
        FillPolygon(corners, 4, nullptr, look);
        return;
    }
    // The reader copies what it filters. Strips keep that copy small, because touching newly allocated memory
    // costs more than the filtering.
    const Area all = clip, reached = Area::Around(placed.Apply(shown)).Intersection(all);
    // An upright strip needs only a narrow band of the picture. If the picture is turned, or
    // enlarged to at least twice its height, the bands of successive strips would overlap more and
    // be filtered repeatedly, so everything is drawn in one go.
    const int rows = placed.IsUpright() && to_picture.ScaleY() > 0.5 ? ROWS_IN_STRIP : reached.height;
    for (int y = reached.y; y < reached.Bottom(); y += rows) {
        // `FillPolygon` obeys `clip`, so this draws one strip of the polygon. The corners remain
        // those of the whole, so its edges continue smoothly from strip to strip.
        clip = Area{all.x, y, all.width, rows}.Intersection(all);
        PictureReader reader(picture, to_picture.Apply(clip.ToRect()).Intersection(shown),
                             smooth && this->smooth);
        reader.SetMatrix(to_picture);
        FillPolygon(corners, 4, &reader, look);
    }
    clip = all;
}

void PicturePainter::DrawMesh(Picture& picture, const MeshPoint* points, int point_count,
                              const uint16_t* indices, int index_count, const Matrix& matrix,
                              const ColorTransform& colour)
{
    const Look look(colour, false);
    if (picture.IsFreed() || clip.IsEmpty() || look.IsInvisible())
        return;
    if (&picture == &target) {
        DrawMesh(*picture.Clone(), points, point_count, indices, index_count, matrix, colour);
        return;
    }
    // One reader serves all triangles, so a level that it has filtered for one is reused for the
    // next.
    PictureReader reader(picture, PartOf(points, point_count), smooth);
    for (int i = 0; i + 2 < index_count; i += 3) {
        const MeshPoint* corners[3];
        Point places[3];
        for (int j = 0; j < 3; j++) {
            // Triangles drawn before a bad index stay in the target.
            if (indices[i + j] >= point_count)
                throw Error("a mesh names a corner that it lacks");
            corners[j] = points + indices[i + j];
            // The snapped places define both the outline and the matrix, so the picture stays
            // aligned with the edges.
            places[j] = OnGrid(matrix.Apply(Point{corners[j]->x, corners[j]->y}));
        }
        reader.SetMatrix(MeshMatrix(corners, places));
        FillPolygon(places, 3, &reader, look);
    }
}

void PicturePainter::DrawArt(VectorArt& art, const Matrix& matrix, const ColorTransform& colour)
{
    const double scale = std::max(matrix.ScaleX(), matrix.ScaleY());
    // Written this way round, the test also rejects a scale that is NaN.
    if (!(scale > 0) || clip.IsEmpty())
        return;
    const VectorArt::Raster& raster = draws_coverage ? art.Coverage(1, scale) : art.At(1, scale);
    if (raster.picture)
        Draw(*raster.picture, raster.picture->Bounds(), raster.matrix * matrix, Look(colour, true), true,
             false);
}

void PicturePainter::PushMask(DisplayObject& mask, const Matrix& matrix)
{
    const Area around = masks.empty() ? clip : masks.back().area;
    // An empty area is pushed too, so that `PopMask` has its counterpart. Its missing shares are
    // never read, because `FillPolygon` stops at an empty area.
    Mask pushed = {Area::Around(matrix.Apply(mask.Bounds())).Intersection(around), {}};
    const Area& area = pushed.area;
    if (!area.IsEmpty()) {
        const Ref<Picture> covered = Make<Picture>(area.width, area.height);
        PicturePainter painter(*covered, {0, 0, area.width, area.height});
        painter.draws_coverage = true;
        mask.Paint(painter, matrix * Matrix{1, 0, 0, 1, -double(area.x), -double(area.y)}, {});

        pushed.shares.resize(size_t(area.width) * area.height);
        for (int y = 0; y < area.height; y++)
            for (int x = 0; x < area.width; x++) {
                const uint32_t alpha = Pixels::Alpha(covered->Pixel(x, y));
                const uint32_t outer = masks.empty() ? 255 : *masks.back().At(area.x + x, area.y + y);
                // Half coverage inside half coverage gives (128 x 128 + 127) / 255 = 64.
                pushed.shares[size_t(y) * area.width + x] = uint8_t((alpha * outer + 127) / 255);
            }
    }
    masks.push_back(std::move(pushed));
}

void PicturePainter::PopMask()
{
    masks.pop_back();
}

void PicturePainter::FillPolygon(const Point* corners, int count, const PictureReader* reader,
                                 const Look& look)
{
    double top = corners[0].y, bottom = top, left = corners[0].x, right = left;
    for (int i = 1; i < count; i++) {
        top = std::min(top, corners[i].y);
        bottom = std::max(bottom, corners[i].y);
        left = std::min(left, corners[i].x);
        right = std::max(right, corners[i].x);
    }
    const Area area = Area::Around({left, top, right - left, bottom - top})
                          .Intersection(masks.empty() ? clip : masks.back().area.Intersection(clip));
    if (area.IsEmpty())
        return;
    // The pointer is to the start of the whole picture, not of the rectangle, so `FillRow` adds
    // the offset itself.
    uint32_t* pixels = target.Change(area.ToRect());
    for (int y = area.y; y < area.Bottom(); y++) {
        const auto [first, end] = Covered(corners, count, y + 0.5);
        // A row of 1200 pixels is filled in pieces of 512, 512 and 176.
        for (int x = std::max(first, area.x); x < std::min(end, area.Right()); x += CHUNK)
            FillRow(pixels, x, y, std::min({CHUNK, end - x, area.Right() - x}), reader, look);
    }
}

void PicturePainter::FillRow(uint32_t* to, int x, int y, int count, const PictureReader* reader,
                             const Look& look)
{
    uint32_t buffer[CHUNK];
    const uint32_t* pixels = buffer;
    bool premultiplied = false;
    if (reader) {
        pixels = reader->Read(x, y, count, buffer);
        premultiplied = reader->IsPremultiplied();
    } else {
        std::fill_n(buffer, count, 0xFFFFFFFF);
    }
    if (!look.IsPlain() || !masks.empty()) {
        // The reader may have returned a pointer into the picture itself, which must not be
        // modified.
        if (pixels != buffer)
            std::copy_n(pixels, count, buffer);
        pixels = buffer;
        // The flag has to follow the pixels: a full transform leaves straight colour, and fading
        // and blending depend on which kind they get.
        premultiplied = look.Apply(buffer, count, premultiplied);
        if (!masks.empty())
            Pixels::Fade(buffer, count, masks.back().At(x, y), premultiplied);
    }
    to += size_t(y) * target.Width() + x;
    if (premultiplied)
        Pixels::BlendPremultiplied(pixels, to, count);
    else
        Pixels::Blend(pixels, to, count);
}

} // namespace Runtime
