#pragma once

#include "animation/AnimationController/AnimationController.h"

#include "runtime/display/Clip.h"

namespace Velm::Bumbleglen
{

/// A clip of the world map that fades in when it is started and swells when it is tapped.
class PlayMapButton : public Runtime::Clip
{
public:
    explicit PlayMapButton(const Runtime::Symbol& art); // starts hidden

    void StartWithAnimation();
    void StartWithoutAnimation() { SetVisible(true); }
    bool CheckTouch(Runtime::Point point);
    void Update(double dt);

private:
    const Runtime::Ref<Kivoro::AnimationController> animator;
    const Runtime::Ref<Kivoro::ObjectAnimation> anim_start, anim_click;
};

} // namespace Velm::Bumbleglen
