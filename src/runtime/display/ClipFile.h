#pragma once

#include "runtime/files/Files.h"

#include <string>
#include <vector>

namespace Runtime
{

/// What a packed clip file holds: markup for the reader and the pictures that it names by number.
struct ClipFile
{
    std::string markup;
    std::vector<Bytes> pictures;

    Bytes Pack() const;
    static bool IsPacked(const Bytes& bytes);
    static ClipFile Unpack(const Bytes& bytes); // throws for broken and for oversized ones
};

} // namespace Runtime
