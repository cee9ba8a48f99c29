#pragma once

#include "core/Configuration/Config.h"

namespace Velm::Kivoro
{

/// Returns the experience that a level needs if the one before it needs `need`. `GuiCoins` cuts the fraction
/// at each level; the rewards screen keeps it.
inline double NextLevelNeed(double need)
{
    const bool is_linear = Config::level_calc_type == Config::LEVEL_CALC_LINEAR;
    return is_linear ? need + Config::exp_increment : need * Config::exp_increment;
}

} // namespace Velm::Kivoro
