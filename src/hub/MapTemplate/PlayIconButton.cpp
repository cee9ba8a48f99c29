/*
 * Animates the badge with three animations that share one controller: a shake, a pulse and a
 * shrinking exit. The methods only start, stop or reset them. Nothing changes on the screen until
 * Update advances the controller and copies its values to the clip, so it has to run every frame.
 */
#include "hub/MapTemplate/PlayIconButton.h"

#include "hub/Common/MapLook.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{
// PlayIconSlot creates its badge by this name, so the two must stay the same.
const ClipClass<PlayIconButton> REGISTERED("Velm.Bumbleglen.IconDownload");
}

PlayIconButton::PlayIconButton(const Symbol& art)
    : Clip(art)
    , animator(Make<Kivoro::AnimationController>())
    , anim_shake(animator->SetAnimByKeyword("ANIM_SHAKE", "swing"))
    , anim_idle(animator->SetAnimByKeyword("ANIM_CLICK_IDLE", "_pulsate"))
    , anim_out(animator->SetAnimByKeyword("ANIM_OUT", "bounce"))
{
    anim_shake->speed = 10;
    anim_shake->amount = 4;
    anim_shake->repeat = 2;
    anim_shake->invert = true;
    anim_shake->bounce = true;
    anim_shake->completed_callback = {this, &PlayIconButton::ShakeCompleted};

    anim_idle->speed = 0.8;
    anim_idle->amount = 4;
    anim_idle->invert = false;
    anim_idle->bounce = true;

    anim_out->speed = 3;
    anim_out->amount = 20;
    anim_out->repeat = 1;
    anim_out->invert = true;
    anim_out->bounce = false;
    anim_out->scale = {-1, -1};
}

void PlayIconButton::AnimShake()
{
    anim_shake->Start(false);
}

void PlayIconButton::ShakeCompleted(Kivoro::ObjectAnimation& shake)
{
    // Clears what is left of the swing, so the badge is upright before the callback runs.
    shake.progress.rotation = 0;
    shake_completed_callback();
}

void PlayIconButton::AnimPulseIdle()
{
    // The repeat count has to be set again, because AnimPulseIdleStop leaves it at 1.
    anim_idle->repeat = 0;
    anim_idle->Start(false);
}

void PlayIconButton::AnimPulseIdleStop()
{
    anim_idle->repeat = 1;
}

void PlayIconButton::AnimOut()
{
    anim_out->Start(false);
}

void PlayIconButton::AnimOutReset()
{
    // Stopping alone is not enough: the shrunken scale stays in the progress and has to be cleared
    // for the badge to be seen again.
    anim_out->Stop(true);
    anim_out->progress.scale = {};
}

void PlayIconButton::Update(double dt)
{
    // The controller must advance first, or the clip would show the values of the previous frame.
    animator->Update(dt);
    TakeAlphaAndScale(*this, *animator);
    SetRotation(animator->rotation);
}

} // namespace Velm::Bumbleglen
