/*
 * Shows a character's picture and plays two animations on it, one for a tap and one for its
 * appearance. A single controller runs both: FadeIn and Clicked start them, and Update advances
 * the controller and copies its alpha and scale onto the view.
 */
#include "hub/UIElements/MapSelectionIcon.h"

#include "hub/Common/MapLook.h"
#include "hub/Resources/ResourceList.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

MapSelectionIcon::MapSelectionIcon(const std::string& picture_name)
    : animator(Make<Kivoro::AnimationController>())
    , anim_click(animator->SetAnimByKeyword("CLICK_ANI", "_pulsate"))
    , anim_start(animator->SetAnimByKeyword("POSITION_ANI", "fade"))
{
    name = picture_name;
    anim_click->speed = 1.5;
    anim_click->invert = false;
    anim_start->speed = 0.8;
    anim_start->invert = true;
    // The origin is the centre of a square at the picture's bottom, so that long ears don't shift the face.
    if (const Ref<MapPicture> picture = ResourceList::GetPicture(picture_name))
        Show(picture, FOOT, {0, picture->width / 4.0});
}

void MapSelectionIcon::FadeIn(double delay)
{
    anim_start->start_timeout = true;
    anim_start->timeout = delay;
    anim_start->Start(true);
    animator->Preheat();
    // Copied here as well as in Update, so that the icon takes the fade's first values at once and
    // doesn't show its old ones until the next frame.
    TakeAlphaAndScale(*this, *animator);
}

void MapSelectionIcon::Clicked()
{
    anim_click->Start(false);
}

void MapSelectionIcon::Update(double dt)
{
    animator->Update(dt);
    TakeAlphaAndScale(*this, *animator);
}

} // namespace Velm::Bumbleglen
