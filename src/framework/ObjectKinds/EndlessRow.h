#pragma once

#include "runtime/display/DisplayObject.h"

#include <vector>

namespace Velm::Kivoro
{

/// Copies of one picture at even steps along an axis. Moved, it goes back by whole steps, which nobody sees,
/// and so never ends.
struct EndlessRow
{
    /// So many copies cover a length wherever the row stands.
    int CountFor(double length) const;
    /// Moves the first copy to `anchor`. The others follow towards higher coordinates, or `backwards`. The
    /// anchor first goes by whole steps to where the copies reach from `from` to `to`.
    void Lay(const std::vector<Runtime::Ref<Runtime::DisplayObject>>& copies, double& anchor, double from,
             double to, bool backwards) const;

    bool horizontal = true;
    double step = 1;  // above 0
    double shift = 0; // from a copy's near edge to its origin
};

} // namespace Velm::Kivoro
