#pragma once

#include "runtime/base/Value.h"

#include <string>

/// Reads the fields of a skeleton's documents, which are untrusted and write some numbers as strings.
namespace Runtime::Fields
{

/// Returns a finite number that is small enough for sums and for a float, or `fallback` if the value is
/// missing or not a number.
double Real(const Value& value, double fallback = 0);
double Real(const Value& map, const char* key, double fallback = 0);
int Whole(const Value& map, const char* key, int fallback = 0);
bool Flag(const Value& map, const char* key, bool fallback = false); // also accepts numbers and strings
const std::string& Text(const Value& map, const char* key);

} // namespace Runtime::Fields
