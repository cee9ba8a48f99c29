/*
 * Records where the knife stands after the base set-up, and the effect of its cut.
 */
#include "templates/Template42/Template42PlayTool.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Template42PlayTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    startPos = Point{transf->pos_x, transf->pos_y};
    slice_effect = settings->Get("slice_visual_effect");
}

} // namespace Velm::Kivoro
