#include "framework/Object/WithinReach.h"

#include "core/Storage/Data.h"
#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

void BringWithinReach(PlayObj& object)
{
    constexpr double MARGIN = 40;
    const auto inside = [](double place, double least, double most) {
        return place < least ? least + MARGIN : place > most ? most - MARGIN : place;
    };
    const double x = inside(object.transf->pos_x, Data::min_x_border, Data::max_x_border);
    const double y = inside(object.transf->pos_y, Data::min_y_border, Data::max_y_border);
    if (x != object.transf->pos_x || y != object.transf->pos_y)
        object.transf->SetPos(x, y);
}

} // namespace Velm::Kivoro
