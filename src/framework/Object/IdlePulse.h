#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// Gives the object an idle animation that swells it by `growth`, a share of its size, and shrinks it back
/// without end. It draws the child's eye to something new.
inline void StartIdlePulse(PlayObj& object, double growth)
{
    const Runtime::Ref<ObjectAnimation> pulse =
        object.animator->SetAnimByKeyword(SettingDataList::IDLE_ANI, "scale");
    pulse->bounce = true;
    pulse->scale = {growth, growth};
    pulse->speed = 0.5;
    pulse->amount = 0;
    pulse->repeat = 0;
    pulse->Start();
}

} // namespace Velm::Kivoro
