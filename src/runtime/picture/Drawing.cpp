/*
 * Records lines, filled areas and pictures as a list of items and paints them in that order, so
 * later ones lie on top. Drawing calls go to the open sketch, which is created when first needed
 * and replaced when it is full; a picture closes it. Pen and line style are kept here as well, so
 * that a new sketch continues where the last one stopped. Changes to the content are announced to
 * the owner through SizeChanged.
 */
#include "runtime/picture/Drawing.h"

#include "Painter.h"
#include "Picture.h"
#include "Sketch.h"

#include "runtime/display/DisplayObject.h"

namespace Runtime
{

namespace
{

const double FARTHEST = 1e6;
const double ROUND = 0.55228474983079; // the control point distance for a quarter circle of radius 1

bool ArePlaces(std::initializer_list<double> values)
{
    // NaN fails the comparison, so it is rejected just like infinity.
    return std::all_of(values.begin(), values.end(),
                       [](double value) { return std::abs(value) <= FARTHEST; });
}

double Share(double alpha)
{
    // NaN becomes 0, and 2.5 becomes 1.
    return alpha > 0 ? std::min(alpha, 1.0) : 0;
}

} // namespace

/// A sketch or a picture.
struct Drawing::Item
{
    Ref<Sketch> sketch;
    Ref<Picture> picture = {};
    Rect rect = {};
    // Maps the picture's pixels to the drawing, whereas the rectangle is already in the drawing's
    // coordinates.
    Matrix matrix = {};
    bool smooth = true;
};

Drawing::Drawing(DisplayObject& owner)
    : owner(owner)
{
}

Drawing::~Drawing() = default;

void Drawing::Clear()
{
    const bool was_empty = items.empty();
    items.clear();
    open = nullptr;
    pen = {};
    style = {};
    is_filling = false;
    if (!was_empty)
        owner.SizeChanged();
}

bool Drawing::IsEmpty() const
{
    // A picture counts as content; a sketch without any doesn't.
    return std::all_of(items.begin(), items.end(),
                       [](const Item& item) { return item.sketch && item.sketch->IsEmpty(); });
}

Sketch& Drawing::Open()
{
    // A full sketch is kept while a fill is active, because the area has to end in the sketch
    // where it began.
    if (!open || (open->IsFull() && !is_filling)) {
        open = Make<Sketch>(pen);
        open->BeginLine(style);
        items.push_back({open});
    }
    return *open;
}

void Drawing::BeginFill(uint32_t rgb, double alpha)
{
    EndFill();
    // The flag is set only afterwards, so that Open can still replace a full sketch before the
    // area begins.
    Open().BeginArea(rgb, Share(alpha));
    is_filling = true;
}

void Drawing::EndFill()
{
    if (is_filling)
        open->EndArea();
    is_filling = false;
}

void Drawing::LineStyle(double width, uint32_t rgb, double alpha, Caps caps)
{
    style = {width > 0 && width <= FARTHEST ? width : 0, rgb, Share(alpha), caps};
    if (open)
        open->BeginLine(style);
}

void Drawing::MoveTo(double x, double y)
{
    if (!ArePlaces({x, y}))
        return;
    pen = {x, y};
    if (open)
        open->MoveTo(pen);
}

void Drawing::LineTo(double x, double y)
{
    if (!ArePlaces({x, y}))
        return;
    // The pen moves afterwards, because Open may start a new sketch at its old place.
    Open().LineTo({x, y});
    pen = {x, y};
    owner.SizeChanged();
}

void Drawing::CurveTo(double control_x, double control_y, double x, double y)
{
    if (!ArePlaces({control_x, control_y, x, y}))
        return;
    const Point control = {control_x, control_y}, to = {x, y};
    // Turns the quadratic curve into the same cubic one. From (0, 0) by (3, 3) to (6, 0), the
    // control points become (2, 2) and (4, 2).
    Open().CurveTo(pen + (control - pen) * (2.0 / 3), to + (control - to) * (2.0 / 3), to);
    pen = to;
    owner.SizeChanged();
}

void Drawing::Rectangle(double x, double y, double width, double height)
{
    RoundRectangle(x, y, width, height, 0, 0);
}

void Drawing::RoundRectangle(double x, double y, double width, double height, double corner_width,
                             double corner_height)
{
    if (!ArePlaces({x, y, width, height, corner_width, corner_height}))
        return;
    const double right = x + width, bottom = y + height;
    // The corner size is a full diameter, so half of it is the radius. It can't exceed the side
    // and takes its sign: a width of -10 with corners of 4 gives -2.
    const double across = std::clamp(corner_width, 0.0, std::abs(width)) / 2 * (width < 0 ? -1 : 1);
    const double down = std::clamp(corner_height, 0.0, std::abs(height)) / 2 * (height < 0 ? -1 : 1);
    MoveTo(x + across, y);
    // Held for the whole outline, so that it can't be split between two sketches.
    Sketch& sketch = Open();
    const auto side = [&](Point to) { sketch.LineTo(to); };
    const auto corner = [&](Point from, Point edge, Point to) {
        if (across != 0 && down != 0)
            sketch.CurveTo(from + (edge - from) * ROUND, to + (edge - to) * ROUND, to);
    };
    side({right - across, y});
    corner({right - across, y}, {right, y}, {right, y + down});
    side({right, bottom - down});
    corner({right, bottom - down}, {right, bottom}, {right - across, bottom});
    side({x + across, bottom});
    corner({x + across, bottom}, {x, bottom}, {x, bottom - down});
    if (across != 0 && down != 0)
        side({x, y + down});
    corner({x, y + down}, {x, y}, {x + across, y});
    sketch.Close();
    owner.SizeChanged();
}

void Drawing::Circle(double x, double y, double radius)
{
    Ellipse(x - radius, y - radius, 2 * radius, 2 * radius);
}

void Drawing::Ellipse(double x, double y, double width, double height)
{
    // Corners as large as the sides leave only the four curves: a width of 10 gives a radius of 5,
    // and the straight parts shrink to nothing.
    RoundRectangle(x, y, width, height, std::abs(width), std::abs(height));
}

void Drawing::FillWithPicture(const Rect& rect, const Ref<Picture>& picture, const Matrix& matrix,
                              bool smooth)
{
    if (!picture || !ArePlaces({rect.x, rect.y, rect.width, rect.height, matrix.tx, matrix.ty}))
        return;
    EndFill();
    // Later lines need a new sketch, or they would end up below the picture.
    open = nullptr;
    items.push_back({nullptr, picture, rect, matrix, smooth});
    owner.SizeChanged();
}

void Drawing::CopyFrom(const Drawing& other)
{
    if (&other == this)
        return;
    Clear();
    for (const Item& item : other.items) {
        items.push_back(item);
        // Only the open sketch can still change, so it alone is copied; the others are shared.
        if (item.sketch && item.sketch == other.open)
            items.back().sketch = item.sketch->Copy();
    }
    owner.SizeChanged();
}

Rect Drawing::Bounds() const
{
    Rect bounds;
    for (const Item& item : items)
        bounds = bounds.Union(item.sketch ? item.sketch->Bounds() : item.rect);
    return bounds;
}

bool Drawing::Covers(Point point)
{
    return std::any_of(items.begin(), items.end(), [&](const Item& item) {
        if (item.sketch)
            return item.sketch->Covers(point);
        // Goes back from the drawing to the picture's pixel. The bounds are checked before that
        // pixel is read.
        const Point pixel = item.matrix.Inverted().Apply(point);
        return item.rect.Contains(point) && item.picture->Bounds().Contains(pixel) &&
               item.picture->IsSolid(int(pixel.x), int(pixel.y));
    });
}

void Drawing::Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    for (const Item& item : items) {
        if (item.sketch)
            item.sketch->Paint(painter, matrix, colour);
        else
            PaintPicture(item, painter, matrix, colour);
    }
}

void Drawing::PaintPicture(const Item& item, Painter& painter, const Matrix& matrix,
                           const ColorTransform& colour)
{
    if (item.picture->IsFreed())
        return;
    // The part of the picture that shows, in its own pixels. At a scale of 2, a 100 by 100
    // rectangle at the origin covers 50 by 50 pixels; a picture of 30 by 80 leaves 30 by 50.
    const Rect part = item.matrix.Inverted().Apply(item.rect).Intersection(item.picture->Bounds());
    if (!part.IsEmpty())
        painter.DrawPicture(*item.picture, part, Matrix().Translate(part.x, part.y) * item.matrix * matrix,
                            colour, item.smooth);
}

} // namespace Runtime
