#pragma once

#include "runtime/display/Container.h"

namespace Velm::Kivoro
{
class AnimationController;
}

/// Helpers that draw, place and move the objects of the world map.
namespace Velm::Bumbleglen
{

// These add the named picture to a layer, centred horizontally
void DrawBackground(Runtime::Container& layer, const std::string& name); // aligned with the screen's top
void DrawGround(Runtime::Container& layer, const std::string& name);     // aligned with its bottom

/// A curve that is highest in the middle of the screen.
struct Hill
{
    /// Places an object on the curve, leaning outwards.
    void Stand(Runtime::DisplayObject& object, double x) const;

    double height = 0;
    double lift = 0; // raises the whole curve above the bottom of the screen
    double pixels_per_degree = 1;
};

void TakeAlphaAndScale(Runtime::DisplayObject& object, const Kivoro::AnimationController& animator);
/// Sets the object's pose to its resting `place` and `scale` plus what the animations add.
void TakePose(Runtime::DisplayObject& object, const Kivoro::AnimationController& animator,
              Runtime::Point place, double scale);

} // namespace Velm::Bumbleglen
