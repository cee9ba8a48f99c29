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

/// Blends a colour over an axis-aligned ellipse with an antialiased rim. `alpha` is 0 to 1. Returns the area
/// that may have changed.
Area Paint(Picture& picture, Point centre, Point radii, uint32_t rgb, double alpha);

/// A disc whose effect grows from zero at its edge to full strength `band` pixels further in. Distances are
/// measured to a pixel's integer coordinates, and only pixels inside `box` are changed.
struct SoftDisc
{
    Area box;
    Point centre;
    double radius = 0;
    double band = 0;
};

/// Copies the disc from `source`, which must have the picture's size. In the band a pixel is copied with
/// reduced alpha, and only if that is more than its current alpha.
void Reveal(Picture& picture, const Picture& source, const SoftDisc& disc);
/// Sets the disc's pixels to 0. In the band they only lose alpha.
void Clear(Picture& picture, const SoftDisc& disc);
/// Replaces the disc with `source`, including its transparent pixels. `source` starts at the corner of the
/// disc's box and must cover that box. In the band the two are mixed.
void Replace(Picture& picture, const Picture& source, const SoftDisc& disc);

} // namespace Stamps
} // namespace Runtime
