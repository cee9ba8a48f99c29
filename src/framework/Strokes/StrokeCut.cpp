#include "framework/Strokes/StrokeCut.h"

#include "data/Resources/PictureBudget.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double REACH_DIAGONALS = 0.75; // how far pieces reach from the middle along the cut
constexpr double LONGEST_MOVEMENT = 4096;
/// An object may have any scale, so only this area is drawn. It holds every screen.
constexpr Rect DRAWN_AREA = {-1024, -1024, 3072, 2816};
constexpr int STRIP_HEIGHT = 32;
constexpr uint32_t ALPHA_BITS = 0xFF000000;
constexpr uint32_t TRANSPARENT_WHITE = 0x00FFFFFF;
constexpr ColorTransform SOLID_RED = {
    .red_offset = 255, .green_offset = -255, .blue_offset = -255, .alpha_offset = 255};

/// What one side of a cut keeps. A vector mask would do the same, but rasterising it takes far longer.
struct Kept
{
    /// Clears the rest of a picture whose top left corner is at `corner`, and softens the edge of the cut.
    void Trim(Picture& picture, Point corner) const
    {
        const int width = picture.Width();
        uint32_t* pixels = picture.Change(picture.Bounds());
        for (int y = 0; y < picture.Height(); y++)
            for (int x = 0; x < width; x += RUN) {
                const int count = std::min(RUN, width - x);
                const Point first = corner + Point{x + 0.5, y + 0.5};
                TrimRun(pixels + size_t(y) * width + x, count, first);
            }
    }

    /// Most runs lie entirely on one side of the cut, which can be told from their two ends.
    void TrimRun(uint32_t* pixels, int count, Point first) const
    {
        const Point last = first + Point{count - 1.0, 0};
        if (Share(first) == 1 && Share(last) == 1)
            return;
        if (Depth(first) <= 0 && Depth(last) <= 0) {
            std::fill_n(pixels, count, 0);
            return;
        }
        for (int i = 0; i < count; i++) {
            const auto alpha = uint32_t((pixels[i] >> 24) * Share(first + Point{double(i), 0}));
            pixels[i] = alpha ? alpha << 24 | (pixels[i] & ~ALPHA_BITS) : 0;
        }
    }

    /// Returns how far the pixel with this centre reaches into the side.
    double Depth(Point at) const
    {
        return 0.5 + (at.x - middle.x) * inwards.x + (at.y - middle.y) * inwards.y;
    }
    /// Returns how much of that pixel is kept, from 0 to 1.
    double Share(Point at) const
    {
        const double along = (at.x - middle.x) * inwards.y - (at.y - middle.y) * inwards.x;
        return std::abs(along) <= reach ? std::clamp(Depth(at), 0.0, 1.0) : 0;
    }

    static constexpr int RUN = 16; // pixels

    Point middle;
    Point inwards; // a unit vector at right angles to the cut
    double reach;
};

/// Returns the smallest rectangle around all that the object draws, in its own coordinates.
Rect GetRealBounds(DisplayObject& object, const std::optional<Kept>& kept)
{
    const Rect bounds = object.Bounds().Intersection(DRAWN_AREA);
    const double width = std::floor(bounds.width + 0.5), height = std::floor(bounds.height + 0.5);
    if (!(width >= 1 && height >= 1))
        return {};
    // One small strip is reused, because allocating the whole area would cost more than the drawing.
    const auto strip = Make<Picture>(width, STRIP_HEIGHT);
    Rect found;
    for (int top = 0; top < height; top += STRIP_HEIGHT) {
        const Point corner = {bounds.x, bounds.y + top};
        const Rect rows = {0, 0, width, height - top};
        strip->Fill(strip->Bounds(), 0);
        strip->Draw(object, {Matrix().Translate(-corner.x, -corner.y), SOLID_RED, &rows});
        if (kept)
            kept->Trim(*strip, corner);
        Rect drawn = strip->Find(ALPHA_BITS, 0, false);
        drawn.y += top;
        found = found.Union(drawn);
    }
    return {bounds.x + found.x, bounds.y + found.y, found.width, found.height};
}

Ref<Bitmap> DrawCropped(DisplayObject& object, const std::optional<Kept>& kept)
{
    const Rect bounds = GetRealBounds(object, kept);
    if (bounds.IsEmpty() || !PictureBudget::HasRoomFor(bounds))
        return nullptr;
    const Ref<Picture> picture = PictureBudget::NewPicture(bounds.width, bounds.height, TRANSPARENT_WHITE);
    picture->Draw(object, Matrix().Translate(-bounds.x, -bounds.y));
    if (kept)
        kept->Trim(*picture, {bounds.x, bounds.y});
    auto image = Make<Bitmap>(picture);
    image->SetPosition(bounds.x, bounds.y);
    return image;
}

} // namespace

std::vector<Point> StrokeCut::Samples(Point from, Point movement)
{
    const double length = movement.Length();
    std::vector<Point> samples(length > 0 ? size_t(std::ceil(std::min(length, LONGEST_MOVEMENT))) : 0);
    for (size_t i = 0; i < samples.size(); i++)
        samples[i] = from + Point{movement.x / length, movement.y / length} * double(i);
    return samples;
}

StrokeCut::StrokeCut(const Ref<DisplayObject>& object, Point entry, Point exit)
    : holder(Make<Container>())
    , reach(REACH_DIAGONALS * std::hypot(object->Width(), object->Height()))
{
    if (const Ref<Container> parent = object->Parent()) {
        entry = parent->FromStage(entry);
        exit = parent->FromStage(exit);
    }
    middle = Middle(entry, exit);
    angle = std::atan2(exit.y - middle.y, exit.x - middle.x);
    holder->Add(object);
}

Ref<Bitmap> StrokeCut::Render(Side side)
{
    const Point to_left = {std::sin(angle), -std::cos(angle)};
    return DrawCropped(*holder, Kept{middle, to_left * (side == LEFT ? 1 : -1), reach});
}

Ref<Bitmap> StrokeCut::GenerateImage(DisplayObject& object)
{
    return DrawCropped(object, {});
}

} // namespace Velm::Kivoro
