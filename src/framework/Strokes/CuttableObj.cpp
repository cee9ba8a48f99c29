#include "framework/Strokes/CuttableObj.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Bitmap.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

bool ShowsOnly(const Container& object, const Bitmap& bitmap)
{
    const auto is_blank = [&](const Ref<DisplayObject>& child) {
        return child.Get() == &bitmap || child->Bounds().IsEmpty();
    };
    return bitmap.IsVisible() && bitmap.GetMatrix() == Matrix().Translate(bitmap.X(), bitmap.Y()) &&
           std::ranges::all_of(object.Children(), is_blank);
}

} // namespace

bool CuttableObj::HitPoint(Point point)
{
    const bool is_hit = GetPixel(point);
    switch (touch_state) {
    case STAT_WAITING:
        touch_state = is_hit ? STAT_INSIDE_TOUCH : STAT_OUTSIDE_TOUCH;
        StopSound();
        break;
    case STAT_INSIDE_TOUCH:
        if (!is_hit)
            touch_state = STAT_WAITING;
        break;
    case STAT_OUTSIDE_TOUCH:
        if (!is_hit)
            break;
        first_point = point;
        touch_state = STAT_FIRST_POINT;
        return true;
    case STAT_FIRST_POINT:
        if (is_hit || (shortest_cut && (point - first_point.value_or(point)).Length() <= *shortest_cut))
            break;
        second_point = point;
        touch_state = STAT_SECOND_POINT;
        return true;
    }
    return false;
}

bool CuttableObj::GetPixel(Point point) const
{
    if (!layer_bitdata)
        return false;
    const Point at = FromStage(point) - snapshot_origin;
    return layer_bitdata->Pixel(Numbers::ToInt(at.x), Numbers::ToInt(at.y)) >> 24 != 0;
}

void CuttableObj::ClearPoints()
{
    first_point = second_point = std::nullopt;
    touch_state = STAT_WAITING;
}

void CuttableObj::TakeSnapshot()
{
    layer_bitdata = nullptr;
    const Rect bounds = Bounds();
    if (!image_obj || !(std::min(bounds.width, bounds.height) >= 1) ||
        std::max(bounds.width, bounds.height) > Picture::MAX_SIDE)
        return;
    snapshot_origin = {bounds.x, bounds.y};
    // An object that shows just an unscaled bitmap needs no copy of its pixels.
    if (const auto bitmap = image_obj.As<Bitmap>(); bitmap && ShowsOnly(*this, *bitmap)) {
        layer_bitdata = bitmap->GetPicture();
        return;
    }
    layer_bitdata = Make<Picture>(bounds.width, bounds.height);
    layer_bitdata->Draw(*this, Matrix().Translate(-bounds.x, -bounds.y));
}

} // namespace Velm::Kivoro
