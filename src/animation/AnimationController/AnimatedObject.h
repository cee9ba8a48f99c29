#pragma once

#include "runtime/display/Clip.h"

namespace Velm
{
class TouchTransform;
}

namespace Velm::Kivoro
{

class DragonBonesObject;

/// A scene object as its animations see it. It is a clip on the stage that knows, apart from what animations
/// add, where it belongs, and what it shows.
class AnimatedObject : public Runtime::Clip
{
public:
    using Clip::Clip;

    virtual const TouchTransform* Transform() const { return nullptr; } // none before it has been placed
    virtual Runtime::DisplayObject* Image() const { return nullptr; }   // the child that shows its image
    virtual DragonBonesObject* Skeleton() const { return nullptr; }     // when that image is one
    virtual Runtime::Point ImageShift() const { return {}; } // from its origin to the image's middle
};

} // namespace Velm::Kivoro
