/*
 * Small helpers for geometry and rounding that keep no state. The one for the screen area compares
 * with the borders in `Data`, so its answer follows the last `Data::SetSize`.
 */
#include "core/Math/MathUtils.h"

#include "core/Storage/Data.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/DisplayObject.h"

#include <cmath>

namespace Velm::MathUtils
{

using Runtime::Numbers::ToInt;

double DegreeToRadian(double degrees)
{
    return degrees / 180 * Runtime::PI;
}

double RadianToDegree(double radians)
{
    return radians * 180 / Runtime::PI;
}

bool PointIsInRect(double px, double py, double rx, double ry, double width, double height)
{
    // The coordinates lose their fractions first, so with `rx` 0 and `width` 10 a `px` of 10.9
    // still counts as inside. The 64 bits keep the difference from overflowing.
    const int64_t x = int64_t(ToInt(px)) - ToInt(rx);
    const int64_t y = int64_t(ToInt(py)) - ToInt(ry);
    return x >= 0 && y >= 0 && x <= ToInt(width) && y <= ToInt(height);
}

bool RectanglesIntersect(const Runtime::Rect& a, const Runtime::Rect& b)
{
    return a.Intersects(b);
}

bool ObjectIsPartiallyInScreenArea(const Runtime::DisplayObject& object)
{
    const double half_width = object.Width() / 2;
    const double half_height = object.Height() / 2;
    return object.X() + half_width >= Data::min_x_border && object.Y() + half_height >= Data::min_y_border &&
           object.X() - half_width <= Data::max_x_border && object.Y() - half_height <= Data::max_y_border;
}

double SetPrecisionN(double number, int digits)
{
    const double parts = ToInt(std::pow(10, digits));
    // `floor` goes down for negative numbers too: with one digit, 1.29 gives 1.2 and -1.25 gives
    // -1.3.
    return std::floor(number * parts) / parts;
}

void SetPrecisionP(Runtime::Point& point, int digits)
{
    point = {SetPrecisionN(point.x, digits), SetPrecisionN(point.y, digits)};
}

} // namespace Velm::MathUtils
