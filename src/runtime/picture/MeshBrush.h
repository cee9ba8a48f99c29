#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/picture/Painter.h"

#include <vector>

namespace Runtime
{

/// Paints boxes and round-ended lines as antialiased triangles, so that shapes that change in every frame
/// need not be rasterised. All points are in the painter's pixels.
class MeshBrush
{
public:
    /// The round end of a line wider than this would look blurred.
    static constexpr double MAX_WIDTH = 64;

    MeshBrush(Painter& painter, const ColorTransform& colour);

    void SetColour(uint32_t rgb, double alpha = 1);
    /// Adds a box, given by one corner and the two sides that start there. An end that joins another shape is
    /// not antialiased.
    void Box(Point corner, Point along, Point across, bool joins_start = false, bool joins_end = false);
    /// Adds a half disc at the end of a line. `along` and `across` are its radii along and across the line.
    void RoundEnd(Point end, Point along, Point across);
    /// Sends the collected triangles to the painter. Call it last.
    void Flush();

private:
    void Connect(int columns, int rows); // makes triangles from the grid of points added last, row by row

    Painter& painter;
    const ColorTransform outer;
    ColorTransform colour;
    // Shared by all brushes, because allocating thousands of points is slow. Only one brush may be in use at
    // a time.
    static std::vector<MeshPoint> points;
    static std::vector<uint16_t> indices;
};

} // namespace Runtime
