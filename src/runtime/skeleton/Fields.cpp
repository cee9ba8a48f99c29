/*
 * Reads numbers, flags and text from document values, tolerating numbers written as text. Real
 * bounds what it reads, so Whole can convert the result to int without overflow.
 */
#include "Fields.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Runtime::Fields
{

double Real(const Value& value, double fallback)
{
    constexpr double LARGEST = 1e7;
    const double number = value.IsText() ? Numbers::LeadingReal(value.Text()) : value.Real(Numbers::NONE);
    return std::isfinite(number) ? std::clamp(number, -LARGEST, LARGEST) : fallback;
}

double Real(const Value& map, const char* key, double fallback)
{
    return Real(map[key], fallback);
}

int Whole(const Value& map, const char* key, int fallback)
{
    return int(Real(map[key], fallback));
}

bool Flag(const Value& map, const char* key, bool fallback)
{
    const Value& value = map[key];
    // Text other than "true" counts as set when it reads as a number other than 0, such as "1".
    if (value.IsText())
        return value.Text() == "true" || Real(value) != 0;
    return value.IsNumber() ? value.Real() != 0 : value.Flag(fallback);
}

const std::string& Text(const Value& map, const char* key)
{
    return map[key].Text();
}

} // namespace Runtime::Fields
