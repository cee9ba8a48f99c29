#pragma once

#include "runtime/display/Clip.h"

namespace Velm
{
class TouchTransform;
}

namespace Velm::Kivoro
{

class DragonBonesObject;

/// The interface of a scene object for its animations: a clip that knows its base transform, without what
/// animations add, and which image it shows.
class AnimatedObject : public Runtime::Clip
{
public:
    using Clip::Clip;

    virtual const TouchTransform* Transform() const { return nullptr; } // null until it is placed
    virtual Runtime::DisplayObject* Image() const { return nullptr; }   // the child that shows its image
    virtual DragonBonesObject* Skeleton() const { return nullptr; }     // null unless the image is a skeleton
    virtual Runtime::Point ImageShift() const { return {}; } // from its origin to the image's centre
};

} // namespace Velm::Kivoro
