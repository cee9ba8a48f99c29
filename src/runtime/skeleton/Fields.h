#pragma once

#include "runtime/base/Value.h"

#include <string>

/// Reading the fields of a skeleton's documents, which come from outside and spell some numbers as text.
namespace Runtime::Fields
{

/// Finite, and small enough for sums and for single precision. The fallback for what is absent or no number.
double Real(const Value& value, double fallback = 0);
double Real(const Value& map, const char* key, double fallback = 0);
int Whole(const Value& map, const char* key, int fallback = 0);
bool Flag(const Value& map, const char* key, bool fallback = false); // numbers and texts serve too
const std::string& Text(const Value& map, const char* key);

} // namespace Runtime::Fields
