#pragma once

#include <string>
#include <string_view>

namespace Velm
{

/// A value as it stands in a tracker's address or body. Only what could end it or is no part of an address is
/// encoded, "%" where it is none of an encoded character; so servers read back what was meant.
std::string QueryValue(std::string_view value);

} // namespace Velm
