#pragma once

#include "runtime/data/Xml.h"
#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// The invisible box that follows the tool's working point. The tool hits every card that this box overlaps.
class Template21PlayArea : public Runtime::Clip
{
public:
    using Clip::Clip;

    /// Takes its position and scale from the tool's element, if that has an area.
    void InitWithXML(const Runtime::Xml& tool);
};

} // namespace Velm::Kivoro
