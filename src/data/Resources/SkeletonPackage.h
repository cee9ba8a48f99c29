#pragma once

#include "runtime/files/Files.h"

#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// The files of a skeleton package, a zip archive. They are told by the ends of their names, as
/// "bunny_ske.json" and "bunny_tex.png"; others are left alone.
struct SkeletonPackage
{
    /// None for an archive that is broken or lacks the skeleton, its atlas or its sheet.
    static std::optional<SkeletonPackage> Read(const Runtime::Bytes& archive);

    std::string skeleton;                  // ...ske.json
    std::string atlas;                     // ...tex.json
    Runtime::Bytes sheet;                  // ...tex.png
    std::vector<Runtime::Bytes> skins;     // ...kin.png: other sheets with the same regions
    std::vector<std::string> smart_lines;  // ...art.txt
    std::vector<std::string> status_lines; // ...tus.txt
};

} // namespace Velm::Kivoro
