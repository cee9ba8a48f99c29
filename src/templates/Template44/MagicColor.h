#pragma once

#include <cstddef>
#include <cstdint>

namespace Velm::Kivoro
{

/// The colour of a magic brush, which drifts from one rainbow colour to another. All its operations use the
/// seeded random generator.
class MagicColor
{
public:
    void ChooseFirstTarget();
    /// Returns a rainbow colour to begin with.
    static uint32_t Any();
    /// Returns the colour that follows `rgb`, one stamp later.
    uint32_t After(uint32_t rgb);

private:
    size_t target = 0; // the rainbow colour that it is drifting to
};

} // namespace Velm::Kivoro
