#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Reading outside text as numbers, and writing numbers as text. Each reading gives not-a-number when the
/// text holds none; the caller names its default with `Or`. White space before a number is skipped.
namespace Runtime::Numbers
{

extern const double NONE; // not-a-number: fails every comparison

double LeadingInteger(std::string_view text);      // "12.7px" is 12, "0x1F" is 0
double LeadingReal(std::string_view text);         // "12.7px" is 12.7
double WholeReal(std::string_view text);           // "12.7" is 12.7, "" is 0, "12.7px" is none, "0x1F" is 31
double LeadingIntegerOrHex(std::string_view text); // as LeadingInteger, but "0x1F" is 31
double LeadingRealOrHex(std::string_view text);    // as LeadingReal, but "0x1F" is 31

/// The value, or the fallback when the value is not-a-number.
double Or(double value, double fallback);

/// The whole part in 32 bits: cut toward zero, wrapped around; 0 for not-a-number and the infinities.
int32_t ToInt(double value);
uint32_t ToUnsigned(double value);

/// The whole number that a text begins with, in 32 bits; 0 when there is none.
inline int32_t Integer(std::string_view text)
{
    return ToInt(LeadingInteger(text));
}

/// Shortest text that reads back the same: "12", "0.1", "1e+21", "NaN", "Infinity".
std::string ToText(double value);
std::string ToText(int64_t value);
inline std::string ToText(int value)
{
    return ToText(int64_t(value));
}
/// With a fixed number of decimals, halves away from zero: (2.005, 1) is "2.0".
std::string ToFixed(double value, int decimals);

} // namespace Runtime::Numbers
