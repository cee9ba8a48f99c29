#pragma once

namespace Velm::Kivoro
{

/// The promo screen that stands before locked content. The hub has no products and passes over it.
class Template3Play
{
public:
    /// Where the next promo screen leads in place of its own next scene: the scene of a map link that has
    /// borrowed it. 0 is none.
    static inline int override_next_scene = 0;
};

} // namespace Velm::Kivoro
