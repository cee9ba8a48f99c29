#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// The loading bar of the hub's intro and of the game window.
class GuiLoading : public Runtime::Clip
{
public:
    explicit GuiLoading(const Runtime::Symbol& art); // starts empty

    void SetValue(double share); // 0 to 1

    const Runtime::Ref<Clip> obj; // the fill; its x scale is the value
};

} // namespace Velm::Kivoro
