#include "core/Input/PlayingFinger.h"

namespace Velm
{

using namespace Runtime;

void PlayingFinger::Offer(const Ref<InputPoint>& point)
{
    (touch ? next : touch) = point;
}

bool PlayingFinger::EndsStroke()
{
    if (next && next->HasEnded())
        next = nullptr;
    const bool takes_over = next && touch && (touch->IsResting() || !next->IsResting());
    if (!takes_over && !(touch && touch->HasEnded()))
        return false;
    touch = std::exchange(next, nullptr);
    return true;
}

void PlayingFinger::Drop()
{
    touch = next = nullptr;
}

} // namespace Velm
