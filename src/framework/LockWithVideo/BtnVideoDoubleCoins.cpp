#include "framework/LockWithVideo/BtnVideoDoubleCoins.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<BtnVideoDoubleCoins> REGISTERED("Velm.Kivoro.BtnVideoDoubleCoins");

} // namespace

BtnVideoDoubleCoins::BtnVideoDoubleCoins(const Symbol& art)
    : Button(art)
{
    cont = Child<Container>("face"); // springs inside what the timeline moves
}

} // namespace Velm::Kivoro
