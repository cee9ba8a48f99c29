#pragma once

#include "runtime/picture/Drawing.h"
#include "runtime/picture/VectorArt.h"

#include <cairo.h>
#include <limits>
#include <vector>

namespace Runtime
{

class Painter;

/// A run of a drawing's fills and lines, from back to front. A growing drawing puts its newest ones into a
/// new sketch, so that the earlier ones need not be rasterised again.
///
/// Boxes and straight lines, which games often redraw in every frame, are painted as triangles and need no
/// raster.
class Sketch : public VectorArt
{
public:
    explicit Sketch(Point start);

    /// Fills the figures drawn until `EndArea`.
    void BeginArea(uint32_t rgb, double alpha);
    void EndArea();
    /// Sets the style of the following lines. A width of 0 draws no lines.
    void BeginLine(const Drawing::LineLook& look);

    void MoveTo(Point to);
    void LineTo(Point to);
    void CurveTo(Point control1, Point control2, Point to);
    void Close(); // draws a straight line to the start of the figure

    Ref<Sketch> Copy() const; // with any open strokes ended

    bool IsEmpty() const { return !(least.x <= most.x); }
    /// Returns true once it has been painted and is so large that nothing should be added, to keep its raster
    /// valid.
    bool IsFull() const { return was_painted && size >= MANY; }

    Rect Bounds() const override;
    bool Covers(Point point) override;
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour);

protected:
    void Render(cairo_t* context, bool coverage) override;

private:
    static constexpr size_t MANY = 400; // with more lines than this, a raster is faster
    static constexpr size_t NONE = size_t(-1);

    struct Stroke
    {
        Drawing::LineLook look; // the width is 0 for a fill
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
    size_t area = NONE, line = NONE; // indexes of the strokes being drawn
    Point position, start;
    Point least = {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
    Point most = {-least.x, -least.y};
    size_t size = 0; // the number of lines and curves
    bool was_painted = false;
};

} // namespace Runtime
