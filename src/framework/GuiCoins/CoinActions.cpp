/*
 * Plays the floating amount and the coin's jump beside the counter, while the total in t_coins is
 * left to the caller.
 */
#include "framework/GuiCoins/CoinActions.h"

#include "core/UI/TextObj.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<CoinActions> REGISTERED("Velm.Kivoro.CoinActions");
}

CoinActions::CoinActions(const Symbol& art)
    : Clip(art)
    , coin_anim(RequiredChild<Clip>("coin_anim"))
    , t_coins(RequiredChild<TextField>("t_coins"))
    , anim_add(RequiredChild<Clip>("anim_add"))
    , anim_remove(RequiredChild<Clip>("anim_remove"))
{
}

void CoinActions::ShowChange(int amount)
{
    if (amount > 0)
        coin_anim->GoToAndPlay("anim_add");
    // Zero and negative amounts use the removal clip, and the coin itself jumps only for a gain.
    Clip& floating = *(amount > 0 ? anim_add : anim_remove);
    // The text must be the clip's second child; without it nothing floats.
    const Ref<TextObj> text = floating.Count() > 1 ? floating.At(1).As<TextObj>() : nullptr;
    if (!text)
        return;
    text->Show(Numbers::ToText(amount));
    floating.GoToAndPlay("anim");
}

Ref<Container> CoinActions::Coin() const
{
    return coin_anim->First().As<Container>();
}

} // namespace Velm::Kivoro
