#pragma once

#include "animation/AnimationController/AnimatedObject.h"

#include <optional>
#include <string>

namespace Velm::Kivoro
{

class SettingData;

/// Converts the animation settings of older branches, which name a preset or use a compound name such as
/// "slide_in_from_left", to a kind and its parameters.
class AnimationConverter
{
public:
    /// Returns true if the setting needs converting. Side effect: a setting that names a preset gets that
    /// preset's kind.
    static bool CheckAnimation(SettingData& setting);
    static void Convert(const Runtime::Ref<AnimatedObject>& object, SettingData& setting);

    /// Computes the directions that depend on an object's position and size. They stay in use until the next
    /// call.
    static void CalculateValues(const AnimatedObject& object);
    static void ResetValues(); // restores the initial directions
};

} // namespace Velm::Kivoro
