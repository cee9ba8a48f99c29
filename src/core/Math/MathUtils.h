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
/// True when the object, placed by its centre, reaches into what is visible, borders included.
bool ObjectIsPartiallyInScreenArea(const Runtime::DisplayObject& object);

double SetPrecisionN(double number, int digits); // cut down to that many decimals, 0 to 9
void SetPrecisionP(Runtime::Point& point, int digits);

} // namespace Velm::MathUtils
