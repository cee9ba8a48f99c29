/*
 * Keeps an object's drawing as one picture plus the offset of its top left corner, so that
 * `Covers`, once `Capture` has run, answers from the alpha of a single pixel.
 */
#include "framework/Object/HitMask.h"

#include "data/Resources/PictureBudget.h"
#include "framework/Object/ObjectBase.h"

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

void HitMask::Capture(ObjectBase& object)
{
    // Dropped first, so that every early return below leaves a mask that covers nothing rather
    // than the previous drawing.
    layer_bitdata = nullptr;
    const Rect bounds = object.Bounds();
    if (!object.image_obj || !(std::min(bounds.width, bounds.height) >= 1) ||
        std::max(bounds.width, bounds.height) > Picture::MAX_SIDE)
        return;
    origin = {bounds.x, bounds.y};
    // An object that shows just an unscaled bitmap needs no copy of its pixels.
    if (const auto bitmap = object.image_obj.As<Bitmap>(); bitmap && ShowsOnly(object, *bitmap)) {
        layer_bitdata = bitmap->GetPicture();
        return;
    }
    if (!PictureBudget::HasRoomFor(bounds))
        return;
    layer_bitdata = PictureBudget::NewPicture(bounds.width, bounds.height);
    layer_bitdata->Draw(object, Matrix().Translate(-bounds.x, -bounds.y));
}

bool HitMask::Covers(Point point) const
{
    // With the origin at (-20, -10), the point (5, 5) reads the pixel (25, 15). The top byte is
    // the alpha, so a faint 0x01FFFFFF still counts as covered.
    const Point at = point - origin;
    return layer_bitdata && layer_bitdata->Pixel(Numbers::ToInt(at.x), Numbers::ToInt(at.y)) >> 24 != 0;
}

} // namespace Velm::Kivoro
