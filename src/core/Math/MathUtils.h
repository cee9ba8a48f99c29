#pragma once

#include "runtime/base/Geometry.h"

namespace Runtime
{
class DisplayObject;
}

namespace Velm::MathUtils
{

double DegreeToRadian(double degrees);
double RadianToDegree(double radians);

bool PointIsInRect(double px, double py, double rx, double ry, double width, double height); // edges count
bool RectanglesIntersect(const Runtime::Rect& a, const Runtime::Rect& b); // rectangles that only touch don't
/// Returns true if the object, whose position is its centre, overlaps the visible area, borders included.
bool ObjectIsPartiallyInScreenArea(const Runtime::DisplayObject& object);

double SetPrecisionN(double number, int digits); // truncates to `digits` decimals, 0 to 9
void SetPrecisionP(Runtime::Point& point, int digits);

} // namespace Velm::MathUtils
