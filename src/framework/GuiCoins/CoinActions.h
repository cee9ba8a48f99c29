#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// The coin counter.
class CoinActions : public Runtime::Clip
{
public:
    explicit CoinActions(const Runtime::Symbol& art);

    void ShowChange(int amount);          // the amount floats away from it
    Runtime::Ref<Container> Coin() const; // holds the coin's art; may be none

    const Runtime::Ref<Clip> coin_anim;
    const Runtime::Ref<Runtime::TextField> t_coins;
    const Runtime::Ref<Clip> anim_add;
    const Runtime::Ref<Clip> anim_remove;
};

} // namespace Velm::Kivoro
