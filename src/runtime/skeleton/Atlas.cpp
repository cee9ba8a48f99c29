/*
 * Finds where an image lies on a texture sheet and converts between sheet pixels, fractions of the
 * image and its untrimmed, scaled coordinates. The regions are filled in once by the constructor,
 * and the pointers that Find returns point into that map.
 */
#include "Atlas.h"

#include "Fields.h"

#include "runtime/picture/Picture.h"

namespace Runtime
{

Point AtlasRegion::ImageSize() const
{
    if (!frame.IsEmpty())
        return Point{frame.width, frame.height} * scale;
    return (turned ? Point{area.height, area.width} : Point{area.width, area.height}) * scale;
}

Matrix AtlasRegion::ToImage() const
{
    Matrix matrix;
    // Undoes the clockwise turn: in an area 20 wide and 50 high, the corner (0, 0) becomes (0, 20)
    // in an image of 50 by 20.
    if (turned)
        matrix = {0, -1, 1, 0, 0, area.width};
    return matrix.Translate(-frame.x, -frame.y).Scale(scale, scale);
}

Point AtlasRegion::PixelAt(double across, double down) const
{
    if (turned)
        return {area.x + (1 - down) * area.width, area.y + across * area.height};
    return {area.x + across * area.width, area.y + down * area.height};
}

Atlas::Atlas(const Value& document)
{
    const double pixels = Fields::Real(document, "scale", 1);
    for (const Value& item : document["SubTexture"].Items()) {
        const auto number = [&item](const char* key) { return Fields::Real(item, key); };
        AtlasRegion region;
        region.area = {number("x"), number("y"), number("width"), number("height")};
        // A region that sticks out of the largest sheet differs from its intersection with it.
        if (region.area.IsEmpty() ||
            !(region.area.Intersection({0, 0, Picture::MAX_SIDE, Picture::MAX_SIDE}) == region.area))
            continue;
        region.turned = Fields::Flag(item, "rotated");
        region.frame = {number("frameX"), number("frameY"), number("frameWidth"), number("frameHeight")};
        if (region.frame.IsEmpty())
            region.frame = {};
        region.scale = pixels > 0 ? 1 / pixels : 1;
        // If names repeat, the first region is kept.
        regions.emplace(Fields::Text(item, "name"), region);
    }
}

const AtlasRegion* Atlas::Find(const std::string& image) const
{
    const auto found = regions.find(image);
    return found == regions.end() ? nullptr : &found->second;
}

} // namespace Runtime
