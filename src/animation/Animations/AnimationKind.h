#pragma once

#include "animation/Animations/ObjectAnimation.h"

#include <vector>

namespace Velm::Kivoro
{

/// A way to move: one line of a table. A new one takes a class with a `PlayFrame` and its line there.
struct AnimationKind
{
    using Default = std::pair<std::string_view, std::string_view>;

    Runtime::Ref<ObjectAnimation> (*make)(const AnimationKind& kind);
    std::string keyword;
    double speed_modifier; // seconds of a cycle at speed 1
    unsigned affect;
    std::vector<Default> defaults; // where they differ from those of all kinds, as settings have them

    static const std::vector<AnimationKind> ALL;
    static const std::vector<Default> BASE_DEFAULTS;

    static const AnimationKind* Find(std::string_view keyword); // none for an unknown one

    Runtime::Ref<ObjectAnimation> New() const;
    std::string_view GetDefault(std::string_view key) const; // "" for an unknown one
};

} // namespace Velm::Kivoro
