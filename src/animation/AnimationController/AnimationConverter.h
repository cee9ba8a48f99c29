#pragma once

#include "animation/AnimationController/AnimatedObject.h"

#include <optional>
#include <string>

namespace Velm::Kivoro
{

class SettingData;

/// Rewrites animation settings of older branches. They name a preset, or describe an animation by a compound
/// name such as "slide_in_from_left"; afterwards they hold a kind and its parameters.
class AnimationConverter
{
public:
    /// Whether a setting has to be converted. One that names a preset takes that preset's kind here already.
    static bool CheckAnimation(SettingData& setting);
    static void Convert(const Runtime::Ref<AnimatedObject>& object, SettingData& setting);

    /// Works out the directions that depend on an object's place and size. They hold until the next object's.
    static void CalculateValues(const AnimatedObject& object);
    static void ResetValues(); // as before the first object
};

} // namespace Velm::Kivoro
