#pragma once

#include "runtime/base/Geometry.h"

#include <cstdint>

namespace Runtime
{

class DisplayObject;
class Picture;
class ShownPicture;
class VectorArt;

/// A corner of a triangle: where it lies and which pixel of the picture it shows.
struct MeshPoint
{
    float x, y;
    float u, v; // pixels of the picture
};

/// Where one walk over the display list ends up: the screen, or a picture. Both show the same:
///
/// - A target pixel is covered when its centre lies inside the shape, left and top edges included.
/// - Smooth pictures are filtered bilinearly over premultiplied colour; beyond the picture's edge its last
///   pixels go on. Others show the pixel in which the centre lies.
/// - A picture drawn at half its size or larger is read as it is. Smaller, it is read from the first halved
///   copy (`PictureLevel`) of which no more than two pixels lie between neighbouring target pixels, on
///   either axis. A pixel of a halved copy is the mean of four, premultiplied; an odd last column or row
///   counts twice, so pixel n of the picture always lies at n / 2.
/// - Colour transforms act on the straight colour that results, masks after them.
class Painter
{
public:
    virtual ~Painter() = default;

    /// A part of a picture, placed with its top-left corner at the origin of the matrix. The colour transform
    /// acts on the whole rectangle, transparent pixels included. As a mask the whole rectangle covers.
    virtual void DrawPicture(Picture& picture, const Rect& part, const Matrix& matrix,
                             const ColorTransform& colour, bool smooth) = 0;
    /// The same for the whole of a picture that is only shown, smooth.
    virtual void DrawShown(ShownPicture& picture, const Matrix& matrix, const ColorTransform& colour);
    /// Triangles over a picture, three indices each. Neighbours that share two corners leave no seam.
    /// As a mask they cover as much as the picture's pixels do.
    virtual void DrawMesh(Picture& picture, const MeshPoint* points, int point_count, const uint16_t* indices,
                          int index_count, const Matrix& matrix, const ColorTransform& colour) = 0;
    /// Vector art, sharp at the matrix's scale. The colour transform acts on what it covers, however faintly.
    virtual void DrawArt(VectorArt& art, const Matrix& matrix, const ColorTransform& colour) = 0;

    /// Until `PopMask`, only what the mask object covers is drawn. Masks within masks narrow each other.
    virtual void PushMask(DisplayObject& mask, const Matrix& matrix) = 0;
    virtual void PopMask() = 0;

    /// True while a mask's own shape is being drawn: everything then counts as opaque.
    virtual bool DrawsCoverage() const = 0;
};

/// How often a picture is halved before it is read through this matrix, from its pixels to the target's.
int PictureLevel(const Matrix& matrix);

} // namespace Runtime
