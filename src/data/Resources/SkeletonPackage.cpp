#include "data/Resources/SkeletonPackage.h"

#include "data/Resources/ResourceUtils.h"

#include "runtime/base/Text.h"
#include "runtime/files/Archive.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// Limits for the unpacked files. Our largest skeleton document has 1 MB, and packs to a tenth of that.
constexpr uint64_t LARGEST = 128 << 20; // all files together
constexpr uint64_t LARGEST_DOCUMENT = 8 << 20;
constexpr uint64_t LARGEST_RATIO = 64; // of the unpacked files to the archive
constexpr uint64_t SMALL = 1 << 20;    // never too much, whatever the ratio

/// Returns "tex.png" for "Bunny_TEX.png", and "" for a name without an extension.
std::string EndOf(const std::string& name)
{
    const size_t dot = name.rfind('.');
    return dot == std::string::npos ? "" : Text::Lower(name.substr(dot - std::min<size_t>(dot, 3)));
}

} // namespace

std::optional<SkeletonPackage> SkeletonPackage::Read(const Bytes& bytes)
{
    SkeletonPackage package;
    try {
        const Ref<Archive> archive = Archive::Open(bytes);
        uint64_t left = std::min(LARGEST, SMALL + LARGEST_RATIO * bytes.size());
        const auto unpack = [&](size_t entry, uint64_t limit = LARGEST) {
            Bytes file = archive->Read(int(entry), std::min(left, limit));
            left -= file.size();
            return file;
        };
        const auto unpack_text = [&](size_t entry) {
            return std::string(ResourceUtils::AsText(unpack(entry, LARGEST_DOCUMENT)));
        };
        for (size_t i = 0; i < archive->Entries().size(); i++) {
            const std::string end = EndOf(archive->Entries()[i].name);
            if (end == "ske.json")
                package.skeleton = unpack_text(i);
            else if (end == "tex.json")
                package.atlas = unpack_text(i);
            else if (end == "tex.png")
                package.sheet = unpack(i);
            else if (end == "kin.png")
                package.skins.push_back(unpack(i));
            else if (end == "art.txt")
                package.smart_lines = Text::Split(unpack_text(i), "\n");
            else if (end == "tus.txt")
                package.status_lines = Text::Split(unpack_text(i), "\n");
        }
    } catch (const Error&) {
        return {};
    }
    if (package.skeleton.empty() || package.atlas.empty() || package.sheet.empty())
        return {};
    return package;
}

} // namespace Velm::Kivoro
