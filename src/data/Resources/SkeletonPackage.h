#pragma once

#include "runtime/files/Files.h"

#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// The files of a skeleton package, which is a zip archive. They are recognised by the ends of their names,
/// such as "bunny_ske.json" and "bunny_tex.png". Other files are ignored.
struct SkeletonPackage
{
    /// Returns no value if the archive is broken or lacks the skeleton, the atlas or the sheet.
    static std::optional<SkeletonPackage> Read(const Runtime::Bytes& archive);

    std::string skeleton;                  // ...ske.json
    std::string atlas;                     // ...tex.json
    Runtime::Bytes sheet;                  // ...tex.png
    std::vector<Runtime::Bytes> skins;     // ...kin.png: other sheets with the same regions
    std::vector<std::string> smart_lines;  // ...art.txt
    std::vector<std::string> status_lines; // ...tus.txt
};

} // namespace Velm::Kivoro
