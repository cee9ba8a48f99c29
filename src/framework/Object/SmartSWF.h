#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// A symbol in a branch's vector clip whose name is "smart_" followed by a resource id. Its content is
/// replaced with the picture that the player has drawn into that resource.
class SmartSWF : public Runtime::Clip
{
public:
    explicit SmartSWF(const Runtime::Symbol& art);

private:
    void ReplaceImage(int resource_id);
};

} // namespace Velm::Kivoro
