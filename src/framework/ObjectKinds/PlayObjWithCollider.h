#pragma once

#include "framework/Object/PlayObj.h"

#include <array>

namespace Velm::Kivoro
{

/// An object with unseen rectangles that move, turn and grow with it, for a game to test against others.
class PlayObjWithCollider : public PlayObj
{
public:
    using PlayObj::PlayObj;

    void Init(const Runtime::Xml& xml = {}) override;

    std::vector<Runtime::Ref<Runtime::Shape>> collision_area; // its children; rows without a size make none
    std::array<std::vector<OptionalText>, 4> collision_data;  // centre x, centre y, width, height of each row
};

} // namespace Velm::Kivoro
