#include "hub/Common/MapLook.h"

#include "animation/AnimationController/AnimationController.h"
#include "core/Data.h"
#include "hub/Resources/ResourceList.h"

#include "runtime/picture/Drawing.h"

#include <cmath>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr double SCREEN_CENTRE = Data::default_width / 2.0;
constexpr double PIXELS_PER_RADIAN = 600; // of every hill

} // namespace

void DrawPicture(DisplayObject& object, const Ref<Picture>& picture, double scale, Point anchor, Point at)
{
    if (!picture)
        return;
    const double width = picture->Width() * scale, height = picture->Height() * scale;
    const Rect area = {at.x - width * anchor.x, at.y - height * anchor.y, width, height};
    object.GetDrawing().FillWithPicture(area, picture,
                                        Matrix().Scale(scale, scale).Translate(area.x, area.y));
}

void DrawBackground(DisplayObject& layer, const std::string& name)
{
    DrawHalfSize(layer, ResourceList::GetPicture(name), TOP, {SCREEN_CENTRE, 0});
}

void Hill::Stand(DisplayObject& object, double x) const
{
    const double offset = x - SCREEN_CENTRE;
    object.SetPosition(x, Data::default_height - height * std::cos(offset / PIXELS_PER_RADIAN) - lift);
    object.SetRotation(offset / pixels_per_degree);
}

void TakeAlphaAndScale(DisplayObject& object, const Kivoro::AnimationController& animator)
{
    object.SetAlpha(animator.alpha);
    object.SetScale(1 + animator.scaleX, 1 + animator.scaleY);
}

void TakePose(DisplayObject& object, const Kivoro::AnimationController& animator, Point place, double scale)
{
    object.SetAlpha(animator.alpha);
    object.SetRotation(animator.rotation);
    object.SetPosition(place.x + animator.x, place.y + animator.y);
    object.SetScale(scale + animator.scaleX, scale + animator.scaleY);
}

} // namespace Velm::Bumbleglen
