#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Value.h"

#include <string>
#include <unordered_map>

namespace Runtime
{

/// Where an image lies on a texture sheet.
struct AtlasRegion
{
    Rect area;           // pixels of the sheet
    bool turned = false; // lies there a quarter turn clockwise
    Rect frame;       // the whole image, measured from what is left of it after trimming; empty: not trimmed
    double scale = 1; // units of a skeleton for each pixel

    Point ImageSize() const; // before trimming
    /// From pixels of the area, measured from its corner, to the image's own coordinates.
    Matrix ToImage() const;
    /// The pixel of the sheet at a place in the area, both in shares of its sides.
    Point PixelAt(double across, double down) const;
};

/// The regions of a texture sheet by the names of their images.
class Atlas
{
public:
    Atlas() = default;
    /// Regions without a size, or where no sheet can be, are left out.
    explicit Atlas(const Value& document);

    const AtlasRegion* Find(const std::string& image) const; // null when it has none

private:
    std::unordered_map<std::string, AtlasRegion> regions;
};

} // namespace Runtime
