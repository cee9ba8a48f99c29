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
    void AnimPulseIdle();     // until it is stopped
    void AnimPulseIdleStop(); // at the end of the beat that it is in
    void AnimOut();           // bounces down to nothing and stays so
    void AnimOutReset();      // its full size again
    void Update(double dt);

    Runtime::Callback<> shake_completed_callback;

private:
    void ShakeCompleted(Kivoro::ObjectAnimation& shake);

    const Runtime::Ref<Kivoro::AnimationController> animator;
    const Runtime::Ref<Kivoro::ObjectAnimation> anim_shake, anim_idle, anim_out;
};

} // namespace Velm::Bumbleglen
