#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// A part of a branch's vector clip that is named "smart_" and a resource's id. It shows what the child has
/// drawn into that resource in place of its only child.
class SmartSWF : public Runtime::Clip
{
public:
    explicit SmartSWF(const Runtime::Symbol& art);

private:
    void ReplaceImage(int resource_id);
};

} // namespace Velm::Kivoro
