/*
 * Swaps two resting positions, saving the first beforehand because SetPos overwrites it.
 */
#include "framework/Object/TradePlaces.h"

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

void TradePlaces(PlayObj& first, PlayObj& second)
{
    const Runtime::Point place = {first.transf->pos_x, first.transf->pos_y};
    first.transf->SetPos(second.transf->pos_x, second.transf->pos_y);
    second.transf->SetPos(place.x, place.y);
}

} // namespace Velm::Kivoro
