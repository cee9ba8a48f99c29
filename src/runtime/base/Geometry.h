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
    friend bool operator==(Point, Point) = default;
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

    /// The left and top edges are included, the right and bottom edges are not.
    bool Contains(Point point) const;
    /// Returns true if they overlap. Rectangles that only touch do not intersect.
    bool Intersects(const Rect& other) const;
    Rect Intersection(const Rect& other) const; // empty when they do not intersect
    Rect Union(const Rect& other) const;        // an empty rectangle adds nothing
    friend bool operator==(const Rect&, const Rect&) = default;
};

/// An affine transform: x' = a x + c y + tx, y' = b x + d y + ty. `Scale`, `Rotate`, `Translate` and `Concat`
/// append a step that is applied after the existing ones.
struct Matrix
{
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Matrix& Translate(double x, double y);
    Matrix& Scale(double x, double y);
    Matrix& Rotate(double radians);
    Matrix& Concat(const Matrix& next);
    /// If the matrix has no inverse, returns one with a, b, c and d zero and the translation negated, so the
    /// result is always finite.
    Matrix Inverted() const;

    Point Apply(Point point) const
    {
        return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty};
    }
    Rect Apply(const Rect& rect) const; // the axis-aligned bounding box of the result
    double ScaleX() const;              // the length of the transformed vector (1, 0)
    double ScaleY() const;
    double Determinant() const { return a * d - b * c; }
    bool IsUpright() const { return b == 0 && c == 0; }

    friend bool operator==(const Matrix&, const Matrix&) = default;
    friend Matrix operator*(Matrix first, const Matrix& then) { return first.Concat(then); }
};

/// Each channel of a straight (not premultiplied) colour becomes channel x multiplier + offset, clamped to
/// the range 0 to 255.
struct ColorTransform
{
    double red = 1, green = 1, blue = 1, alpha = 1;
    double red_offset = 0, green_offset = 0, blue_offset = 0, alpha_offset = 0;

    static ColorTransform Alpha(double alpha);
    static ColorTransform Tint(uint32_t rgb);        // replaces the colour and keeps the alpha
    static ColorTransform Brightness(double amount); // toward white: 0 is unchanged, 1 is all white

    /// Returns the transform that applies this one first and then `outer`.
    ColorTransform Then(const ColorTransform& outer) const;
    uint32_t Apply(uint32_t argb) const;
    bool IsPlain() const; // true if it changes nothing
    bool IsAlphaOnly() const;
    uint32_t TintColor() const; // the offsets as 0xRRGGBB; 0 before any tint

    friend bool operator==(const ColorTransform&, const ColorTransform&) = default;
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
