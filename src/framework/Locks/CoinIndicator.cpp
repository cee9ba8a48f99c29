/*
 * Registers the price tag's class and finds its two children, which the art must contain.
 */
#include "framework/Locks/CoinIndicator.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<CoinIndicator> REGISTERED("Velm.Kivoro.CoinIndicator");

} // namespace

CoinIndicator::CoinIndicator(const Symbol& art)
    : Clip(art)
    , gui_coin(RequiredChild<Clip>("gui_coin"))
    , t_price(RequiredChild<TextField>("t_price"))
{
}

} // namespace Velm::Kivoro
