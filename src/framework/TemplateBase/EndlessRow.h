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
    /// Moves the first copy to `anchor`, which is first brought between the limits. The others follow towards
    /// higher coordinates, or `backwards`.
    void Lay(const std::vector<Runtime::Ref<Runtime::DisplayObject>>& copies, double& anchor, double lowest,
             double highest, bool backwards) const;

    bool horizontal = true;
    double step = 1;  // above 0
    double shift = 0; // from a copy's near edge to its origin
};

} // namespace Velm::Kivoro
