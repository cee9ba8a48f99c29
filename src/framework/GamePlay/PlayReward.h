#pragma once

#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/data/Xml.h"

namespace Velm::Kivoro
{

/// Something that a level unlocks: an object in a scene, or the scenes behind a promo scene.
class PlayReward : public Runtime::Object
{
public:
    enum
    {
        LOCK_OBJ,
        LOCK_PROMO
    };

    /// Pass an object's settings and element, or a promo scene's settings and no element.
    PlayReward(int scene_id, const SettingDataList& settings, const Runtime::Xml& object = {});

    int lock_type;
    int res_id = 0; // the resource id of its picture
    int scene_id;
    int lock_level = 0;
};

} // namespace Velm::Kivoro
