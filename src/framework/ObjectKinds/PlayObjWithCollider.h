#pragma once

#include "framework/Object/PlayObj.h"

#include <array>

namespace Velm::Kivoro
{

/// An object with invisible rectangles for collision tests. They move, rotate and scale with it.
class PlayObjWithCollider : public PlayObj
{
public:
    using PlayObj::PlayObj;

    void Init(const Runtime::Xml& xml = {}) override;

    /// The rectangles, which are children of the object. Settings without a size are skipped.
    std::vector<Runtime::Ref<Runtime::Shape>> collision_area;
    std::array<std::vector<OptionalText>, 4> collision_data; // centre x, centre y, width, height of each row
};

} // namespace Velm::Kivoro
