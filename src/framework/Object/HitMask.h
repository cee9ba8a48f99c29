#pragma once

#include "runtime/picture/Picture.h"

namespace Velm::Kivoro
{

class ObjectBase;

/// A snapshot of an object's drawing, which makes a hit test a single pixel read. It follows the object's
/// position, rotation and scale, but not later changes of its drawing.
class HitMask
{
public:
    /// An object without an image, or one that is empty or too large for a picture, is never hit.
    void Capture(ObjectBase& object);
    /// Returns true if the point, in the object's coordinates, is on a pixel that is not fully transparent.
    bool Covers(Runtime::Point point) const;

private:
    Runtime::Ref<Runtime::Picture> layer_bitdata; // the snapshot, or null
    Runtime::Point origin;                        // its top left corner, in the object's coordinates
};

} // namespace Velm::Kivoro
