/*
 * Converts placements to matrices and lays pose channels end to end, so that each starts where the
 * one before it stops.
 */
#include "ArmatureData.h"

namespace Runtime
{

Matrix Placement::ToMatrix() const
{
    const double cos = std::cos(rotation), sin = std::sin(rotation);
    Matrix matrix = {cos * scale_x, sin * scale_x, -sin * scale_y, cos * scale_y, x, y};
    if (skew != 0) {
        matrix.c = -std::sin(rotation + skew) * scale_y;
        matrix.d = std::cos(rotation + skew) * scale_y;
    }
    return matrix;
}

int ArmatureData::AddChannel(int size)
{
    // Sizes 2, 2, 2 and 8 start at 0, 2, 4 and 6.
    const int first = channels.empty() ? 0 : channels.back().first + channels.back().size;
    channels.push_back({first, size});
    return int(channels.size()) - 1;
}

} // namespace Runtime
