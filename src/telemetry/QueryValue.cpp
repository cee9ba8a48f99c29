/*
 * Escapes a value byte by byte for use in a query, and leaves escapes that it already holds as
 * they are.
 */
#include "telemetry/QueryValue.h"

#include "runtime/base/Text.h"

#include <cstdint>

namespace Velm
{

namespace
{

bool IsEncoded(std::string_view text) // begins with "%xx"
{
    return text.size() > 2 && Runtime::Text::HexDigit(text[1]) >= 0 && Runtime::Text::HexDigit(text[2]) >= 0;
}

} // namespace

std::string QueryValue(std::string_view value)
{
    std::string encoded;
    for (size_t i = 0; i < value.size(); i++) {
        const uint8_t c = uint8_t(value[i]);
        const bool is_part = c > ' ' && c < 127 && c != '&' && c != '#' && c != '+';
        // "%41" keeps its "%", but the one in "50% off" becomes "%25". A "+" is byte 0x2B, so its
        // two halves index "2" and "B".
        if (c == '%' ? IsEncoded(value.substr(i)) : is_part)
            encoded += char(c);
        else
            encoded += {'%', "0123456789ABCDEF"[c >> 4], "0123456789ABCDEF"[c & 15]};
    }
    return encoded;
}

} // namespace Velm
