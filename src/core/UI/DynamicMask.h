#pragma once

#include "runtime/display/Clip.h"

namespace Velm
{

/// Four strips that cover what lies beyond the visible part of the design, on screens of another shape.
class DynamicMask : public Runtime::Clip
{
public:
    explicit DynamicMask(const Runtime::Symbol& art);

    void Resize(); // call it after the screen has been measured

    // The origin of each strip is its centre.
    const Runtime::Ref<Runtime::DisplayObject> left_side;
    const Runtime::Ref<Runtime::DisplayObject> right_side;
    const Runtime::Ref<Runtime::DisplayObject> top_side;
    const Runtime::Ref<Runtime::DisplayObject> bottom_side;
};

} // namespace Velm
