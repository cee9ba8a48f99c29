#pragma once

#include "runtime/display/Stage.h"

namespace Velm
{

/// Shows for seven seconds who made the hub, when the credit code is typed right after Backspace.
class Watermark
{
public:
    static void Init(const Runtime::Ref<Runtime::Stage>& stage);
};

} // namespace Velm
