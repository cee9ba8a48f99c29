/*
 * Answers whether a touch lands on an object, either by plain box and shape tests or, for a bitmap
 * image, by reading the pixel under the touch.
 */
#include "framework/Object/ObjectBase.h"

#include "core/Debugging/ErrorLog.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Bitmap.h"

using namespace Runtime;

namespace Velm::Kivoro
{

bool ObjectBase::ObjHitTest(const InputPoint& touch, bool shape)
{
    DisplayObject& target = image_obj ? *image_obj : *this;
    return shape ? target.HitsShape(touch) : target.HitsBox(touch.Position());
}

int ObjectBase::TestTouch(const Ref<InputPoint>& touch)
{
    if (!IsVisible() || !touch || !HitsBox(touch->Position()))
        return TOUCH_NO;
    // A bitmap image yields only TOUCH_FULL or TOUCH_NO. TOUCH_PARTIAL can come only from the
    // shape test below.
    if (const auto bitmap = image_obj.As<Bitmap>())
        return TestPixel(*bitmap, touch->Position());
    return HitsShape(touch->Position()) ? TOUCH_FULL : TOUCH_PARTIAL;
}

int ObjectBase::TestPixel(const Bitmap& bitmap, Point touch) const
{
    const Ref<Picture>& picture = bitmap.GetPicture();
    const Point at = bitmap.FromStage(touch);
    if (!picture || picture->IsFreed()) {
        const auto text = [](Point point) {
            return Numbers::ToText(point.x) + ", " + Numbers::ToText(point.y);
        };
        ErrorLog::Trace("ObjectBase.TestTouch bitmapData is null");
        ErrorLog::Trace("Crash in check 3, pos: " + text(at) + ", bitmap: " + bitmap.name +
                        ", touch: " + text(touch) + ", error: no pixels");
        return TOUCH_NO;
    }
    // Points beside the picture are rejected before the pixel is read, so
    // `clickable_transparent_part` extends the touch area to transparent pixels but not past the
    // picture's edges.
    if (!picture->Bounds().Contains(at))
        return TOUCH_NO;
    const bool is_solid = picture->IsSolid(int(at.x), int(at.y));
    return is_solid || clickable_transparent_part ? TOUCH_FULL : TOUCH_NO;
}

} // namespace Velm::Kivoro
