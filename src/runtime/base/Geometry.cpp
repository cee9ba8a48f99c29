/*
 * Does the arithmetic for placing and colouring things: rectangles, affine matrices and
 * per-channel colour transforms. Matrix steps change the object in place and return it, so calls
 * can be chained, and their order matters. Colour transforms are instead combined into new values
 * by `Then`, and are rounded to bytes only when `Apply` meets a pixel.
 */
#include "runtime/base/Geometry.h"

#include <algorithm>
#include <cmath>

namespace Runtime
{

namespace
{

/// Clamps to the range 0 to 255 and rounds. NaN becomes 0.
uint32_t ToByte(double value)
{
    // The cast truncates, so adding 0.5 rounds: 177.5 becomes 178. Clamping first keeps the sum at
    // 255.5 or less, which still gives 255.
    return value > 0 ? uint32_t(std::min(value, 255.0) + 0.5) : 0;
}

} // namespace

double Point::Length() const
{
    return std::hypot(x, y);
}

bool Rect::Contains(Point point) const
{
    return point.x >= x && point.y >= y && point.x < Right() && point.y < Bottom();
}

bool Rect::Intersects(const Rect& other) const
{
    return !Intersection(other).IsEmpty();
}

Rect Rect::Intersection(const Rect& other) const
{
    const double left = std::max(x, other.x), top = std::max(y, other.y);
    // Separate rectangles give a negative size here: spans 0 to 10 and 20 to 30 give 10 - 20 =
    // -10, which `IsEmpty` catches.
    const Rect shared = {left, top, std::min(Right(), other.Right()) - left,
                         std::min(Bottom(), other.Bottom()) - top};
    return shared.IsEmpty() ? Rect{} : shared;
}

Rect Rect::Union(const Rect& other) const
{
    if (other.IsEmpty())
        return *this;
    if (IsEmpty())
        return other;
    const double left = std::min(x, other.x), top = std::min(y, other.y);
    return {left, top, std::max(Right(), other.Right()) - left, std::max(Bottom(), other.Bottom()) - top};
}

Matrix& Matrix::Translate(double x, double y)
{
    tx += x;
    ty += y;
    return *this;
}

Matrix& Matrix::Scale(double x, double y)
{
    // a, c and tx together produce x', so all three are scaled. The translation scales too,
    // because this step comes after it.
    a *= x;
    c *= x;
    tx *= x;
    b *= y;
    d *= y;
    ty *= y;
    return *this;
}

Matrix& Matrix::Rotate(double radians)
{
    const double cosine = std::cos(radians), sine = std::sin(radians);
    return Concat({cosine, sine, -sine, cosine, 0, 0});
}

// The whole new matrix is computed before the assignment, so `next` may be this same matrix.
Matrix& Matrix::Concat(const Matrix& next)
{
    *this = {a * next.a + b * next.c,
             a * next.b + b * next.d,
             c * next.a + d * next.c,
             c * next.b + d * next.d,
             tx * next.a + ty * next.c + next.tx,
             tx * next.b + ty * next.d + next.ty};
    return *this;
}

Matrix Matrix::Inverted() const
{
    // A zero determinant makes the factor infinite, which selects the fallback below.
    const double factor = 1 / Determinant();
    if (!std::isfinite(factor))
        return {0, 0, 0, 0, -tx, -ty};
    Matrix inverse = {d * factor, -b * factor, -c * factor, a * factor, 0, 0};
    // The translation is undone after the inverse scaling, so it goes through the new
    // coefficients. With a = 2 and tx = 10, the inverse has a = 0.5 and tx = -5: 3 maps to 16, and
    // 16 maps back to 3.
    inverse.tx = -(inverse.a * tx + inverse.c * ty);
    inverse.ty = -(inverse.b * tx + inverse.d * ty);
    return inverse;
}

Rect Matrix::Apply(const Rect& rect) const
{
    const Point corner = Apply(Point{rect.x, rect.y});
    const double across_x = a * rect.width, across_y = b * rect.width;
    const double down_x = c * rect.height, down_y = d * rect.height;
    // An edge that points left or up moves the box's origin by its negative part. With a = -1, c =
    // 0 and width 10, the box starts 10 left of the corner and is still 10 wide.
    return {corner.x + std::min(across_x, 0.0) + std::min(down_x, 0.0),
            corner.y + std::min(across_y, 0.0) + std::min(down_y, 0.0), std::abs(across_x) + std::abs(down_x),
            std::abs(across_y) + std::abs(down_y)};
}

double Matrix::ScaleX() const
{
    return std::hypot(a, b);
}

double Matrix::ScaleY() const
{
    return std::hypot(c, d);
}

ColorTransform ColorTransform::Alpha(double alpha)
{
    ColorTransform result;
    result.alpha = alpha;
    return result;
}

ColorTransform ColorTransform::Tint(uint32_t rgb)
{
    return {0, 0, 0, 1, double(rgb >> 16 & 0xFF), double(rgb >> 8 & 0xFF), double(rgb & 0xFF), 0};
}

ColorTransform ColorTransform::Brightness(double amount)
{
    const double kept = 1 - amount, added = 255 * amount;
    return {kept, kept, kept, 1, added, added, added, 0};
}

// The outer multiplier also scales the inner offset: an offset of 10, then x 0.5 + 5, gives 10.
// Nothing is clamped between the two steps, so the result can differ from calling `Apply` twice.
ColorTransform ColorTransform::Then(const ColorTransform& outer) const
{
    return {red * outer.red,
            green * outer.green,
            blue * outer.blue,
            alpha * outer.alpha,
            red_offset * outer.red + outer.red_offset,
            green_offset * outer.green + outer.green_offset,
            blue_offset * outer.blue + outer.blue_offset,
            alpha_offset * outer.alpha + outer.alpha_offset};
}

uint32_t ColorTransform::Apply(uint32_t argb) const
{
    return ToByte((argb >> 24) * alpha + alpha_offset) << 24 |
           ToByte((argb >> 16 & 0xFF) * red + red_offset) << 16 |
           ToByte((argb >> 8 & 0xFF) * green + green_offset) << 8 |
           ToByte((argb & 0xFF) * blue + blue_offset);
}

bool ColorTransform::IsPlain() const
{
    return alpha == 1 && IsAlphaOnly();
}

bool ColorTransform::IsAlphaOnly() const
{
    return red == 1 && green == 1 && blue == 1 && red_offset == 0 && green_offset == 0 && blue_offset == 0 &&
           alpha_offset == 0;
}

uint32_t ColorTransform::TintColor() const
{
    return ToByte(red_offset) << 16 | ToByte(green_offset) << 8 | ToByte(blue_offset);
}

} // namespace Runtime
