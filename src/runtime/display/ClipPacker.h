#pragma once

#include "runtime/files/Files.h"

#include <functional>
#include <string>
#include <vector>

namespace Runtime
{

/// The SVG markup of an icon, drawn in a box of 32 x 32 from (0, 0); "" when there is none of that name.
using IconSource = std::function<std::string(const std::string& name)>;

/// A clip file (`Name.clips.xml`, see docs/clips.md) or clips that stand elsewhere.
struct ClipSource
{
    std::string path; // for messages, and for the pictures that lie beside it
    std::string text;
};

/// Packs clips into the one file that `ClipLibrary::Read` takes. The sources see each other's symbols and
/// palettes: a branch's clip is packed together with the application's palette. What the packed file shows by
/// itself is the last symbol of the last source. Throws an `Error` that names the source and the symbol.
Bytes PackClips(const std::vector<ClipSource>& sources, const IconSource& icons);

} // namespace Runtime
