#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Ref.h"

#include <cstdint>
#include <vector>

namespace Runtime
{

class DisplayObject;
class Painter;
class Picture;
class Sketch;

/// The vector graphics that code draws on a display object, beneath its children. Calls add up until `Clear`.
///
///     drawing.BeginFill(0xFFCC00);
///     drawing.Circle(0, 0, 20);
///     drawing.EndFill();
///
/// Coordinates that are not finite or exceed a million units are ignored.
class Drawing
{
public:
    enum class Caps
    {
        NONE,
        ROUND,
        SQUARE
    };
    struct LineLook
    {
        double width = 0;
        uint32_t rgb = 0;
        double alpha = 1;
        Caps caps = Caps::ROUND;
    };

    explicit Drawing(DisplayObject& owner);
    ~Drawing();

    /// Empties the drawing, moves the pen to (0, 0) and resets the line style.
    void Clear();
    bool IsEmpty() const;

    /// Fills the figures drawn until `EndFill`. Where two of them overlap, the overlap is a hole.
    void BeginFill(uint32_t rgb, double alpha = 1);
    void EndFill();
    /// A width of 0 or less draws no lines. The style lasts until it is changed, which is possible in the
    /// middle of a path. A translucent line doesn't get darker where it crosses itself.
    void LineStyle(double width, uint32_t rgb = 0, double alpha = 1, Caps caps = Caps::ROUND);

    void MoveTo(double x, double y);
    void LineTo(double x, double y);
    void CurveTo(double control_x, double control_y, double x, double y);
    void Rectangle(double x, double y, double width, double height);
    /// The corners are quarters of an ellipse that is `corner_width` wide and `corner_height` high.
    void RoundRectangle(double x, double y, double width, double height, double corner_width,
                        double corner_height);
    void Circle(double x, double y, double radius);                // (x, y) is the centre
    void Ellipse(double x, double y, double width, double height); // given by its bounding box

    /// Fills a rectangle with a picture, which `matrix` should only move and scale. It is not tiled.
    void FillWithPicture(const Rect& rect, const Ref<Picture>& picture, const Matrix& matrix = {},
                         bool smooth = true);

    /// Replaces this drawing with a copy of `other`.
    void CopyFrom(const Drawing& other);

    Rect Bounds() const;
    bool Covers(Point point);
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour);

private:
    struct Item;

    Sketch& Open();
    static void PaintPicture(const Item& item, Painter& painter, const Matrix& matrix,
                             const ColorTransform& colour);

    DisplayObject& owner;
    std::vector<Item> items;
    Ref<Sketch> open; // the sketch that receives the next drawing commands
    Point pen;
    LineLook style;
    bool is_filling = false;
};

} // namespace Runtime
