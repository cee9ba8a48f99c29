#pragma once

#include <array>
#include <cstdint>

namespace Runtime
{

struct Point
{
    double x = 0;
    double y = 0;

    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, double factor) { return {a.x * factor, a.y * factor}; }
    friend bool operator==(Point a, Point b) { return a.x == b.x && a.y == b.y; }
    friend bool operator!=(Point a, Point b) { return !(a == b); }
    double Length() const;
};

struct Rect
{
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    double Left() const { return x; }
    double Top() const { return y; }
    double Right() const { return x + width; }
    double Bottom() const { return y + height; }
    Point Centre() const { return {x + width / 2, y + height / 2}; }
    bool IsEmpty() const { return !(width > 0 && height > 0); }

    /// Left and top edge included, right and bottom excluded.
    bool Contains(Point point) const;
    /// True for a shared area; rectangles that only touch do not intersect.
    bool Intersects(const Rect& other) const;
    Rect Intersection(const Rect& other) const; // empty when they do not intersect
    Rect Union(const Rect& other) const;        // an empty rectangle adds nothing
    friend bool operator==(const Rect& a, const Rect& b)
    {
        return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
    }
};

/// x' = a x + c y + tx, y' = b x + d y + ty. `Scale`, `Rotate`, `Translate` and `Concat` add a step after
/// those already there.
struct Matrix
{
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Matrix& Translate(double x, double y);
    Matrix& Scale(double x, double y);
    Matrix& Rotate(double radians);
    Matrix& Concat(const Matrix& next);
    /// A matrix that cannot be inverted gives one of zeros that still undoes the translation: the answer is
    /// finite.
    Matrix Inverted() const;

    Point Apply(Point point) const
    {
        return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty};
    }
    Rect Apply(const Rect& rect) const; // smallest upright rectangle around the result
    double ScaleX() const;              // length of the image of (1, 0)
    double ScaleY() const;
    double Determinant() const { return a * d - b * c; }
    bool IsUpright() const { return b == 0 && c == 0; }

    friend bool operator==(const Matrix& m, const Matrix& n)
    {
        return m.a == n.a && m.b == n.b && m.c == n.c && m.d == n.d && m.tx == n.tx && m.ty == n.ty;
    }
    friend Matrix operator*(Matrix first, const Matrix& then) { return first.Concat(then); }
};

/// Each channel of the straight colour becomes channel x multiplier + offset, held in 0 to 255.
struct ColorTransform
{
    double red = 1, green = 1, blue = 1, alpha = 1;
    double red_offset = 0, green_offset = 0, blue_offset = 0, alpha_offset = 0;

    static ColorTransform Alpha(double alpha);
    static ColorTransform Tint(uint32_t rgb);        // the colour in place of the object's own, alpha kept
    static ColorTransform Brightness(double amount); // toward white: 0 nothing, 1 all white

    /// This one first, then the outer one.
    ColorTransform Then(const ColorTransform& outer) const;
    uint32_t Apply(uint32_t argb) const;
    bool IsPlain() const; // changes nothing
    bool IsAlphaOnly() const;
    uint32_t TintColor() const; // the offsets as 0xRRGGBB; 0 before any tint

    friend bool operator==(const ColorTransform& a, const ColorTransform& b);
};

constexpr double PI = 3.141592653589793;
constexpr double ToRadians(double degrees)
{
    return degrees * PI / 180;
}
constexpr double ToDegrees(double radians)
{
    return radians * 180 / PI;
}

} // namespace Runtime
