#pragma once

#include <string>
#include <string_view>

namespace Velm
{

/// Percent-encodes a value for a tracker's URL or body. It encodes only "&", "#", "+", characters that a URL
/// can't contain, and a "%" that doesn't start an escape already.
std::string QueryValue(std::string_view value);

} // namespace Velm
