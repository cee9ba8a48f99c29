#pragma once

#include "runtime/files/Files.h"

#include <string>
#include <vector>

namespace Runtime
{

/// The content of a packed clip file: markup for `ClipReader`, and the pictures that it refers to by index.
struct ClipFile
{
    std::string markup;
    std::vector<Bytes> pictures;

    Bytes Pack() const;
    static bool IsPacked(const Bytes& bytes);
    static ClipFile Unpack(const Bytes& bytes); // throws if the file is corrupt or too large
};

} // namespace Runtime
