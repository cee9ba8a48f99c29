/*
 * Converts between text and doubles by consuming a number from the front of a view. The public
 * parsers trim the text, then use the `Take` helpers, which remove what they read; `WholeReal`
 * relies on this to see whether anything is left over. Formatting works on the digits of the
 * absolute value and puts the sign back last.
 */
#include "runtime/base/Numbers.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>

namespace Runtime::Numbers
{

const double NONE = std::numeric_limits<double>::quiet_NaN();

namespace
{

constexpr double INFINITE = std::numeric_limits<double>::infinity();
constexpr double RANGE_32 = 4294967296.0;

bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

size_t SkipDigits(std::string_view text, size_t at)
{
    while (at < text.size() && IsDigit(text[at]))
        at++;
    return at;
}

/// Removes a leading sign from the text and returns -1 or 1.
double TakeSign(std::string_view& text)
{
    if (text.empty() || (text[0] != '-' && text[0] != '+'))
        return 1;
    const double sign = text[0] == '-' ? -1 : 1;
    text.remove_prefix(1);
    return sign;
}

/// Returns the length of the decimal number at the start of the text, or 0 if there is none.
size_t RealLength(std::string_view text)
{
    const size_t whole = SkipDigits(text, 0);
    size_t end = whole;
    if (end < text.size() && text[end] == '.')
        end = SkipDigits(text, end + 1);
    // "." gives 0, while "5." and ".5" both count as numbers.
    if (end == whole + 1 && whole == 0)
        return 0; // a point alone
    if (end < text.size() && (text[end] == 'e' || text[end] == 'E')) {
        size_t exponent = end + 1;
        if (exponent < text.size() && (text[exponent] == '-' || text[exponent] == '+'))
            exponent++;
        const size_t last = SkipDigits(text, exponent);
        // The exponent counts only if digits follow it, so "3em" is read as 3 and "em" stays in
        // the text.
        if (last > exponent)
            end = last;
    }
    return end;
}

/// Returns infinity or 0 for a number that is too large or too small for a double.
double BeyondRange(std::string_view number)
{
    const size_t mark = std::min(number.find_first_of("eE"), number.size());
    // With an exponent, its sign decides: "1e-400" is 0 and "1e400" is infinity.
    if (mark + 1 < number.size())
        return number[mark + 1] == '-' ? 0 : INFINITE;
    // Without one, a nonzero digit before the point means too large. If there is no point, `find`
    // returns `npos`, which is above any position found.
    return number.find_first_of("123456789") < number.find('.') ? INFINITE : 0;
}

/// Parses a decimal number and removes it from the start of the text.
double TakeReal(std::string_view& text)
{
    // The sign is taken off first because `from_chars` does not accept a leading "+".
    const double sign = TakeSign(text);
    constexpr std::string_view INFINITY_WORD = "Infinity";
    if (text.starts_with(INFINITY_WORD)) {
        text.remove_prefix(INFINITY_WORD.size());
        return sign * INFINITE;
    }
    const std::string_view number = text.substr(0, RealLength(text));
    if (number.empty())
        return NONE;
    text.remove_prefix(number.size());
    double value = 0;
    const auto result = std::from_chars(number.data(), number.data() + number.size(), value);
    if (result.ec == std::errc::result_out_of_range)
        value = BeyondRange(number);
    return sign * value;
}

std::string Fixed(double value, int decimals)
{
    // The longest result is the 309 whole digits of the largest double, a point and the 101
    // decimals that `ToFixed` may ask for: 411 characters.
    char buffer[512];
    const auto result =
        std::to_chars(buffer, std::end(buffer), std::fabs(value), std::chars_format::fixed, decimals);
    return std::string(buffer, result.ptr);
}

/// Adds one to the last digit of a decimal number, with carry.
std::string OneUp(std::string digits)
{
    size_t at = digits.size();
    // Nines turn to zeros and the point is stepped over until a digit can take the carry: "1.29"
    // gives "1.30". If none can, a 1 goes in front: "9.99" gives "10.00".
    while (at > 0 && (digits[at - 1] == '9' || digits[at - 1] == '.')) {
        at--;
        if (digits[at] == '9')
            digits[at] = '0';
    }
    if (at == 0)
        return "1" + digits;
    digits[at - 1]++;
    return digits;
}

/// Parses a number such as "0x1F" and removes it from the text. Returns `nullopt` if there is no "0x".
std::optional<double> TakeHex(std::string_view& text)
{
    // Works on a copy, so that without "0x" the caller's text keeps its sign for `TakeReal`.
    std::string_view rest = text;
    const double sign = TakeSign(rest);
    if (rest.size() < 2 || rest[0] != '0' || (rest[1] != 'x' && rest[1] != 'X'))
        return std::nullopt;
    rest.remove_prefix(2);
    double value = rest.empty() || Text::HexDigit(rest[0]) < 0 ? NONE : 0;
    while (!rest.empty() && Text::HexDigit(rest[0]) >= 0) {
        value = value * 16 + Text::HexDigit(rest[0]);
        rest.remove_prefix(1);
    }
    text = rest;
    return sign * value;
}

} // namespace

double LeadingInteger(std::string_view text)
{
    text = Text::Trim(text);
    const double sign = TakeSign(text);
    // Only the digits are passed on, so `TakeReal` sees no point or exponent: "1e5" gives 1.
    std::string_view digits = text.substr(0, SkipDigits(text, 0));
    return digits.empty() ? NONE : sign * TakeReal(digits);
}

double LeadingReal(std::string_view text)
{
    text = Text::Trim(text);
    return TakeReal(text);
}

double WholeReal(std::string_view text)
{
    text = Text::Trim(text);
    if (text.empty())
        return 0;
    const std::optional<double> hex = TakeHex(text);
    const double value = hex ? *hex : TakeReal(text);
    return text.empty() ? value : NONE;
}

double Or(double value, double fallback)
{
    return std::isnan(value) ? fallback : value;
}

uint32_t ToUnsigned(double value)
{
    if (!std::isfinite(value))
        return 0;
    // `fmod` brings the value within 2^32 of zero, so it fits an `int64_t`. The unsigned cast then
    // wraps negatives: -1 becomes 4294967295.
    return uint32_t(int64_t(std::fmod(value, RANGE_32)));
}

int32_t ToInt(double value)
{
    return int32_t(ToUnsigned(value));
}

std::string ToText(double value)
{
    if (std::isnan(value))
        return "NaN";
    if (std::isinf(value))
        return value > 0 ? "Infinity" : "-Infinity";
    // Negative zero also compares equal to 0, so it loses its sign.
    if (value == 0)
        return "0";

    // The shortest digits, from "-d.ddde-xx".
    char buffer[32];
    const char* end =
        std::to_chars(buffer, std::end(buffer), std::fabs(value), std::chars_format::scientific).ptr;
    const std::string_view shortest(buffer, size_t(end - buffer));
    const size_t mark = shortest.find('e');
    std::string digits(shortest.substr(0, mark));
    if (digits.size() > 1)
        digits.erase(1, 1);
    int exponent = 0;
    // `from_chars` rejects a "+", so it is skipped, but a "-" is left for it to read.
    std::from_chars(shortest.data() + mark + (shortest[mark + 1] == '+' ? 2 : 1), end, exponent);

    const int count = int(digits.size());
    // For 1234.5 the digits are "12345" and the exponent is 3, so the point goes after 4 digits.
    const int point = exponent + 1; // digits before the decimal point
    // Plain notation covers 0.000001 (point = -5) up to 21 whole digits. 1e-7 and 1e21 fall
    // outside and get an exponent.
    if (point > 21 || point < -5) {
        if (count > 1)
            digits.insert(1, ".");
        digits += (exponent < 0 ? "e-" : "e+") + std::to_string(std::abs(exponent));
    } else if (point <= 0) {
        digits.insert(0, "0." + std::string(size_t(-point), '0'));
    } else if (point < count) {
        digits.insert(size_t(point), ".");
    } else {
        digits.append(size_t(point - count), '0');
    }
    return value < 0 ? "-" + digits : digits;
}

std::string ToText(int64_t value)
{
    return std::to_string(value);
}

std::string ToFixed(double value, int decimals)
{
    if (!std::isfinite(value))
        return ToText(value);
    decimals = std::clamp(decimals, 0, 100);
    // `ldexp` is exact here, and an exact half always makes `halves` a whole number; the extra
    // digit must also be 5. For (0.125, 2), `halves` is 1 and `exact` is "0.125", so "0.12" is
    // raised to "0.13". With no decimals the point is cut off too: "2.5" becomes "2", then "3".
    std::string text = Fixed(value, decimals);
    // The library rounds an exact half to even, so detect that case and round away from zero.
    const double halves = std::ldexp(value, decimals + 1);
    const std::string exact = Fixed(value, decimals + 1);
    if (halves == std::trunc(halves) && exact.back() == '5')
        text = OneUp(exact.substr(0, exact.size() - (decimals ? 1 : 2)));
    // A negative value that rounds to zero gets no sign: (-0.001, 2) gives "0.00".
    const bool is_zero = text.find_first_of("123456789") == std::string::npos;
    return value < 0 && !is_zero ? "-" + text : text;
}

} // namespace Runtime::Numbers
