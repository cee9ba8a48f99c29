/*
 * Supplies the flying coins and stars, the swap of a coin's art for a branch's picture, and the
 * price tag's shaking coin. A GuiCoin takes the shared picture from GuiCoins when it is created,
 * and Flight moves it.
 */
#include "framework/GuiCoins/GuiCoin.h"

#include "data/Resources/Resource.h"
#include "framework/GuiCoins/GuiCoins.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<GuiCoin> REGISTERED_COIN("Velm.Kivoro.GuiCoin");
const ClipClass<GuiExpStar> REGISTERED_STAR("Velm.Kivoro.GuiExpStar");
const ClipClass<GuiCoinAnimated> REGISTERED_ANIMATED("Velm.Kivoro.GuiCoinAnimated");
} // namespace

void GuiCoinBase::Init(int amount, Point start, Point end)
{
    coins = amount;
    TakeOff(*this, start, end);
}

void GuiCoinBase::SetImage(const Ref<Resource>& resource)
{
    image_obj = ShowCustomCoin(*this, resource);
}

Ref<DisplayObject> GuiCoinBase::ShowCustomCoin(Container& holder, const Ref<Resource>& resource)
{
    if (holder.Count() == 0)
        return nullptr;
    // Removes pictures from earlier calls; the built-in art stays at index 0, so it can be shown
    // again.
    while (holder.Count() > 1)
        holder.RemoveAt(1);
    Ref<DisplayObject> picture = resource ? resource->GetBitmap() : nullptr;
    holder.First()->SetVisible(!picture);
    if (!picture)
        return nullptr;
    picture->SetScale(MAX_SIZE / picture->Width());
    // The size is read after scaling. A picture of 376 by 400 is halved to 188 by 200 and placed
    // at (-94, -92).
    picture->SetPosition(-picture->Width() / 2, -picture->Height() / 2 + DIFFERENCE);
    holder.Add(picture);
    return picture;
}

GuiCoin::GuiCoin(const Symbol& art)
    : GuiCoinBase(art)
{
    if (GuiCoins::custom_coin_res)
        SetImage(GuiCoins::custom_coin_res.Lock());
}

GuiExpStar::GuiExpStar(const Symbol& art)
    : GuiCoinBase(art)
{
}

void GuiCoinAnimated::notEnoughCoinsAnim()
{
    GoToAndPlay("anim_not_enough");
    state = STAT_ANIMATING;
}

void GuiCoinAnimated::Update(double)
{
    if (state != STAT_ANIMATING || !IsOnLastFrame())
        return;
    // Without the stop, the clip would play on past the end of the shaking animation.
    Stop();
    state = STAT_ENABLED;
}

} // namespace Velm::Kivoro
