#include "framework/Locks/PromoTemplateData.h"

#include "data/AppData/AppData.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PromoTemplateData::PromoTemplateData(const Ref<TemplateData>& scene)
{
    if (!scene)
        return;
    if (scene->HasData())
        scene->InitSettingsFromXML();
    const Ref<SettingDataList>& settings = scene->settings;
    if (!settings) {
        Log("PromoTemplateData settings is null");
        return;
    }
    const auto is_on = [&settings](const char* keyword) { return settings->GetInt(keyword, "value", 0) > 0; };
    const Ref<AppData> app = scene->app_data.Lock();
    unlock_with_coins = is_on("unlock_with_coins") && app && app->coins_enabled;
    unlock_with_video_ads = is_on("unlock_with_ads");
    locked_with_time = is_on("lock_with_time");
}

} // namespace Velm::Kivoro
