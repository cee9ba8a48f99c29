#include "templates/Template46/Template46PlayTarget.h"

#include "framework/Object/ObjectLook.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

/// Its height on the screen without animations and particles. An object that is still popping up is much
/// smaller than that.
double HeightAtRest(const PlayObj& object)
{
    const Point size = object.look.GetCollisionBounds();
    const double turn = ToRadians(object.transf->rotation);
    return std::abs(size.x * std::sin(turn)) + std::abs(size.y * std::cos(turn));
}

} // namespace

void Template46PlayTarget::ShowOrHideTarget(const PlayObj& cup, bool visible)
{
    transf->SetPos(cup.transf->pos_x, cup.transf->pos_y + HeightAtRest(cup) / 2 - RestingHeight() / 2);
    SetVisible(visible);
}

double Template46PlayTarget::RestingHeight() const
{
    return HeightAtRest(*this);
}

} // namespace Velm::Kivoro
