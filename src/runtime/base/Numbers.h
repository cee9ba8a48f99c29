#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Parses untrusted text as numbers, and formats numbers as text. The parsers return NaN if the text holds no
/// number; the caller supplies a default with `Or`. Leading white space is skipped.
namespace Runtime::Numbers
{

extern const double NONE; // NaN

double LeadingInteger(std::string_view text); // "12.7px" is 12, "0x1F" is 0
double LeadingReal(std::string_view text);    // "12.7px" is 12.7
double WholeReal(std::string_view text);      // "12.7" is 12.7, "" is 0, "12.7px" is NaN, "0x1F" is 31

/// Returns `value`, or `fallback` if it is NaN.
double Or(double value, double fallback);

/// Truncates toward zero and wraps around to 32 bits. Returns 0 for NaN and the infinities.
int32_t ToInt(double value);
uint32_t ToUnsigned(double value);

/// Returns the 32-bit integer at the start of the text, or 0 if there is none.
inline int32_t Integer(std::string_view text)
{
    return ToInt(LeadingInteger(text));
}

/// Returns the shortest text that parses back to the same value: "12", "0.1", "1e+21", "NaN", "Infinity".
std::string ToText(double value);
std::string ToText(int64_t value);
inline std::string ToText(int value)
{
    return ToText(int64_t(value));
}
/// Formats with a fixed number of decimals and rounds halves away from zero: (2.005, 1) gives "2.0".
std::string ToFixed(double value, int decimals);

} // namespace Runtime::Numbers
