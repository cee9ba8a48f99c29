#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

#include <array>

namespace Velm::Kivoro
{

/// Five stars, full as far as the last touch reached.
class GuiRateStars : public Runtime::Clip
{
public:
    explicit GuiRateStars(const Runtime::Symbol& art);

    bool CheckTouch(const Runtime::Ref<InputPoint>& point); // never takes it

    int rate = 0;
    std::array<Runtime::Ref<Runtime::Clip>, 5> stars;
};

} // namespace Velm::Kivoro
