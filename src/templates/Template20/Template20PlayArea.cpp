/*
 * Places the invisible patch of a tool from the tool's element, or leaves it as it is when the
 * element has no "area_x".
 */
#include "templates/Template20/Template20PlayArea.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

const ClipClass<Template20PlayArea> REGISTERED("Velm.Kivoro.Template20.Template20PlayArea");

void Template20PlayArea::InitWithXML(const Xml& tool, Point tool_scale)
{
    if (!tool.Child("area_x"))
        return;
    SetPosition(Numbers::Integer(tool.Child("area_x").Text()), Numbers::Integer(tool.Child("area_y").Text()));
    // Dividing by the tool's scale cancels it out: an area scale of 2 in a tool scaled by 0.5
    // becomes 4, which shows as 2. Without a readable number it is 1.
    const double scale = Numbers::Or(Numbers::LeadingReal(tool.Child("area_scale").Text()), 1);
    SetScale(scale / tool_scale.x, scale / tool_scale.y);
    SetAlpha(0);
}

} // namespace Velm::Kivoro
