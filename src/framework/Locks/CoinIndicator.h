/*
 * Declares a clip that shows a price and can animate its coin as a refusal.
 */
#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// The price tag on a lock.
class CoinIndicator : public Runtime::Clip
{
public:
    explicit CoinIndicator(const Runtime::Symbol& art);

    void SetPrice(const std::string& price) { t_price->SetText(price); }
    // `LockBase::PayCoins` calls this only if the tag is visible.
    void NotEnoughCoinsAnim() { gui_coin->GoToAndPlay("anim_not_enough"); }

    const Runtime::Ref<Clip> gui_coin;
    const Runtime::Ref<Runtime::TextField> t_price;
};

} // namespace Velm::Kivoro
