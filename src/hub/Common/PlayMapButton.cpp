/*
 * Runs a fade and a pulse on one animation controller and copies its alpha and scale to the clip.
 * StartWithAnimation starts the fade and an accepted tap starts the pulse, but both advance only
 * while Update is called.
 */
#include "hub/Common/PlayMapButton.h"

#include "hub/Common/MapLook.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{
const ClipClass<PlayMapButton> REGISTERED("Velm.Bumbleglen.PlayMapButton");
}

PlayMapButton::PlayMapButton(const Symbol& art)
    : Clip(art)
    , animator(Make<Kivoro::AnimationController>())
    , anim_start(animator->SetAnimByKeyword("POSITION_ANI", "fade"))
    , anim_click(animator->SetAnimByKeyword("CLICK_ANI", "_pulsate"))
{
    anim_start->speed = 0.8;
    anim_start->invert = true;
    anim_click->speed = 1;
    anim_click->invert = false;
    SetVisible(false);
}

void PlayMapButton::StartWithAnimation()
{
    anim_start->Start(true);
    // The clip takes its values from the animator before it becomes visible, so it isn't drawn
    // with its previous alpha and scale.
    animator->Preheat();
    TakeAlphaAndScale(*this, *animator);
    SetVisible(true);
}

bool PlayMapButton::CheckTouch(Point point)
{
    if (!IsVisible() || !HitsBox(point))
        return false;
    anim_click->Start(false);
    return true;
}

void PlayMapButton::Update(double dt)
{
    animator->Update(dt);
    TakeAlphaAndScale(*this, *animator);
}

} // namespace Velm::Bumbleglen
