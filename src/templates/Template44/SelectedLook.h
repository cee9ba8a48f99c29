#pragma once

#include "framework/Object/PlayObj.h"

/// The chosen palette and the chosen tool play their "selected_ani" in place of their "idle_ani".
namespace Velm::Kivoro::SelectedLook
{

inline void Show(PlayObj& object)
{
    object.animator->StartByKeyword(SettingDataList::SELECTED_ANI);
    object.animator->StopByKeyword(SettingDataList::IDLE_ANI);
}

/// With `rewind` the selected animation is put back to its first pose before it stops.
inline void Hide(PlayObj& object, bool rewind)
{
    if (!object.animator->HasField(SettingDataList::SELECTED_ANI))
        return;
    object.animator->StartByKeyword(SettingDataList::IDLE_ANI);
    if (rewind)
        object.animator->StartByKeyword(SettingDataList::SELECTED_ANI);
    object.animator->StopByKeyword(SettingDataList::SELECTED_ANI);
}

} // namespace Velm::Kivoro::SelectedLook
