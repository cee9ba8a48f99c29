#include "framework/Strokes/StrokeCut.h"

#include "runtime/picture/Drawing.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double MASK_DIAGONALS = 1.5; // the side of a mask, in diagonals of the object
constexpr double LONGEST_MOVEMENT = 4096;
/// An object may have any scale, so only this area is drawn. It holds every screen.
constexpr Rect DRAWN_AREA = {-1024, -1024, 3072, 2816};
constexpr uint32_t ALPHA_BITS = 0xFF000000;
constexpr uint32_t TRANSPARENT_WHITE = 0x00FFFFFF;
constexpr ColorTransform SOLID_RED = {
    .red_offset = 255, .green_offset = -255, .blue_offset = -255, .alpha_offset = 255};

} // namespace

std::vector<Point> StrokeCut::Samples(Point from, Point movement)
{
    const double length = movement.Length();
    std::vector<Point> samples;
    for (int i = 0; i < std::min(length, LONGEST_MOVEMENT); i++)
        samples.push_back(from + Point{movement.x / length, movement.y / length} * i);
    return samples;
}

StrokeCut::StrokeCut(const Ref<DisplayObject>& object, Point entry, Point exit)
    : object(object)
    , holder(Make<Container>())
{
    if (const Ref<Container> parent = object->Parent()) {
        entry = parent->FromStage(entry);
        exit = parent->FromStage(exit);
    }
    middle = Middle(entry, exit);
    const double angle = std::atan2(exit.y - middle.y, exit.x - middle.x);
    along = Point{std::cos(angle), std::sin(angle)} *
            (MASK_DIAGONALS * std::hypot(object->Width(), object->Height()));
    holder->Add(object);
}

Ref<Bitmap> StrokeCut::Render(Side side)
{
    const Ref<Shape> mask = DrawMask(side);
    const auto root = Make<Container>(); // inside the holder, the mask would enlarge the area to draw
    root->Add(holder);
    root->Add(mask);
    object->SetMask(mask);
    Ref<Bitmap> image = GenerateImage(*holder);
    object->SetMask(nullptr);
    root->RemoveAll();
    return image;
}

/// The mask is a square with one edge on the cut.
Ref<Shape> StrokeCut::DrawMask(Side side) const
{
    const Point away = Point{along.y, -along.x} * (side == LEFT ? 1 : -1);
    const Point front = middle + along * 0.5, back = middle - along * 0.5;

    const auto mask = Make<Shape>();
    Drawing& drawing = mask->GetDrawing();
    drawing.BeginFill(0);
    drawing.MoveTo(front.x, front.y);
    for (const Point corner : {back, back + away, front + away, front})
        drawing.LineTo(corner.x, corner.y);
    drawing.EndFill();
    return mask;
}

Ref<Bitmap> StrokeCut::GenerateImage(DisplayObject& object)
{
    const Rect bounds = GetRealBounds(object);
    if (bounds.IsEmpty())
        return nullptr;
    const auto picture = Make<Picture>(bounds.width, bounds.height, TRANSPARENT_WHITE);
    picture->Draw(object, Matrix().Translate(-bounds.x, -bounds.y));
    const auto image = Make<Bitmap>(picture);
    image->SetPosition(bounds.x, bounds.y);
    return image;
}

Rect StrokeCut::GetRealBounds(DisplayObject& object)
{
    const Rect bounds = object.Bounds().Intersection(DRAWN_AREA);
    const double width = std::floor(bounds.width + 0.5), height = std::floor(bounds.height + 0.5);
    if (!(width >= 1 && height >= 1))
        return {};
    const auto scratch = Make<Picture>(width, height);
    scratch->Draw(object, {.matrix = Matrix().Translate(-bounds.x, -bounds.y), .colour = SOLID_RED});
    const Rect found = scratch->Find(ALPHA_BITS, ALPHA_BITS);
    return {bounds.x + found.x, bounds.y + found.y, found.width, found.height};
}

} // namespace Velm::Kivoro
