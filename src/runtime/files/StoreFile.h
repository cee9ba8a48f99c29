#pragma once

#include "runtime/base/Value.h"
#include "runtime/files/Files.h"

/// How a store lies in its file: a mark, the format's version, the content's length and checksum, then the
/// values with their kinds, numbers in little-endian order.
namespace Runtime::StoreFile
{

/// Throws for values nested deeper than 200 levels.
Bytes Write(const Value::Map& values);
/// Throws for bytes that are cut off, damaged or no store at all.
Value::Map Read(const Bytes& bytes);

} // namespace Runtime::StoreFile
