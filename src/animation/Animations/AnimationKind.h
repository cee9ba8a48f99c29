#pragma once

#include "animation/Animations/ObjectAnimation.h"

#include <vector>

namespace Velm::Kivoro
{

/// One row in the table of animation kinds. To add a kind, write a subclass of `ObjectAnimation` that
/// overrides `PlayFrame`, and add its row to `ALL`.
struct AnimationKind
{
    using Default = std::pair<std::string_view, std::string_view>;

    Runtime::Ref<ObjectAnimation> (*make)(const AnimationKind& kind);
    std::string keyword;
    double speed_modifier; // seconds per cycle at speed 1
    unsigned affect;
    std::vector<Default> defaults; // overrides of `BASE_DEFAULTS`, in the text form of settings

    static const std::vector<AnimationKind> ALL;
    static const std::vector<Default> BASE_DEFAULTS;

    static const AnimationKind* Find(std::string_view keyword); // null for an unknown keyword

    Runtime::Ref<ObjectAnimation> New() const;
    std::string_view GetDefault(std::string_view key) const; // "" for an unknown key
};

} // namespace Velm::Kivoro
