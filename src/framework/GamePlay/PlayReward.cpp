/*
 * Works out, while being constructed, the picture and level to show for a locked object or promo
 * scene.
 */
#include "framework/GamePlay/PlayReward.h"

#include "data/Resources/ResourceUtils.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PlayReward::PlayReward(int scene_id, const SettingDataList& settings, const Xml& object)
    : lock_type(object ? LOCK_OBJ : LOCK_PROMO)
    , scene_id(scene_id)
{
    if (object) {
        // A lock picture with an id above 0 wins; otherwise the object's `item_id` is used, or
        // `img_id` where there is no `item_id`.
        const int own = ResourceUtils::ParseID(settings.GetValue("lock_with_level_image", "value", "0"));
        const Xml picture = object.Child(object.Child("item_id") ? "item_id" : "img_id");
        res_id = own > 0 ? own : ResourceUtils::ParseID(picture.Text());
    } else {
        res_id = ResourceUtils::ParseID(settings.GetValue("purchase_image", "value", "0"));
    }
    lock_level = settings.GetInt("lock_with_level", "value", 0);
}

} // namespace Velm::Kivoro
