#pragma once

#include "framework/Object/PlaySound.h"
#include "framework/Strokes/SwipeTrail.h"

namespace Velm::Kivoro
{

/// The finger that slices: its trail, and a swish whenever it moves fast.
class Template41SliceController : public SwipeTrail
{
public:
    /// Call every frame, in place of `DrawTrail`.
    void Update();
    /// Stops the swipe sound and never plays it again.
    void StopSwipeSound();

    Runtime::Ref<PlaySound> swipe_sound; // may be null
};

} // namespace Velm::Kivoro
