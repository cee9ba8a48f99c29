/*
 * Works out how many copies a row needs and places them one step apart, shifting the anchor by
 * whole steps so that the pattern looks unchanged.
 */
#include "framework/TemplateBase/EndlessRow.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr int SPARE_COPIES = 2;
constexpr double MOST_COPIES = 4096; // whatever sizes a branch names
} // namespace

int EndlessRow::CountFor(double length) const
{
    const double count = length / step;
    // A length of 250 with a step of 100 gives 2 + 2 = 4 copies.
    return (count > 0 ? int(std::min(count, MOST_COPIES)) : 0) + SPARE_COPIES;
}

void EndlessRow::Lay(const std::vector<Ref<DisplayObject>>& copies, double& anchor, double lowest,
                     double highest, bool backwards) const
{
    // An anchor that is not finite starts at a limit. With a lowest of -100 and a step of 100,
    // -130 becomes -30.
    if (!std::isfinite(anchor))
        anchor = backwards ? highest : lowest;
    else if (anchor < lowest)
        anchor += std::ceil((lowest - anchor) / step) * step;
    else if (anchor > highest)
        anchor -= std::ceil((anchor - highest) / step) * step;

    for (size_t i = 0; i < copies.size(); i++) {
        const double place = anchor + shift + (backwards ? -step : step) * double(i);
        horizontal ? copies[i]->SetX(place) : copies[i]->SetY(place);
    }
}

} // namespace Velm::Kivoro
