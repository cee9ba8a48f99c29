#pragma once

#include "runtime/base/Text.h"

namespace Velm
{

/// Percent-encodes a value for a tracker's URL or body. It encodes only "&", "#", "+", characters that a URL
/// can't contain, and a "%" that doesn't start an escape already.
inline std::string QueryValue(std::string_view value)
{
    return Runtime::Text::EncodeAddress(value, "&#+");
}

} // namespace Velm
