#pragma once

#include "runtime/picture/Drawing.h"
#include "runtime/picture/VectorArt.h"

#include <cairo.h>
#include <limits>
#include <vector>

namespace Runtime
{

class Painter;

/// Some areas and lines of a drawing, in the order in which they lie above each other. The newest ones of a
/// drawing that grows are in a sketch of their own, so that those before them are not drawn again.
///
/// Boxes and straight lines, which games like to draw anew in every frame, are painted as triangles and need
/// no raster.
class Sketch : public VectorArt
{
public:
    explicit Sketch(Point start);

    /// Until `EndArea` what is drawn is filled too.
    void BeginArea(uint32_t rgb, double alpha);
    void EndArea();
    /// From here on lines are drawn with this look; one without a width draws none.
    void BeginLine(const Drawing::LineLook& look);

    void MoveTo(Point to);
    void LineTo(Point to);
    void CurveTo(Point control1, Point control2, Point to);
    void Close(); // with a straight line to where the figure began

    Ref<Sketch> Copy() const; // as it stands, ended

    bool IsEmpty() const { return !(least.x <= most.x); }
    /// It has been shown and is big enough to be left alone: its raster can then stay.
    bool IsFull() const { return was_painted && size >= MANY; }

    Rect Bounds() const override;
    bool Covers(Point point) override;
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour);

protected:
    void Render(cairo_t* context, bool coverage) override;

private:
    static constexpr size_t MANY = 400; // lines; more are quicker shown from a raster
    static constexpr size_t NONE = size_t(-1);

    struct Stroke
    {
        Drawing::LineLook look; // without a width for an area
        std::vector<cairo_path_data_t> path = {};
        bool is_fresh = true; // nothing has been drawn since the last move

        bool IsArea() const { return look.width == 0; }
    };

    void Begin(size_t& stroke, const Drawing::LineLook& look);
    void End(size_t& stroke);
    template <class Change>
    void ChangeOpen(const Change& change);
    void Add(std::initializer_list<cairo_path_data_t> command);
    void Reach(Point point);
    bool HasOnlyBoxes() const;
    bool CanBeMesh(const Matrix& matrix, const ColorTransform& colour) const;
    void PaintBoxesAsMask(Painter& painter, const Matrix& matrix) const;
    void PaintMesh(Painter& painter, const Matrix& matrix, const ColorTransform& colour) const;

    std::vector<Stroke> strokes;
    size_t area = NONE, line = NONE; // the strokes being drawn
    Point position, start;
    Point least = {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
    Point most = {-least.x, -least.y};
    size_t size = 0; // lines and curves
    bool was_painted = false;
};

} // namespace Runtime
