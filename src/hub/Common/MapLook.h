#pragma once

#include "runtime/display/Container.h"

namespace Velm::Kivoro
{
class AnimationController;
}

/// How the things of the world map are drawn, placed and moved.
namespace Velm::Bumbleglen
{

// Put the picture of that name into a layer, reaching equally far to both sides
void DrawBackground(Runtime::Container& layer, const std::string& name); // from the top of the screen down
void DrawGround(Runtime::Container& layer, const std::string& name);     // from its bottom up

/// A curve that is highest in the middle of the screen.
struct Hill
{
    /// Puts an object onto it, leaning outwards.
    void Stand(Runtime::DisplayObject& object, double x) const;

    double height = 0;
    double lift = 0; // of the whole curve, above the bottom of the screen
    double pixels_per_degree = 1;
};

void TakeAlphaAndScale(Runtime::DisplayObject& object, const Kivoro::AnimationController& animator);
/// All that the animations add to an object that rests at a place and a scale.
void TakePose(Runtime::DisplayObject& object, const Kivoro::AnimationController& animator,
              Runtime::Point place, double scale);

} // namespace Velm::Bumbleglen
