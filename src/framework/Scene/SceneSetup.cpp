/*
 * Brings a scene's common fields to a known state and then fills them from the document's
 * settings, in two steps around the building of the objects. Begin clears what an earlier document
 * left, creates the button list and the hint, and reads which scenes to redirect to. ReadSettings
 * works on `scene.settings`, which Begin assigns, so it can't run first.
 */
#include "framework/Scene/SceneSetup.h"

#include "ads/Ads/BannerManager.h"
#include "data/AppData/AppData.h"
#include "data/ObjectAlign.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/Scene/SceneVideo.h"
#include "framework/Scene/StatusOffer.h"
#include "framework/Scene/TemplatePlay.h"

#include "runtime/base/Text.h"

namespace Velm::Kivoro::SceneSetup
{

using namespace Runtime;

namespace
{

// A missing setting is decoded from "0", as if the document had said 0.
int SceneIn(const SettingDataList& settings, const char* keyword)
{
    return TemplateData::DecodeSceneID(settings.GetValue(keyword, "value", "0"));
}

} // namespace

void Begin(TemplatePlay& scene, const Ref<TemplateData>& data)
{
    GuiStatusBar::ResetPlayer();
    scene.soundtrackList.clear();
    scene.objects.clear();
    scene.state = TemplatePlay::STAT_ENABLED;
    scene.template_data = data;
    scene.effects->effects_enabled = data->app_data.Lock()->visual_effects_enabled;
    scene.click_sound = nullptr;
    scene.correct_actions = scene.wrong_actions = 0;
    scene.next_scene = data->next_scene_id;
    scene.banner_manager = Make<BannerManager>();
    scene.offer.TakeBars();

    if (scene.btn_next) {
        scene.btn_next->SetVisible(false);
        scene.btn_next->alignment = ObjectAlign::ALIGN_RIGHT;
    }
    scene.video.AddButton();
    scene.buttons = Make<PlayButtonList>(scene);

    // The settings must be initialized before the scene takes them over, because the reads below
    // go through `scene.settings`.
    data->InitSettingsFromXML();
    scene.settings = data->settings;
    scene.redirect_to_scene = SceneIn(*scene.settings, "redirect_to_scene");
    scene.override_home_button = SceneIn(*scene.settings, "override_home_button");
    // The value is a list split at semicolons, so "3;7" gives "3" and "7". A missing setting gives
    // the single entry "0", not an empty list.
    scene.override_home_button_with_condition =
        Text::Split(scene.settings->GetValue("override_home_button_with_condition", "value", "0"), ";");

    scene.hint = Make<Hint>(scene.objects);
    scene.hint->objCont = scene.hint_cont;
    scene.hint->Init();
}

void ReadSettings(TemplatePlay& scene)
{
    SettingDataList& settings = *scene.settings;
    // The scene's present value serves as the default, so a document without this setting leaves
    // it as it was.
    scene.next_button = settings.GetInt("next_button", "value", scene.next_button) > 0;

    // A setting that yields no sound is skipped. Each track goes into both lists.
    for (const Ref<SettingData>& setting : settings.GetSettingDataVector("sound_track"))
        if (const Ref<PlaySound> track = ResourceUtils::GetSoundFromSetting(setting)) {
            track->end_check = false; // it loops, so nothing can wait for its end
            scene.soundtrackList.push_back(track);
            scene.sounds.push_back(track);
        }
    // These two are added without the null test that the tracks get, so code that walks `sounds`
    // must allow for null.
    scene.sounds.push_back(scene.intro_sound = ResourceUtils::GetSoundFromSetting(settings.Get("sound")));
    scene.sounds.push_back(scene.completed_sound =
                               ResourceUtils::GetSoundFromSetting(settings.Get("completed_sound"), "", true));

    // The setting can turn banners off but not back on: if the flag is already false, it stays
    // false. `can_show_ad` below is set afresh instead.
    scene.can_show_banner_ad = scene.can_show_banner_ad && settings.GetInt("show_banner_ad", "value", 1) > 0;
    scene.can_show_ad = settings.GetInt("show_ad_after_scene", "value", 1) > 0;
    scene.setting_show_home_button = settings.IsOn("show_home_button", true);
    scene.scene_link_on_failure = SceneIn(settings, "scene_link_on_failure");
    scene.scene_link_on_pop_up_continue = SceneIn(settings, "scene_link_on_pop_up_continue");
    scene.show_hints = settings.IsOn("show_hints", true);
    scene.price_to_continue = settings.GetInt("price_to_continue", "value", 0);
    // Begin added this button before the settings were read, so whether it stays is settled here.
    scene.video.ShowOrRemoveButton();
    scene.complete_effect = settings.Get("template_completed");
}

} // namespace Velm::Kivoro::SceneSetup
