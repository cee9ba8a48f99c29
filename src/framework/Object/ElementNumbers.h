#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

#include <cmath>

namespace Velm::Kivoro
{

/// Returns the number in a child element, or 0 if the child is missing or holds no finite number.
inline double RealIn(const Runtime::Xml& xml, std::string_view child)
{
    const double number = Runtime::Numbers::LeadingReal(xml.Child(child).Text());
    return std::isfinite(number) ? number : 0;
}

/// Reads a pair of child elements in the same way: `area_x` and `area_y` for the prefix "area".
inline Runtime::Point PointIn(const Runtime::Xml& xml, const std::string& prefix)
{
    return {RealIn(xml, prefix + "_x"), RealIn(xml, prefix + "_y")};
}

} // namespace Velm::Kivoro
