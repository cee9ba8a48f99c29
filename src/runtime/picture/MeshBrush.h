#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/picture/Painter.h"

#include <vector>

namespace Runtime
{

/// Paints boxes and round lines as triangles with smooth edges. What changes in every frame needs no raster
/// of its own this way. All points are in the painter's pixels.
class MeshBrush
{
public:
    /// The end of a wider line gets a blurred edge.
    static constexpr double MAX_WIDTH = 64;

    MeshBrush(Painter& painter, const ColorTransform& colour);

    void SetColour(uint32_t rgb, double alpha = 1);
    /// One corner, and the two sides that start there. Where something is joined to the box its edge is hard.
    void Box(Point corner, Point along, Point across, bool joins_start = false, bool joins_end = false);
    /// Half a disc that begins at the end of a line: its half width in the line's direction and across it.
    void RoundEnd(Point end, Point along, Point across);
    /// Hands over what has been gathered. The last call.
    void Flush();

private:
    void Connect(int columns, int rows); // the points added last, row by row

    Painter& painter;
    const ColorTransform outer;
    ColorTransform colour;
    // Shared by all brushes, of which one is at work: memory for thousands of points is slow to come by.
    static std::vector<MeshPoint> points;
    static std::vector<uint16_t> indices;
};

} // namespace Runtime
