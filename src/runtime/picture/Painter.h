#pragma once

#include "runtime/base/Geometry.h"

#include <cstdint>

namespace Runtime
{

class DisplayObject;
class Picture;
class VectorArt;

/// A corner of a triangle: where it lies and which pixel of the picture it shows.
struct MeshPoint
{
    float x, y;
    float u, v; // pixels of the picture
};

/// Where one walk over the display list ends up: the screen, or a picture. Both show the same.
class Painter
{
public:
    virtual ~Painter() = default;

    /// A part of a picture, placed with its top-left corner at the origin of the matrix. The colour transform
    /// acts on the whole rectangle, transparent pixels included.
    virtual void DrawPicture(Picture& picture, const Rect& part, const Matrix& matrix,
                             const ColorTransform& colour, bool smooth) = 0;
    /// Triangles over a picture, three indices each; only covered pixels are drawn.
    virtual void DrawMesh(Picture& picture, const MeshPoint* points, int point_count, const uint16_t* indices,
                          int index_count, const Matrix& matrix, const ColorTransform& colour) = 0;
    /// Vector art, sharp at the matrix's scale. The colour transform acts on what it covers.
    virtual void DrawArt(VectorArt& art, const Matrix& matrix, const ColorTransform& colour) = 0;

    /// Until `PopMask`, only what the mask object covers is drawn. Masks within masks narrow each other.
    virtual void PushMask(DisplayObject& mask, const Matrix& matrix) = 0;
    virtual void PopMask() = 0;

    /// True while a mask's own shape is being drawn: everything then counts as opaque.
    virtual bool DrawsCoverage() const = 0;
};

} // namespace Runtime
