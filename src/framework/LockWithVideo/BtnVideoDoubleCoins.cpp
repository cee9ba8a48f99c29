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
    cont = Child<Container>("face"); // the spring animates this child, and the timeline its parent
}

} // namespace Velm::Kivoro
