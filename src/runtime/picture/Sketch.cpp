/*
 * Records a vector drawing as a list of filled areas and lines, each with a cairo path, and then
 * measures, hit-tests and paints it. Drawing calls append to the open area and the open line
 * alike, and widen the bounds through `Reach`. Strokes are painted in the order in which they were
 * begun. `Paint` chooses the means: stretched pictures for upright boxes in a mask, a mesh for a
 * few simple shapes, and the painter's `DrawArt` for the rest.
 */
#include "Sketch.h"

#include "MeshBrush.h"

#include <cmath>

namespace Runtime
{

namespace
{

using Path = std::vector<cairo_path_data_t>;

// These are indexed by the value of `Drawing::Caps`, so both must keep the same order.
const cairo_line_cap_t CAPS[] = {CAIRO_LINE_CAP_BUTT, CAIRO_LINE_CAP_ROUND, CAIRO_LINE_CAP_SQUARE};
const size_t BOX_ENTRIES = 9; // a move, three lines and a close

cairo_path_data_t Command(cairo_path_data_type_t type, int length)
{
    cairo_path_data_t entry;
    entry.header = {type, length};
    return entry;
}

cairo_path_data_t Entry(Point point)
{
    cairo_path_data_t entry;
    entry.point = {point.x, point.y};
    return entry;
}

/// Returns the end point of the command at `index`, which must not be a close.
Point EndOf(const Path& path, size_t index)
{
    const auto& point = path[index + size_t(path[index].header.length) - 1].point;
    return {point.x, point.y};
}

bool IsStraight(const Path& path)
{
    for (size_t i = 0; i < path.size(); i += size_t(path[i].header.length))
        if (path[i].header.type == CAIRO_PATH_CURVE_TO)
            return false;
    return true;
}

/// Returns true if the path is a single parallelogram.
bool IsBox(const Path& path)
{
    // The diagonals of a parallelogram share their middle, so opposite corners have equal sums:
    // (0, 0) + (10, 5) = (10, 0) + (0, 5). The size alone proves little, as a move, a curve, a
    // line and a close also take nine entries.
    return path.size() == BOX_ENTRIES && path.back().header.type == CAIRO_PATH_CLOSE_PATH &&
           IsStraight(path) && EndOf(path, 0) + EndOf(path, 4) == EndOf(path, 2) + EndOf(path, 6);
}

/// Calls `call` for each straight line with its two ends, and whether they are ends of the whole figure.
template <class Call>
void ForEachLine(const Path& path, const Call& call)
{
    Point start, from;
    bool is_first = true;
    for (size_t i = 0; i < path.size(); i += size_t(path[i].header.length)) {
        const cairo_path_data_type_t type = path[i].header.type;
        const size_t next = i + size_t(path[i].header.length);
        // A close has no point of its own. It counts as a line back to the figure's start, and
        // never as the figure's last line.
        const Point to = type == CAIRO_PATH_CLOSE_PATH ? start : EndOf(path, i);
        if (type == CAIRO_PATH_MOVE_TO)
            start = to;
        else
            call(from, to, is_first,
                 type != CAIRO_PATH_CLOSE_PATH &&
                     (next == path.size() || path[next].header.type == CAIRO_PATH_MOVE_TO));
        is_first = type == CAIRO_PATH_MOVE_TO;
        from = to;
    }
}

void SetPath(cairo_t* context, const Path& path)
{
    // Cairo only reads it.
    cairo_path_t whole = {CAIRO_STATUS_SUCCESS, const_cast<cairo_path_data_t*>(path.data()),
                          int(path.size())};
    // Appending adds to the current path, and the tests in `Covers` leave theirs in the context.
    cairo_new_path(context);
    cairo_append_path(context, &whole);
    cairo_set_fill_rule(context, CAIRO_FILL_RULE_EVEN_ODD);
}

void SetLook(cairo_t* context, const Drawing::LineLook& look)
{
    cairo_set_line_width(context, look.width);
    cairo_set_line_cap(context, CAPS[size_t(look.caps)]);
    cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
}

/// Returns the parameters at which one axis of a cubic curve has an extreme. They may lie outside 0 to 1.
std::array<double, 2> Turns(double p0, double p1, double p2, double p3)
{
    // The curve's slope is 3 * (a * t * t + b * t + c). Without `a` there is one root, and -1
    // fills the other place: 0, 10, 10, 0 gives b = -20, c = 10 and t = 0.5. A zero divisor or a
    // negative root yields infinity or NaN, which the range test in `CurveTo` rejects.
    const double a = p3 - 3 * p2 + 3 * p1 - p0, b = 2 * (p2 - 2 * p1 + p0), c = p1 - p0;
    if (std::abs(a) < 1e-9)
        return {-c / b, -1};
    const double root = std::sqrt(b * b - 4 * a * c);
    return {(-b + root) / (2 * a), (-b - root) / (2 * a)};
}

} // namespace

Sketch::Sketch(Point start)
    : position(start)
    , start(start)
{
}

void Sketch::BeginArea(uint32_t rgb, double alpha)
{
    // Start a new line stroke, so that the outline is drawn above its fill.
    const Drawing::LineLook look = line == NONE ? Drawing::LineLook() : strokes[line].look;
    // The look was copied first because this call may remove the stroke that holds it.
    End(line);
    Begin(area, {0, rgb, alpha});
    BeginLine(look);
}

void Sketch::EndArea()
{
    End(area);
}

void Sketch::BeginLine(const Drawing::LineLook& look)
{
    End(line);
    if (look.width > 0)
        Begin(line, look);
}

void Sketch::End(size_t& stroke)
{
    // Only the last stroke may be removed: `area` and `line` are indexes, and removing an earlier
    // stroke would shift the other one.
    if (stroke != NONE && stroke + 1 == strokes.size() && strokes.back().path.size() == 2) // only a move
        strokes.pop_back();
    stroke = NONE;
}

void Sketch::Begin(size_t& stroke, const Drawing::LineLook& look)
{
    stroke = strokes.size();
    strokes.push_back({look, {Command(CAIRO_PATH_MOVE_TO, 2), Entry(position)}});
    start = position;
}

template <class Change>
void Sketch::ChangeOpen(const Change& change)
{
    // With no open stroke nothing is recorded, but the callers still move the position.
    for (size_t stroke : {area, line})
        if (stroke != NONE)
            change(strokes[stroke]);
}

void Sketch::Add(std::initializer_list<cairo_path_data_t> command)
{
    ChangeOpen([&](Stroke& stroke) {
        stroke.path.insert(stroke.path.end(), command);
        stroke.is_fresh = false;
    });
}

void Sketch::MoveTo(Point to)
{
    ChangeOpen([&](Stroke& stroke) {
        // A move right after another replaces its point, so moves to (1, 1) and (5, 5) leave only
        // the second. `End` and `IsBox` rely on this, since they compare path lengths.
        if (!stroke.is_fresh)
            stroke.path.insert(stroke.path.end(), {Command(CAIRO_PATH_MOVE_TO, 2), Entry(to)});
        stroke.path.back() = Entry(to);
        stroke.is_fresh = true;
    });
    position = start = to;
}

void Sketch::LineTo(Point to)
{
    Add({Command(CAIRO_PATH_LINE_TO, 2), Entry(to)});
    // The starting point counts only now that something is drawn from it, so mere moves do not
    // widen the bounds.
    Reach(position);
    Reach(to);
    position = to;
    ++size;
}

void Sketch::CurveTo(Point control1, Point control2, Point to)
{
    Add({Command(CAIRO_PATH_CURVE_TO, 4), Entry(control1), Entry(control2), Entry(to)});
    Reach(position);
    Reach(to);
    // The curve lies within the box around its ends and its turning points. The control points
    // would make that box too large: 0, 10, 10, 0 only reaches 7.5.
    for (double Point::*axis : {&Point::x, &Point::y})
        for (double t : Turns(position.*axis, control1.*axis, control2.*axis, to.*axis))
            if (t > 0 && t < 1) {
                const double s = 1 - t;
                Reach(position * (s * s * s) + control1 * (3 * s * s * t) + control2 * (3 * s * t * t) +
                      to * (t * t * t));
            }
    position = to;
    ++size;
}

void Sketch::Close()
{
    Add({Command(CAIRO_PATH_CLOSE_PATH, 1)});
    position = start;
    Invalidate();
}

void Sketch::Reach(Point point)
{
    if (area == NONE && line == NONE)
        return;
    const Drawing::LineLook look = line == NONE ? Drawing::LineLook() : strokes[line].look;
    // The corner of a square cap lies diagonally from the line's end: for a width of 10, 7.07 away
    // instead of 5. Joins are round, so they reach no further than half the width.
    const double margin = look.width / 2 * (look.caps == Drawing::Caps::SQUARE ? std::sqrt(2) : 1);
    least = {std::min(least.x, point.x - margin), std::min(least.y, point.y - margin)};
    most = {std::max(most.x, point.x + margin), std::max(most.y, point.y + margin)};
    Invalidate();
}

Ref<Sketch> Sketch::Copy() const
{
    // The copy is not told which strokes are open here, and its `start` is the current position.
    Ref<Sketch> copy = Make<Sketch>(position);
    copy->strokes = strokes;
    copy->least = least;
    copy->most = most;
    copy->size = size;
    return copy;
}

Rect Sketch::Bounds() const
{
    return IsEmpty() ? Rect() : Rect{least.x, least.y, most.x - least.x, most.y - least.y};
}

bool Sketch::Covers(Point point)
{
    if (!Bounds().Contains(point))
        return false;
    // Cairo's hit tests ignore the size of the surface, so one pixel is enough to get a context.
    // Opacity plays no part in them either.
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_A8, 1, 1);
    cairo_t* context = cairo_create(surface);
    const bool covers = std::any_of(strokes.begin(), strokes.end(), [&](const Stroke& stroke) {
        SetPath(context, stroke.path);
        SetLook(context, stroke.look);
        return stroke.IsArea() ? cairo_in_fill(context, point.x, point.y)
                               : cairo_in_stroke(context, point.x, point.y);
    });
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    return covers;
}

void Sketch::Render(cairo_t* context, bool coverage)
{
    for (const Stroke& stroke : strokes) {
        const uint32_t rgb = stroke.look.rgb;
        // Coverage is about shape alone, so translucent strokes count in full.
        cairo_set_source_rgba(context, (rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0,
                              (rgb & 255) / 255.0, coverage ? 1 : stroke.look.alpha);
        SetPath(context, stroke.path);
        SetLook(context, stroke.look);
        if (stroke.IsArea())
            cairo_fill(context);
        else
            cairo_stroke(context);
    }
}

void Sketch::Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    was_painted = true;
    if (painter.DrawsCoverage() && matrix.IsUpright() && HasOnlyBoxes())
        PaintBoxesAsMask(painter, matrix);
    else if (!painter.DrawsCoverage() && CanBeMesh(matrix, colour))
        PaintMesh(painter, matrix, colour);
    else
        painter.DrawArt(*this, matrix, colour);
}

bool Sketch::HasOnlyBoxes() const
{
    return std::all_of(strokes.begin(), strokes.end(),
                       [](const Stroke& stroke) { return stroke.IsArea() && IsBox(stroke.path); });
}

/// Masks are mostly boxes, often large ones. If they are axis-aligned they need no raster or antialiasing.
void Sketch::PaintBoxesAsMask(Painter& painter, const Matrix& matrix) const
{
    static const Ref<Picture>& white = *new Ref<Picture>(Make<Picture>(1, 1, 0xFFFFFFFF));
    for (const Stroke& stroke : strokes) {
        // One white pixel is stretched over each box by a matrix that has the box's sides as its
        // axes. A box from (10, 20) to (40, 60) gives {30, 0, 0, 40, 10, 20}.
        const Point corner = EndOf(stroke.path, 0);
        const Point along = EndOf(stroke.path, 2) - corner, across = EndOf(stroke.path, 6) - corner;
        painter.DrawPicture(*white, white->Bounds(),
                            Matrix{along.x, along.y, across.x, across.y, corner.x, corner.y} * matrix, {},
                            true);
    }
}

bool Sketch::CanBeMesh(const Matrix& matrix, const ColorTransform& colour) const
{
    if (size >= MANY || colour.alpha_offset != 0)
        return false;
    const bool is_one_box = strokes.size() == 1 && strokes[0].IsArea();
    const double scale = std::max(matrix.ScaleX(), matrix.ScaleY());
    return std::all_of(strokes.begin(), strokes.end(), [&](const Stroke& stroke) {
        // Overlaps between translucent pieces would be visible.
        if (stroke.look.alpha * colour.alpha < 1 && !is_one_box)
            return false;
        // The limit applies to the width in target pixels at the larger scale: a width of 2 at
        // scales 1 and 3 counts as 6.
        return stroke.IsArea() ? IsBox(stroke.path)
                               : stroke.look.width * scale <= MeshBrush::MAX_WIDTH && IsStraight(stroke.path);
    });
}

void Sketch::PaintMesh(Painter& painter, const Matrix& matrix, const ColorTransform& colour) const
{
    MeshBrush brush(painter, colour);
    // Sides are directions, so the translation that `Apply` adds is taken off again.
    const auto turn = [&](Point vector) { return matrix.Apply(vector) - Point{matrix.tx, matrix.ty}; };
    const double pixel = 1 / std::max(matrix.ScaleX(), matrix.ScaleY());
    for (const Stroke& stroke : strokes) {
        brush.SetColour(stroke.look.rgb, stroke.look.alpha);
        if (stroke.IsArea()) {
            const Point corner = EndOf(stroke.path, 0);
            brush.Box(matrix.Apply(corner), turn(EndOf(stroke.path, 2) - corner),
                      turn(EndOf(stroke.path, 6) - corner));
            continue;
        }
        // A line is at least one target pixel wide: at scale 0.5 `pixel` is 2, so a width of 1 is
        // drawn as 2.
        const double half = std::max(stroke.look.width, pixel) / 2;
        ForEachLine(stroke.path, [&](Point from, Point to, bool is_first, bool is_last) {
            const double length = (to - from).Length();
            // Both vectors are half the line's width long. A line without length has no direction
            // and would divide by zero, so it is treated as horizontal; round or square caps then
            // still draw a dot.
            const Point along = length > 0 ? (to - from) * (half / length) : Point{half, 0};
            const Point across = {-along.y, along.x};
            const bool is_round = stroke.look.caps == Drawing::Caps::ROUND;
            const bool joins_start = !is_first || is_round, joins_end = !is_last || is_round;
            // Only the ends of the whole figure are extended, by half the width; inner joints stay
            // in place.
            if (stroke.look.caps == Drawing::Caps::SQUARE) {
                from = is_first ? from - along : from;
                to = is_last ? to + along : to;
            }
            brush.Box(matrix.Apply(from - across), turn(to - from), turn(across * 2), joins_start, joins_end);
            // This also rounds the inner joints, like the round joins in `SetLook`. The next line
            // starts at the same point, so it does not round its own start.
            if (joins_end)
                brush.RoundEnd(matrix.Apply(to), turn(along), turn(across));
            if (is_first && is_round)
                brush.RoundEnd(matrix.Apply(from), turn(along * -1), turn(across));
        });
    }
    brush.Flush();
}

} // namespace Runtime
