#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

#include <array>

namespace Velm::Kivoro
{

/// Five stars, filled up to the position of the last touch.
class GuiRateStars : public Runtime::Clip
{
public:
    explicit GuiRateStars(const Runtime::Symbol& art);

    /// Updates `rate`. Always returns false.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);

    int rate = 0;
    std::array<Runtime::Ref<Runtime::Clip>, 5> stars;
};

} // namespace Velm::Kivoro
