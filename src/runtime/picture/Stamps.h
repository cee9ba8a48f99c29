#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/picture/Area.h"

#include <cstdint>

namespace Runtime
{

class Picture;

/// The round marks that brushes and erasers leave on a picture. Each is clipped to the picture, and marks
/// only its own box as changed.
namespace Stamps
{

/// Makes a disc with an antialiased rim transparent. Its pixels keep their colour.
void Erase(Picture& picture, Point centre, double radius);

/// Lays a colour over an upright ellipse with an antialiased rim, with normal blending. `alpha` is 0 to 1.
/// Returns the pixels that may have changed.
Area Paint(Picture& picture, Point centre, Point radii, uint32_t rgb, double alpha);

/// A disc whose effect grows from nothing at its edge to full strength `band` pixels further in. A pixel is
/// measured at its whole coordinates, and only pixels inside `box` are touched.
struct SoftDisc
{
    Area box;
    Point centre;
    double radius = 0;
    double band = 0;
};

/// Copies the disc from `source`, which has the picture's size. In the band a pixel is copied with less
/// alpha, and only if that is more than it had.
void Reveal(Picture& picture, const Picture& source, const SoftDisc& disc);
/// Sets the disc to 0. In the band a pixel only loses alpha.
void Clear(Picture& picture, const SoftDisc& disc);
/// Replaces the disc, transparent pixels too, by `source`, whose corner lies at the corner of the disc's box
/// and which covers that box. In the band the two are mixed.
void Replace(Picture& picture, const Picture& source, const SoftDisc& disc);

} // namespace Stamps
} // namespace Runtime
