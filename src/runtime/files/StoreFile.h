#pragma once

#include "runtime/base/Value.h"
#include "runtime/files/Files.h"

/// The file format of a store: a signature, the format version, the content's length and checksum, and then
/// the values with their types. Numbers are little-endian.
namespace Runtime::StoreFile
{

/// Throws for values nested deeper than 200 levels.
Bytes Write(const Value::Map& values);
/// Throws if the bytes are truncated, damaged or not a store file.
Value::Map Read(const Bytes& bytes);

} // namespace Runtime::StoreFile
