#pragma once

#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/data/Xml.h"

namespace Velm::Kivoro
{

/// Something that a level unlocks: an object of a scene, or what lies behind a promo scene.
class PlayReward : public Runtime::Object
{
public:
    enum
    {
        LOCK_OBJ,
        LOCK_PROMO
    };

    /// From an object's settings and element, or from a promo scene's settings alone.
    PlayReward(int scene_id, const SettingDataList& settings, const Runtime::Xml& object = {});

    int lock_type;
    int res_id = 0; // its picture
    int scene_id;
    int lock_level = 0;
};

} // namespace Velm::Kivoro
