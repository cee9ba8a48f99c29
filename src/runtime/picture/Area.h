#pragma once

#include "runtime/base/Geometry.h"

#include <algorithm>
#include <cmath>

namespace Runtime
{

/// A rectangle of whole pixels.
struct Area
{
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    /// Truncates position and size toward zero. NaN becomes 0.
    static Area Cut(const Rect& rect)
    {
        const double left = Whole(rect.x), top = Whole(rect.y);
        return Between(left, top, left + Whole(rect.width), top + Whole(rect.height));
    }
    /// Returns the area of all pixels that the rectangle touches.
    static Area Around(const Rect& rect)
    {
        return Between(std::floor(rect.Left()), std::floor(rect.Top()), std::ceil(rect.Right()),
                       std::ceil(rect.Bottom()));
    }
    /// Truncates toward zero and clamps to a range in which sums can't overflow. NaN becomes 0.
    static int Cut(double value)
    {
        constexpr double LIMIT = 1 << 29;
        return int(std::clamp(Whole(value), -LIMIT, LIMIT));
    }

    int Right() const { return x + width; }
    int Bottom() const { return y + height; }
    bool IsEmpty() const { return width <= 0 || height <= 0; }
    Rect ToRect() const { return {double(x), double(y), double(width), double(height)}; }
    Area Moved(int by_x, int by_y) const { return {x + by_x, y + by_y, width, height}; }
    Area Intersection(const Area& other) const
    {
        const int left = std::max(x, other.x), top = std::max(y, other.y);
        const int right = std::min(Right(), other.Right()), bottom = std::min(Bottom(), other.Bottom());
        return {left, top, std::max(0, right - left), std::max(0, bottom - top)};
    }

private:
    static double Whole(double value) { return value == value ? std::trunc(value) : 0; }
    static Area Between(double left, double top, double right, double bottom)
    {
        const int x = Cut(left), y = Cut(top);
        return {x, y, Cut(right) - x, Cut(bottom) - y};
    }
};

} // namespace Runtime
