/*
 * Collects clips under the names that parts use, measures each in whole pixels, and packs them in
 * rows on one picture with an atlas that tells where each one landed. Add fills `images`; Draw
 * then chooses the sheet's width, has Place set the positions, and paints; Atlas only reads what
 * Draw left behind. Before Draw, positions and size are still 0, so the order of calls matters.
 */
#include "content/skeleton/Sheet.h"

#include "runtime/base/Value.h"
#include "runtime/display/Clip.h"

#include <algorithm>
#include <cmath>

namespace Content::Skeleton
{

using Runtime::Rect;
using Runtime::Value;

namespace
{

constexpr int GAP = 2; // pixels, so that neighbours don't bleed into each other
constexpr int WIDEST = 2048;

} // namespace

Sheet::Sheet(const Runtime::Ref<Runtime::ClipLibrary>& art, const std::string& look, double density)
    : art(art)
    , look(look)
    , density(density)
{
}

bool Sheet::Add(const std::string& name)
{
    if (images.count(name))
        return true;
    const std::vector<std::string>& names = art->Names();
    for (const std::string& full : {look + "." + name, name}) {
        if (std::find(names.begin(), names.end(), full) == names.end())
            continue;
        Image image;
        image.clip = art->Find(full).New();
        const Rect bounds = image.clip->Bounds();
        if (bounds.IsEmpty())
            throw Runtime::Error("the clip " + full + " shows nothing");
        // Round to whole pixels, and add a transparent one on each side for antialiasing.
        const double left = std::floor(bounds.x * density) - 1, top = std::floor(bounds.y * density) - 1;
        // At density 2, a clip from x 0.3 to 10.2 gets left = floor(0.6) - 1 = -1 and width =
        // ceil(20.4) + 1 + 1 = 23 pixels; its area then starts at -0.5 and is 11.5 units wide.
        image.width = int(std::ceil(bounds.Right() * density) + 1 - left);
        image.height = int(std::ceil(bounds.Bottom() * density) + 1 - top);
        image.area = {left / density, top / density, image.width / density, image.height / density};
        // Stored under the short name even when the look's own clip was found, so parts can ask
        // for "Ear" whatever the look is.
        images.emplace(name, std::move(image));
        return true;
    }
    return false;
}

/// Packs the pictures in rows, tallest first.
int Sheet::Place(int row_width)
{
    std::vector<Image*> sorted;
    sorted.reserve(images.size());
    for (auto& image : images)
        sorted.push_back(&image.second);
    std::stable_sort(sorted.begin(), sorted.end(), [](auto* a, auto* b) { return a->height > b->height; });
    int x = GAP, y = GAP, row = 0;
    for (Image* image : sorted) {
        if (x + image->width + GAP > row_width) {
            x = GAP;
            y += row + GAP;
            row = 0;
        }
        image->x = x;
        image->y = y;
        x += image->width + GAP;
        row = std::max(row, image->height);
    }
    return y + row + GAP;
}

Runtime::Ref<Runtime::Picture> Sheet::Draw()
{
    int widest = 0;
    for (const auto& image : images)
        widest = std::max(widest, image.second.width + 2 * GAP);
    // Starting at the widest image plus both gaps means that each image fits in a row. The
    // smallest area wins, and a tie keeps the narrower sheet.
    for (int tried = widest; tried <= std::max(widest, WIDEST); tried += 8) {
        const int needed = Place(tried);
        if (width == 0 || tried * needed < width * height) {
            width = tried;
            height = needed;
        }
    }
    // The last width tried has overwritten the positions, so lay out once more for the chosen one.
    Place(width);
    auto picture = Runtime::Make<Runtime::Picture>(width, height);
    for (const auto& entry : images) {
        const Image& image = entry.second;
        // Moves the area's corner to 0, scales units to pixels, and only then adds the place,
        // which is already in pixels.
        picture->Draw(*image.clip, Runtime::Matrix()
                                       .Translate(-image.area.x, -image.area.y)
                                       .Scale(density, density)
                                       .Translate(image.x, image.y));
    }
    return picture;
}

Value Sheet::Atlas(const std::string& name) const
{
    Value regions = Value::NewList();
    for (const auto& [region, image] : images) {
        Value entry = Value::NewMap();
        entry.Entries().Set("name", region);
        entry.Entries().Set("x", image.x);
        entry.Entries().Set("y", image.y);
        entry.Entries().Set("width", image.width);
        entry.Entries().Set("height", image.height);
        regions.Items().push_back(entry);
    }
    Value atlas = Value::NewMap();
    atlas.Entries().Set("name", name);
    atlas.Entries().Set("imagePath", name + "_tex.png");
    atlas.Entries().Set("width", width);
    atlas.Entries().Set("height", height);
    atlas.Entries().Set("scale", density);
    atlas.Entries().Set("SubTexture", regions);
    return atlas;
}

} // namespace Content::Skeleton
