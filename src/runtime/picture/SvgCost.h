#pragma once

#include <string_view>

namespace Runtime
{

/// Estimates for how many seconds SVG markup would hold up the program, besides filling its pixels. A few
/// kilobytes can take minutes: lines that cross each other, long texts, filters, and shapes that are reused
/// again and again. Markup that can't be read gives infinity.
double SvgCost(std::string_view markup);

} // namespace Runtime
