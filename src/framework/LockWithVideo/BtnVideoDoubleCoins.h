#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// Offers twice the coins for a video. It is hidden until it is played from the label "anim_in".
class BtnVideoDoubleCoins : public Button
{
public:
    explicit BtnVideoDoubleCoins(const Runtime::Symbol& art);
};

} // namespace Velm::Kivoro
