#pragma once

#include "runtime/files/Files.h"

#include <functional>
#include <string>
#include <vector>

namespace Runtime
{

/// Returns the SVG markup of an icon, drawn in a 32 x 32 box at (0, 0), or "" for an unknown name.
using IconSource = std::function<std::string(const std::string& name)>;

/// The text of a clip file (`Name.clips.xml`, see docs/clips.md), or clip markup from somewhere else.
struct ClipSource
{
    std::string path; // for error messages, and to find pictures in the same folder
    std::string text;
};

/// Packs clips into one file for `ClipLibrary::Read`. The sources share their symbols and palettes, which is
/// how a branch's clip can use the application's palette. The root of the packed file is the last symbol of
/// the last source. Throws an `Error` that names the source and the symbol at fault.
Bytes PackClips(const std::vector<ClipSource>& sources, const IconSource& icons);

} // namespace Runtime
