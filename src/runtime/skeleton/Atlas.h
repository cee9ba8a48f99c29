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
    bool turned = false; // it is stored rotated by 90 degrees clockwise
    Rect frame;          // the untrimmed image, relative to the trimmed part; empty if it isn't trimmed
    double scale = 1;    // skeleton units per pixel

    Point ImageSize() const; // before trimming
    /// From pixels of the area, measured from its corner, to the image's own coordinates.
    Matrix ToImage() const;
    /// Returns the sheet's pixel for a position given as fractions of the region's width and height.
    Point PixelAt(double across, double down) const;
};

/// The regions of a texture sheet by the names of their images.
class Atlas
{
public:
    Atlas() = default;
    /// Regions that are empty or lie outside any possible sheet are skipped.
    explicit Atlas(const Value& document);

    const AtlasRegion* Find(const std::string& image) const; // null when it has none

private:
    std::unordered_map<std::string, AtlasRegion> regions;
};

} // namespace Runtime
