/*
 * Takes the game window from one scene to the next. `Open` creates the sequence that the choosing
 * and connecting methods rely on, so it has to run first. Choosing only sets the window's
 * `template_current`, and loading it is a separate step. A scene that has been made must be stored
 * as the window's `game` before it is put on stage and connected, since both steps read it from
 * there. Home button conditions pile up from scene to scene until a map clears them.
 */
#include "framework/GamePlay/SceneRoad.h"

#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/Threading/WorkerManager.h"
#include "data/Resources/PictureBudget.h"
#include "data/Resources/ResourceList.h"
#include "framework/BranchMap/MapScene.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "telemetry/ABTesting/ABTesting.h"
#include "telemetry/GoogleAnalytics.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/base/Text.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

std::string PageLabel(const TemplateData& scene)
{
    const std::string label = scene.title + " id:" + std::to_string(scene.scene_id);
    // The first match wins. A map titled Farm with id 12 gives "/Map (Farm id:12)", and a scene of
    // no special kind gives "/Farm id:12".
    const char* kind = scene.IsStart()   ? "Start"
                       : scene.IsAbout() ? "About"
                       : scene.IsMap()   ? "Map"
                       : scene.IsEnd()   ? "End"
                                         : nullptr;
    return kind ? std::string("/") + kind + " (" + label + ")" : "/" + label;
}

bool IsBlank(const Value& value)
{
    return value.IsNone() || value == false || value == 0 || value == "" || std::isnan(value.Real());
}

std::string TextOf(const Value& value)
{
    // Nested lists are flattened, so a list of 1 and a list of 2 and 3 becomes "1,2,3".
    if (!value.IsList())
        return value.ToText();
    std::vector<std::string> items;
    for (const Value& item : value.Items())
        items.push_back(TextOf(item));
    return Text::Join(items, ",");
}

std::string Snapshot(const Value& store)
{
    std::string text;
    // Secret keys are left out because this text ends up in the scene's tracking string.
    for (const auto& [key, value] : store.Entries())
        if (!IsBlank(value) && !SavedData::IsSecret(key))
            text += key + ":" + TextOf(value) + ";";
    return text;
}

/// Loads a button's picture and sounds.
void LoadArt(const Xml& button, TemplateLoader& loader)
{
    loader.LoadResource(ResourceList::GetResource(button.Child("img_id").Text()), true, true);
    for (const Xml& setting : button.Child("settings").Children("setting"))
        for (const Xml& item : setting.Children("item"))
            if (item.Attribute("name") == "sound_res")
                loader.LoadResource(ResourceList::GetResource(item.Attribute("value")), true, true);
}

} // namespace

SceneRoad::SceneRoad(GamePlay& window)
    : window(window)
{
}

void SceneRoad::Open()
{
    TemplateSequence::SetPreviousSceneLinks(*window.app_data);
    template_sequence = Make<TemplateSequence>(window.app_data, window.template_data);
    window.template_current = template_sequence->GetNext();
    LoadForward();
    // Often only the start scene lists the branch's own coin and the art of its buttons, and play begins
    // after that scene.
    window.template_loader->LoadResource(window.app_data->coin_res, true, true);
    for (const Xml& button : window.app_data->buttons_data.Children("object"))
        LoadArt(button, *window.template_loader);
    window.template_loader->Show();
    ApplyResourceTest();
}

void SceneRoad::ApplyResourceTest()
{
    // Variant 1 switches off the ageing of resources, and variants 2 to 4 set the age limit: 3
    // picks index 1, which is 10 scene starts. Any other id, or no variant, leaves both as they
    // are.
    const Ref<ABTestVariant> variant = ABTesting::GetVariant(ABTesting::TEST_RES_OPT);
    const int id = variant ? variant->variant_id : 0;
    if (id == 1)
        Config::memory_optimisation = false;
    else if (id >= 2 && id <= 4)
        resource_retirement_age = std::array{5, 10, 15}[id - 2];
}

void SceneRoad::Announce(const TemplateData& data)
{
    const std::string id = std::to_string(data.scene_id);
    const std::string title = data.settings->GetValue("scene_title", "value", id);
    // The default covers a missing title and this check an empty one, so the id stands in for
    // both.
    Data::current_scene_title = title.empty() ? id : title;
    // Saved now, so that objects that depend on the last visited scene already see this visit.
    SavedData::Set("change_frame_scene_id_" + id, id + "," + Numbers::ToText(Data::GetTime()));
    if (Data::app_analytics)
        Data::app_analytics->TrackPageview(PageLabel(data));
}

Ref<TemplatePlay> SceneRoad::MakeScene(const Ref<TemplateData>& data)
{
    Ref<TemplatePlay> scene = TemplatePlayInitializer::Init(data);
    XorRandom::SetSeed(Random::Next() * std::numeric_limits<int32_t>::max());
    // The scene is tested first, so a failed creation does not use up the flag, and the next scene
    // that is made still counts as the first.
    if (scene && std::exchange(first_time_scene_opened, false)) {
        scene->first_time_scene_opened = true;
        scene->saved_data_tracking_string = TrackSavedData();
    }
    return scene;
}

std::string SceneRoad::TrackSavedData()
{
    const std::string text = Snapshot(SavedData::GetAll()) + "|" + Snapshot(SavedData::GetGlobalAll());
    // A lone separator means that both stores had nothing to report.
    return text == "|" ? "" : text;
}

void SceneRoad::PutOnStage(const Ref<TemplateData>& data)
{
    ErrorLog::Trace("GamePlay.StartGame scene ID: " + std::to_string(data->scene_id) +
                    ", template: " + std::to_string(data->template_number));
    StatsTrackerV2::TrackStartScene(data->scene_id);

    const Ref<TemplatePlay> scene = window.game;
    // These are set before `Init` so that the scene can already use them while it initialises.
    scene->gui_coins = window.gui_coins;
    scene->gui_waiting = window.gui_waiting;
    scene->Init(data);
    scene->gameplay_buttons = window.controls.buttons;

    // This also removes an overlay that is still above the old scene.
    window.game_cont->RemoveAll();
    window.game_cont->Add(scene);
    window.Child("backdrop")->SetVisible(false); // it is for the time before the first scene
    AdServices::gui_waiting = window.gui_waiting;
    AdServices::btn_waiting_close = window.controls.btn_waiting_close;
    if (Config::memory_optimisation)
        AgeResources();
}

void SceneRoad::AgeResources() const
{
    // Runs once per scene start, so age is counted in scenes, not in time. A loaded resource that
    // is not retired now grows one older, and empty ones are skipped.
    for (const Ref<Resource>& resource : ResourceList::resources)
        if (resource && resource->state != Resource::STAT_EMPTY && !resource->Retire(resource_retirement_age))
            resource->resource_age++;
}

void SceneRoad::Connect(const TemplateData& data)
{
    TemplatePlay& scene = *window.game;
    // This comes before the conditions are merged below, so a map starts a new collection with its
    // own conditions.
    if (data.IsMap())
        ConnectMap();
    else
        ConnectRandomBranch();
    // The scene's own target has priority; 0 means that it has none, and the branch's target is
    // used.
    if (scene.override_home_button == 0)
        scene.override_home_button = template_sequence->override_branches_home_button;
    if (scene.next_scene != 0)
        window.template_loader->LoadScene(window.app_data->GetTemplateById(scene.next_scene), true, false);

    std::vector<std::string>& conditions = override_home_button_with_condition;
    // Empty and repeated conditions are dropped and the order is kept. If one scene brings A and
    // the next brings A and B, the second ends up with A, B, and so does a third that brings none.
    for (const std::string& condition : scene.override_home_button_with_condition)
        if (!condition.empty() && std::ranges::find(conditions, condition) == conditions.end())
            conditions.push_back(condition);
    scene.override_home_button_with_condition = conditions;

    window.soundtracksList->Merge(scene);
    window.soundtracksList->PlaySoundtrack(scene);
    scene.soundtracksList = window.soundtracksList;
}

void SceneRoad::ConnectMap()
{
    // Cleared before the cast, so the collection starts again even if the scene is not a
    // `MapScene`.
    override_home_button_with_condition.clear();
    const Ref<MapScene> map = window.game.As<MapScene>();
    if (!map)
        return;
    if (map->btn_home)
        window.controls.CopyHomeButton(map->template_data->buttons_data, *map->btn_home);
    // The player may open any of these links next, so the scenes behind them are requested early.
    for (const Ref<Template25PlayButton>& link : map->links)
        window.template_loader->LoadScene(window.app_data->GetTemplateById(link->branch_data.link_scene_id),
                                          false, false);
}

/// Scenes chosen by a random map use that map's buttons.
void SceneRoad::ConnectRandomBranch()
{
    // Taking the map out of the sequence makes its buttons apply once, to the scene just picked,
    // and they are not set up again at the next scene.
    const Ref<TemplateData> map = std::exchange(template_sequence->random_branch_template, nullptr);
    if (map && map->buttons_data)
        window.controls.InitButtons(map->buttons_data);
}

/// A redirect to the maker's other games is not a scene. They open over the scene that the home button leads
/// to.
void SceneRoad::ChooseNext(const TemplatePlay& asking)
{
    // A later target is tried only if the one before it was the redirect to other games. If
    // `redirect_to_scene` is that redirect and the home button leads to 12, the first pass sets
    // the flag and the second asks for 12. An ordinary redirect, even 0, ends the loop at once.
    for (const int redirect : {asking.redirect_to_scene, asking.override_home_button, 0}) {
        window.template_current = template_sequence->GetNext(asking.next_scene, redirect, asking.go_to_link);
        if (redirect != PlayObj::LINK_MORE_APPS_ID)
            return;
        window.services->show_more_apps_on_start = true;
    }
}

void SceneRoad::ChooseExit()
{
    const TemplatePlay& scene = *window.game;
    // Once connected, the scene's conditions include those inherited since the last map, so they
    // affect the exit too.
    window.template_current =
        template_sequence->Exit(true, scene.override_home_button, scene.override_home_button_with_condition);
}

void SceneRoad::ChooseByArrow(bool forward)
{
    ErrorLog::Trace(forward ? "GamePlay.Update 9." : "GamePlay.Update 8.", ErrorLog::BREADCRUMB);
    window.template_current = forward ? template_sequence->GoForward() : template_sequence->GoBackward();
}

void SceneRoad::StopScene()
{
    if (!window.game)
        return;
    // Work is kept while the scene is still running; stopping it first could lose what the child
    // has made or earned.
    window.KeepWork();
    window.game->Stop();
    window.game->ForceStopObjectSounds();
}

void SceneRoad::GetReusableObjects()
{
    TemplatePlay& scene = *window.game;
    // Both the branch and the ending scene must allow reuse; otherwise nothing is offered.
    if (!window.app_data->reuse_objects || !scene.reuse_objects)
        return;
    GamePlay::reusable_objects = scene.objects;
    // An object may itself have come from an earlier scene, so its old mark is cleared before the
    // next scene makes its choice.
    for (const Ref<PlayObj>& object : scene.objects)
        object->is_reused = false;
    scene.update_non_reusables = false;
    GamePlay::background_res = scene.bg_res;
    GamePlay::background_obj = scene.bg_img;
}

void SceneRoad::LoadForward()
{
    // Choosing may have found no further scene, and then there is nothing to load.
    if (!window.template_current)
        return;
    PictureBudget::BeginScene();
    window.template_loader->LoadScene(window.template_current, true, true);
    // Scenes further ahead are loaded early only where workers are supported; elsewhere just the
    // chosen scene is requested here.
    if (WorkerManager::supported)
        window.template_loader->LoadNextScenes(window.template_current->scene_id);
}

} // namespace Velm::Kivoro
