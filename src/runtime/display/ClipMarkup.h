#pragma once

#include "runtime/data/Xml.h"
#include "runtime/display/ClipPacker.h"

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace Runtime
{

/// Converts hand-written clip files (docs/clips.md) to the plain form that `ClipReader` takes. Palette names
/// become colours, looks become attributes, and adjacent shapes and icons are merged into one piece of SVG.
class ClipMarkup
{
public:
    explicit ClipMarkup(IconSource icons = {});

    /// Returns the index by which the reader finds the picture from that file.
    using PictureSource = std::function<int(const std::string& file)>;

    /// Add the palettes of all files before any clips, since the files share them.
    void AddPalette(const Xml& file);
    void AddClips(const Xml& file, const PictureSource& pictures = {});
    const Xml& Plain() const { return plain; }

    static std::optional<uint32_t> ReadColour(const std::string& text); // "#fc0", "#ffcc00", "white", "black"

private:
    void AddContents(const Xml& from, Xml to);
    void AddCopy(const Xml& from, Xml& to);
    void AddShape(const Xml& drawn, Xml& to);

    void ApplyLook(Xml element);
    std::string NamedColour(const std::string& text) const; // a tint has an amount after the name
    std::string Svg(const Xml& drawn);
    void KeepIdsApart(const Xml& group);
    void MakePlainSvg(Xml element);
    void MakePlainIcon(Xml use);
    std::string WithDefinitions(const std::string& svg);
    std::string Definition(const std::string& id);
    void Unfold(size_t bytes);

    IconSource icons;
    PictureSource pictures;
    std::map<std::string, std::string> colours;
    std::map<std::string, Xml> gradients;
    std::map<std::string, Xml> looks;
    std::set<std::string> used; // the gradients and icons used by the SVG that is being written
    int renamed = 0;            // ids
    size_t unfolded = 0;        // bytes that looks, gradients and icons have added
    Xml plain = Xml::New("clips");
};

} // namespace Runtime
