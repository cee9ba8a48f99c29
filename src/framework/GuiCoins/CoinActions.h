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

    /// Shows the amount floating away from the counter.
    void ShowChange(int amount);
    Runtime::Ref<Container> Coin() const; // the container of the coin's art, or null

    const Runtime::Ref<Clip> coin_anim;
    const Runtime::Ref<Runtime::TextField> t_coins;
    const Runtime::Ref<Clip> anim_add;
    const Runtime::Ref<Clip> anim_remove;
};

} // namespace Velm::Kivoro
