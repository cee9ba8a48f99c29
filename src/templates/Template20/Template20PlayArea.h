#pragma once

#include "runtime/data/Xml.h"
#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// The part of a tool that picks up whatever its bounds overlap.
class Template20PlayArea : public Runtime::Clip
{
public:
    using Clip::Clip;

    /// Takes its place and size from the element of the tool that holds it, and becomes invisible.
    void InitWithXML(const Runtime::Xml& tool, Runtime::Point tool_scale);
    Runtime::Point Global() const { return ToStage({}); }
};

} // namespace Velm::Kivoro
