#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm::Quibbo
{

/// A video of another game of the maker, over the game window. Nothing in the hub shows one.
class PromoVideoPlayer : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING,
        STAT_LOADED
    };
    static inline int state = STAT_DISABLED;

    explicit PromoVideoPlayer(const Runtime::Symbol& art); // hidden

    bool CheckTouch(const Runtime::Ref<InputPoint>&) { return false; }
    void Update(double /*dt*/) {}
};

} // namespace Velm::Quibbo
