/*
 * Places and sizes a clip from the `area_x`, `area_y` and `area_scale` children of a tool's
 * element, and leaves it as it is without an `area_x`.
 */
#include "templates/Template21/Template21PlayArea.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<Template21PlayArea> REGISTERED("Velm.Kivoro.Template21.Template21PlayArea");
}

void Template21PlayArea::InitWithXML(const Xml& tool)
{
    if (!tool.Child("area_x"))
        return;
    SetPosition(Numbers::Integer(tool.Child("area_x").Text()), Numbers::Integer(tool.Child("area_y").Text()));
    SetScale(Numbers::Or(Numbers::LeadingReal(tool.Child("area_scale").Text()), 1));
}

} // namespace Velm::Kivoro
