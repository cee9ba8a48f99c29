#pragma once

#include "data/Resources/Resource.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// Fits a branch's own picture into the child "img" of the double-coins scene's picture clip.
class Template54PlayRewardImage
{
public:
    /// Measures "img" on every frame of the clip, and leaves the clip stopped.
    explicit Template54PlayRewardImage(Runtime::Clip& clip);

    void SetImage(Resource& resource);

    const Runtime::Ref<Runtime::Container> img; // null if the clip has none
    Runtime::Point box = {336.25, 245.4};
};

} // namespace Velm::Kivoro
