/*
 * Spreads copies at equal steps along one axis to cover a stretch, with an anchor that the caller
 * keeps between calls.
 */
#include "framework/ObjectKinds/EndlessRow.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr int SPARE_COPIES = 2;
constexpr double MOST_COPIES = 4096; // a limit for extreme sizes in a branch
} // namespace

// A length of 1000 and a step of 300 give 3 + 2 = 5 copies. The limit is applied before the
// conversion, so a huge or infinite quotient can't overflow int.
int EndlessRow::CountFor(double length) const
{
    const double count = length / step;
    return (count > 0 ? int(std::min(count, MOST_COPIES)) : 0) + SPARE_COPIES;
}

void EndlessRow::Lay(const std::vector<Ref<DisplayObject>>& copies, double& anchor, double from, double to,
                     bool backwards) const
{
    const double edge = backwards ? to : from; // the first copy overlaps this edge
    const double gap = edge - anchor;
    // Moves the anchor by whole steps to at most one step before the edge: with step 100, anchor 0
    // and edge 250, it becomes 200.
    if (!std::isfinite(gap))
        anchor = edge;
    else if (gap < 0 || gap > step)
        anchor = edge - (std::fmod(gap, step) + (gap < 0 ? step : 0));

    for (size_t i = 0; i < copies.size(); i++) {
        const double place = anchor + shift + (backwards ? -step : step) * double(i);
        horizontal ? copies[i]->SetX(place) : copies[i]->SetY(place);
    }
}

} // namespace Velm::Kivoro
