/*
 * Places pictures and objects on the world map and applies the values of an animator to them.
 * Positions are in the default screen size, with y growing downwards.
 */
#include "hub/Common/MapLook.h"

#include "animation/AnimationController/AnimationController.h"
#include "core/Storage/Data.h"
#include "hub/Common/PictureView.h"
#include "hub/Resources/ResourceList.h"

#include <cmath>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr double SCREEN_CENTRE = Data::default_width / 2.0;
constexpr double PIXELS_PER_RADIAN = 600; // of every hill

void Draw(Container& layer, const std::string& name, Point point, double y)
{
    const auto view = Make<PictureView>();
    view->Show(ResourceList::GetPicture(name), point, {SCREEN_CENTRE, y});
    layer.Add(view);
}

} // namespace

void DrawBackground(Container& layer, const std::string& name)
{
    Draw(layer, name, PictureView::TOP, 0);
}

void DrawGround(Container& layer, const std::string& name)
{
    Draw(layer, name, PictureView::FOOT, Data::default_height + 1); // leaves no gap below
}

void Hill::Stand(DisplayObject& object, double x) const
{
    // In the middle the cosine is 1 and the object stands upright at the full height. At an offset
    // of 600 pixels it is about 0.54, so the object stands 0.46 of the height lower; with 30
    // pixels per degree it leans by 20 degrees.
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
    // The animated scale is added, not multiplied: 0.5 and 0.1 give 0.6.
    object.SetScale(scale + animator.scaleX, scale + animator.scaleY);
}

} // namespace Velm::Bumbleglen
