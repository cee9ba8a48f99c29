#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// Something that a tool must pick up before it paints, such as a blob of paint.
class Template40PlayToolPart : public PlayObj
{
public:
    void Init(const Runtime::Xml& xml = {}) override
    {
        PlayObj::Init(xml);
        tool_relation_id = settings->GetInt("tool_relation", "value", 0);
        on_top = settings->IsOn("on_top", true);
    }

    int tool_relation_id = 0; // the `part_realation_id` of the tools that need it
    bool on_top = true;       // it lies above its tool when that is raised
};

} // namespace Velm::Kivoro
