/*
 * Covers the screen with copies of one picture and scrolls them as an endless row. Both ways of
 * creating a strip end in `CreateTiles`, which measures the first tile, derives the spacing from
 * it and fills `images`. After that, `Move` shifts the leading coordinate and lets `row` lay the
 * same tiles out again. The flag `row.horizontal` decides whether x or y is the scrolling axis, so
 * one body of code serves both directions.
 */
#include "framework/ObjectKinds/ScrollStrip.h"

#include "core/Storage/Data.h"
#include "data/Resources/ResourceList.h"
#include "framework/Object/ObjectLook.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr int OVERLAP = 1; // pixels, so that no seam shows
}

// Compares the proportions of the picture and the design area, then fits the side that would
// otherwise fall short; the other side sticks out. With a design area of 1000 by 500, a 400 by 100
// picture is the wider one (4 > 2), so the scale is 500 / 100 = 5 and it shows at 2000 by 500. The
// early return for an empty picture avoids a division by zero.
double CoverScale(const DisplayObject& picture)
{
    const Rect size = picture.Bounds();
    if (size.IsEmpty())
        return 1;
    const bool wide = size.width / size.height > double(Data::default_width) / Data::default_height;
    return wide ? Data::default_height / size.height : Data::default_width / size.width;
}

double ScrollStrip::Border() const
{
    return row.horizontal ? Data::border_x : Data::border_y;
}

double ScrollStrip::Screen() const
{
    return row.horizontal ? Data::default_width : Data::default_height;
}

void ScrollStrip::CreateBackground(const Ref<Resource>& resource, Container& container)
{
    if (const Ref<DisplayObject> first = resource ? resource->GetBitmap() : nullptr) {
        const double scale = CoverScale(*first);
        CreateTiles(*resource, first, {{scale, scale}}, container);
    }
}

void ScrollStrip::CreateFromXML(const Xml& xml, Container& container)
{
    const auto number = [&](const char* name, double fallback) {
        return Numbers::Or(Numbers::LeadingReal(xml.Child(name).Text()), fallback);
    };
    Look look = {{number("scale", 1), number("scale", 1)}, number("rotation", 0), 1, true};
    if (row.horizontal) {
        look.scale = {number("scale_x", 1), number("scale_y", 1)};
        look.opacity = number("opacity", 1);
        pos_y = number("pos_y", 0);
    }
    const Ref<Resource> resource = ResourceList::GetResource(xml.Child("img_id").Text());
    if (const Ref<DisplayObject> first = resource ? resource->GetBitmap() : nullptr)
        CreateTiles(*resource, first, look, container);
}

void ScrollStrip::CreateTiles(Resource& resource, const Ref<DisplayObject>& first, const Look& look,
                              Container& container)
{
    const double length = row.horizontal ? first->Width() * look.scale.x : first->Height() * look.scale.y;
    // A length of 100 or -100 gives a spacing of 99. The lower limit keeps the spacing at 1 or
    // more even for an empty picture, so the tiles can't all land on one spot.
    img_size = std::max(Numbers::ToInt(std::abs(length)), OVERLAP + 1) - OVERLAP;
    row.step = img_size;
    row.shift = std::max(-length, 0.0); // a mirrored tile reaches back from its origin
    Lead() = -Border();

    for (int i = 0, count = row.CountFor(Screen() + 2 * Border()); i < count; i++) {
        // The bitmap that was fetched for measuring becomes the first tile.
        const Ref<DisplayObject> tile = i == 0 ? first : resource.GetBitmap();
        tile->SetScale(look.scale.x, look.scale.y);
        tile->SetAlpha(look.opacity);
        tile->SetRotation(look.rotation);
        const double along = row.shift + row.step * i;
        Point place = Point{pos_x, pos_y} + (row.horizontal ? Point{along, 0} : Point{0, along});
        if (look.centred)
            place.y -= tile->Height() / 2;
        tile->SetPosition(place);
        container.AddAt(tile, z_index_0 ? 0 : container.Count());
        images.push_back(tile);
    }
    created = true;
}

void ScrollStrip::Move(double distance, bool backwards)
{
    if (!created)
        return;
    Lead() += distance;
    row.Lay(images, Lead(), -Border(), Screen() + Border(), backwards);
}

} // namespace Velm::Kivoro
