#pragma once

#include "runtime/base/Value.h"

#include <string>
#include <string_view>

namespace Runtime::Json
{

/// Throws an `Error` for text that is no JSON, and for one nested deeper than 200 levels.
Value Read(std::string_view text);
std::string Write(const Value& value); // without blanks, keys in their order

} // namespace Runtime::Json
