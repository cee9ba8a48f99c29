#include "data/Resources/SkeletonPackage.h"

#include "data/Resources/ResourceUtils.h"

#include "runtime/base/Text.h"
#include "runtime/files/Archive.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr uint64_t LARGEST = 128 << 20; // unpacked, all files together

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
        uint64_t left = LARGEST;
        const auto unpack = [&](size_t entry) {
            Bytes file = archive->Read(int(entry), left);
            left -= file.size();
            return file;
        };
        for (size_t i = 0; i < archive->Entries().size(); i++) {
            const std::string end = EndOf(archive->Entries()[i].name);
            if (end == "ske.json")
                package.skeleton = ResourceUtils::AsText(unpack(i));
            else if (end == "tex.json")
                package.atlas = ResourceUtils::AsText(unpack(i));
            else if (end == "tex.png")
                package.sheet = unpack(i);
            else if (end == "kin.png")
                package.skins.push_back(unpack(i));
            else if (end == "art.txt")
                package.smart_lines = Text::Split(ResourceUtils::AsText(unpack(i)), "\n");
            else if (end == "tus.txt")
                package.status_lines = Text::Split(ResourceUtils::AsText(unpack(i)), "\n");
        }
    } catch (const Error&) {
        return {};
    }
    if (package.skeleton.empty() || package.atlas.empty() || package.sheet.empty())
        return {};
    return package;
}

} // namespace Velm::Kivoro
