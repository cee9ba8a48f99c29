#pragma once

#include "runtime/display/DisplayObject.h"
#include "runtime/picture/Picture.h"

namespace Velm::Kivoro
{
class AnimationController;
}

/// How the things of the world map are drawn, placed and moved.
namespace Velm::Bumbleglen
{

// Points of a picture, as shares of its size
constexpr Runtime::Point TOP = {0.5, 0};
constexpr Runtime::Point MIDDLE = {0.5, 0.5};
constexpr Runtime::Point FOOT = {0.5, 1};

/// Draws a picture onto an object, one of its points at a place. None draws nothing.
void DrawPicture(Runtime::DisplayObject& object, const Runtime::Ref<Runtime::Picture>& picture, double scale,
                 Runtime::Point anchor, Runtime::Point at = {});
/// Most pictures have two pixels for each design unit.
inline void DrawHalfSize(Runtime::DisplayObject& object, const Runtime::Ref<Runtime::Picture>& picture,
                         Runtime::Point anchor, Runtime::Point at = {})
{
    DrawPicture(object, picture, 0.5, anchor, at);
}
/// The picture of that name, from the top of the screen down and reaching equally far to both sides.
void DrawBackground(Runtime::DisplayObject& layer, const std::string& name);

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
