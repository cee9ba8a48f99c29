#pragma once

#include "animation/AnimationController/AnimationController.h"
#include "hub/Common/PictureView.h"

#include "runtime/base/Value.h"

namespace Velm::Bumbleglen
{

/// A cloud that drifts across the main map from the right, again and again.
class PlayMainMapCloud : public PictureView
{
public:
    explicit PlayMainMapCloud(const Runtime::Value& entry);

    void Update(double dt);

private:
    Runtime::Point start; // where each crossing begins
    const Runtime::Ref<Kivoro::AnimationController> animator;
};

} // namespace Velm::Bumbleglen
