#pragma once

#include <cstdint>

namespace Velm::Kivoro
{

/// What every change of scenes and maps fades through, as 0xRRGGBB: a light sky, on which clouds are drawn.
constexpr uint32_t CURTAIN_COLOUR = 0xB5E3FA;

} // namespace Velm::Kivoro
