#pragma once

#include "runtime/files/Files.h"

#include <functional>
#include <string>
#include <vector>

namespace Runtime
{

/// The SVG markup of an icon, drawn in a box of 32 x 32 from (0, 0); "" when there is none of that name.
using IconSource = std::function<std::string(const std::string& name)>;

/// Packs clip files (`Name.clips.xml`, see docs/clips.md) into the one file that `ClipLibrary::Read` takes.
/// The files see each other's symbols and palettes: a branch's clip is packed together with the application's
/// palette file. What the packed file shows by itself is the last symbol of the last file. Pictures are read
/// from beside the file that names them. Throws an `Error` that names the file and the symbol.
Bytes PackClips(const std::vector<std::string>& paths, const IconSource& icons);

/// The same for clips that stand elsewhere than in a file of their own.
struct ClipSource
{
    std::string path; // for messages and pictures
    std::string text;
};
Bytes PackClips(const std::vector<ClipSource>& sources, const IconSource& icons);

} // namespace Runtime
