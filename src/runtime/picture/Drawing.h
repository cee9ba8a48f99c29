#pragma once

#include "runtime/picture/VectorArt.h"

#include <vector>

namespace Runtime
{

class Painter;

/// What code draws onto a display object, beneath its children. Calls add to the drawing until `Clear`.
///
///     drawing.BeginFill(0xFFCC00);
///     drawing.Circle(0, 0, 20);
///     drawing.EndFill();
class Drawing
{
public:
    enum class Caps
    {
        NONE,
        ROUND,
        SQUARE
    };

    explicit Drawing(DisplayObject& owner);
    ~Drawing();

    void Clear();
    bool IsEmpty() const;

    void BeginFill(uint32_t rgb, double alpha = 1);
    void EndFill();
    /// A width of 0 or below draws no lines. The style holds until it is changed, also between pieces of one
    /// path.
    void LineStyle(double width, uint32_t rgb = 0, double alpha = 1, Caps caps = Caps::ROUND);

    void MoveTo(double x, double y);
    void LineTo(double x, double y);
    void CurveTo(double control_x, double control_y, double x, double y);
    void Rectangle(double x, double y, double width, double height);
    void RoundRectangle(double x, double y, double width, double height, double corner_width,
                        double corner_height);
    void Circle(double x, double y, double radius);
    void Ellipse(double x, double y, double width, double height);

    /// Fills a rectangle with a picture that lies where the matrix puts it; it is not repeated.
    void FillWithPicture(const Rect& rect, const Ref<Picture>& picture, const Matrix& matrix = {},
                         bool smooth = true);

    /// Takes over all that another drawing holds at this moment.
    void CopyFrom(const Drawing& other);

    Rect Bounds() const;
    bool Covers(Point point);
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour);

private:
    struct Item;
    DisplayObject& owner;
    std::vector<std::shared_ptr<Item>> items;
};

} // namespace Runtime
