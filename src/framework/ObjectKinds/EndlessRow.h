#pragma once

#include "runtime/display/DisplayObject.h"

#include <vector>

namespace Velm::Kivoro
{

/// Lays out evenly spaced copies of one picture along an axis. As the row moves it jumps back by whole steps,
/// which can't be seen, so it appears endless.
struct EndlessRow
{
    /// Returns how many copies are needed to cover `length` at any position of the row.
    int CountFor(double length) const;
    /// Puts the first copy at `anchor` and the others towards higher coordinates, or lower ones if
    /// `backwards`. `anchor` is first moved by whole steps so that the copies cover the range `from` to `to`.
    void Lay(const std::vector<Runtime::Ref<Runtime::DisplayObject>>& copies, double& anchor, double from,
             double to, bool backwards) const;

    bool horizontal = true;
    double step = 1;  // distance between copies; must be positive
    double shift = 0; // from a copy's near edge to its origin
};

} // namespace Velm::Kivoro
