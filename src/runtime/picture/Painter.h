#pragma once

#include "runtime/base/Geometry.h"

#include <cstdint>

namespace Runtime
{

class DisplayObject;
class Picture;
class ShownPicture;
class VectorArt;

/// A vertex of a triangle: its position, and the pixel of the picture that it shows.
struct MeshPoint
{
    float x, y;
    float u, v; // in pixels of the picture
};

/// The interface through which the display list is drawn, to the screen or into a picture. Both
/// implementations follow the same rules:
///
/// - A target pixel is covered when its centre lies inside the shape, left and top edges included.
/// - Smooth pictures are filtered bilinearly over premultiplied colour; beyond the picture's edge its last
///   pixels go on. Others show the pixel in which the centre lies.
/// - A picture drawn at half its size or larger is read as it is. Smaller, it is read from the first halved
///   copy (`PictureLevel`) of which no more than two pixels lie between neighbouring target pixels, on
///   either axis. A pixel of a halved copy is the mean of four, premultiplied; an odd last column or row
///   counts twice, so pixel n of the picture always lies at n / 2.
/// - Colour transforms are applied to the resulting straight colour, and masks after that.
class Painter
{
public:
    virtual ~Painter() = default;

    /// Draws a part of a picture with its top-left corner at the matrix's origin. The colour transform
    /// applies to the whole rectangle, including transparent pixels. In a mask, the whole rectangle counts as
    /// covered.
    virtual void DrawPicture(Picture& picture, const Rect& part, const Matrix& matrix,
                             const ColorTransform& colour, bool smooth) = 0;
    /// Like `DrawPicture`, for the whole of a `ShownPicture` and always smoothed.
    virtual void DrawShown(ShownPicture& picture, const Matrix& matrix, const ColorTransform& colour);
    /// Draws textured triangles, three indices each. Triangles that share an edge leave no seam. In a mask,
    /// their coverage is the picture's alpha.
    virtual void DrawMesh(Picture& picture, const MeshPoint* points, int point_count, const uint16_t* indices,
                          int index_count, const Matrix& matrix, const ColorTransform& colour) = 0;
    /// Draws vector art, sharp at the matrix's scale. The colour transform applies to every pixel that the
    /// art covers, however faintly.
    virtual void DrawArt(VectorArt& art, const Matrix& matrix, const ColorTransform& colour) = 0;

    /// Until `PopMask`, drawing is clipped to what `mask` covers. Nested masks intersect.
    virtual void PushMask(DisplayObject& mask, const Matrix& matrix) = 0;
    virtual void PopMask() = 0;

    /// Returns true while the shape of a mask is being drawn. Everything then counts as opaque.
    virtual bool DrawsCoverage() const = 0;
};

/// Returns how many times a picture is halved before sampling. `matrix` maps its pixels to the target's.
int PictureLevel(const Matrix& matrix);

} // namespace Runtime
