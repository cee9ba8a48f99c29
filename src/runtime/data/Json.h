#pragma once

#include "runtime/base/Value.h"

#include <string>
#include <string_view>

namespace Runtime::Json
{

/// Throws an `Error` if the text is not valid JSON or is nested deeper than 200 levels.
Value Read(std::string_view text);
std::string Write(const Value& value); // without white space; keys keep their order

} // namespace Runtime::Json
