#include "templates/Template42/Template42PlayTool.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Template42PlayTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    const auto read = [&](const char* name) {
        return Numbers::Or(Numbers::LeadingReal(xml.Child(name).Text()), 0);
    };
    area_pos = {read("area_x"), read("area_y")};
    startPos = Point{transf->pos_x, transf->pos_y};
    slice_effect = settings->Get("slice_visual_effect");
}

} // namespace Velm::Kivoro
