#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Numbers.h"

#include <ostream>

namespace Runtime
{

// A failed expectation shows points and rectangles with these.

inline void PrintTo(const Point& point, std::ostream* out)
{
    *out << "{" << Numbers::ToText(point.x) << ", " << Numbers::ToText(point.y) << "}";
}

inline void PrintTo(const Rect& rect, std::ostream* out)
{
    *out << "{" << Numbers::ToText(rect.x) << ", " << Numbers::ToText(rect.y) << ", "
         << Numbers::ToText(rect.width) << ", " << Numbers::ToText(rect.height) << "}";
}

} // namespace Runtime
