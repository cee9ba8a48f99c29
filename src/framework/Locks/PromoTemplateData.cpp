/*
 * Turns the settings of a promo scene into plain fields and builds the saved keys and the product
 * id from its purchase id. The constructor lets the scene parse its XML before it looks at the
 * settings, and finds the picture last, by the id just read. Without a scene or settings the
 * fields keep their defaults, which differ from the fallbacks for an absent keyword: `price_ads`
 * is then 0 instead of 5.
 */
#include "framework/Locks/PromoTemplateData.h"

#include "core/Configuration/Config.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "framework/IAPShop/IAPData.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PromoTemplateData::PromoTemplateData(const Ref<TemplateData>& scene)
{
    if (!scene)
        return;
    if (scene->HasData()) {
        scene->InitSettingsFromXML();
        purchase_id = Numbers::Integer(scene->data.Child("purchase_id").Text());
    }
    if (!scene->settings) {
        Log("PromoTemplateData settings is null");
        return;
    }
    const Ref<AppData> app = scene->app_data.Lock();
    ReadSettings(*scene->settings, app && app->coins_enabled);
    purchase_resource = ResourceList::GetResource(purchase_resource_id);
    next_scene_id = scene->next_scene_id;
}

PromoTemplateData::~PromoTemplateData() = default;

void PromoTemplateData::ReadSettings(const SettingDataList& settings, bool coins_enabled)
{
    const auto number = [&](const char* keyword, int fallback) {
        return settings.GetInt(keyword, "value", fallback);
    };
    purchase_title = settings.GetValue(SETTING_PURCHASE_TITLE, "value", "");
    // Coins must be enabled for the whole branch too; if the scene's app is gone, this stays false
    // whatever the setting says.
    unlock_with_coins = number(SETTING_UNLOCK_WITH_COINS, 0) > 0 && coins_enabled;
    price_coins = number(SETTING_PRICE_COINS, 0);
    unlock_with_video_ads = number(SETTING_UNLOCK_WITH_ADS, 0) > 0;
    price_ads = number(SETTING_PRICE_ADS, 5);
    do_not_show_promo = number(SETTING_DO_NOT_SHOW_PROMO, 0) > 0;
    show_lock = number(SETTING_SHOW_LOCK, 1) > 0;
    locked_with_time = number(SETTING_LOCK_WITH_TIME, 0) > 0;
    locked_after_playing = number(SETTING_LOCK_AFTER_PLAYING, 0) > 0;
    locked_with_level = number(SETTING_LOCK_WITH_LEVEL, 0);
    // The setting is in minutes and may be a fraction: the fallback of 30 gives 1800 seconds, and
    // 0.5 gives 30.
    unlock_time = settings.GetReal(SETTING_UNLOCK_TIME, "value", 30) * 60;
    wait_for_lock_animation = number(SETTING_WAIT_FOR_LOCK_ANIMATION, 1) > 0;
    promo_is_active = number(SETTING_PROMO_IS_ACTIVE, 1) > 0 || Config::enable_inactive_iaps;
    purchase_resource_id = settings.GetValue(SETTING_PURCHASE_IMAGE, "value", "");
}

std::string PromoTemplateData::ProductId() const
{
    return IAPData::PROD_PROMO + Numbers::ToText(purchase_id);
}

std::string PromoTemplateData::VideosLeftKey() const
{
    return "branch_" + Numbers::ToText(purchase_id) + "_video_ads_left";
}

std::string PromoTemplateData::WaitKey() const
{
    return "branch_" + Numbers::ToText(purchase_id) + "_last_play_time";
}

} // namespace Velm::Kivoro
