#pragma once

#include "animation/AnimationController/AnimationController.h"

#include "runtime/display/Clip.h"

namespace Velm::Bumbleglen
{

/// A badge on an icon.
class PlayIconButton : public Runtime::Clip
{
public:
    explicit PlayIconButton(const Runtime::Symbol& art);

    void AnimShake();
    void AnimPulseIdle();     // pulses until it is stopped
    void AnimPulseIdleStop(); // stops after the current pulse
    void AnimOut();           // shrinks to nothing with a bounce, and stays that way
    void AnimOutReset();      // restores its full size
    void Update(double dt);

    Runtime::Callback<> shake_completed_callback;

private:
    void ShakeCompleted(Kivoro::ObjectAnimation& shake);

    const Runtime::Ref<Kivoro::AnimationController> animator;
    const Runtime::Ref<Kivoro::ObjectAnimation> anim_shake, anim_idle, anim_out;
};

} // namespace Velm::Bumbleglen
