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

/// What code draws onto a display object, beneath its children. Calls add to the drawing until `Clear`.
///
///     drawing.BeginFill(0xFFCC00);
///     drawing.Circle(0, 0, 20);
///     drawing.EndFill();
///
/// Places that are not finite are ignored, and so are those beyond a million units.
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

    /// Empties the drawing and puts the pen back: at (0, 0), without a line style.
    void Clear();
    bool IsEmpty() const;

    /// What is drawn until `EndFill` is filled too; where figures overlap, the second one cuts a hole.
    void BeginFill(uint32_t rgb, double alpha = 1);
    void EndFill();
    /// A width of 0 or below draws no lines. The style holds until it is changed, also between pieces of one
    /// path. A translucent line doesn't add up where it crosses itself.
    void LineStyle(double width, uint32_t rgb = 0, double alpha = 1, Caps caps = Caps::ROUND);

    void MoveTo(double x, double y);
    void LineTo(double x, double y);
    void CurveTo(double control_x, double control_y, double x, double y);
    void Rectangle(double x, double y, double width, double height);
    /// The corners are quarters of an ellipse that is `corner_width` wide and `corner_height` high.
    void RoundRectangle(double x, double y, double width, double height, double corner_width,
                        double corner_height);
    void Circle(double x, double y, double radius);                // by its centre
    void Ellipse(double x, double y, double width, double height); // by its box

    /// Fills a rectangle with a picture that lies where the matrix puts it, upright; it is not repeated.
    void FillWithPicture(const Rect& rect, const Ref<Picture>& picture, const Matrix& matrix = {},
                         bool smooth = true);

    /// Takes over all that another drawing holds at this moment, in place of its own.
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
    Ref<Sketch> open; // the one that takes what is drawn next
    Point pen;
    LineLook style;
    bool is_filling = false;
};

} // namespace Runtime
