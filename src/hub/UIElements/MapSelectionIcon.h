#pragma once

#include "animation/AnimationController/AnimationController.h"
#include "hub/Common/PictureView.h"

#include <string>

namespace Velm::Bumbleglen
{

/// A character's face in the bar. Without a picture it shows nothing and can't be tapped.
class MapSelectionIcon : public PictureView
{
public:
    explicit MapSelectionIcon(const std::string& picture_name);

    void FadeIn(double delay); // stays invisible for `delay` seconds first
    void Clicked();
    void Update(double dt);

private:
    const Runtime::Ref<Kivoro::AnimationController> animator;
    const Runtime::Ref<Kivoro::ObjectAnimation> anim_click, anim_start;
};

} // namespace Velm::Bumbleglen
