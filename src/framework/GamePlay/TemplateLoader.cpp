/*
 * Brings the resources of scenes into memory and drives the loading bar. The other load methods
 * end in `LoadResource`, which queues required resources and sets STAT_LOADING, while optional
 * ones are at most started in the background. From then on `Update` has to run in every frame,
 * because it moves the queue into a limited set of running loads and detects the end. `Init` drops
 * pending loads and earlier failures, so it comes before a branch's first load.
 */
#include "framework/GamePlay/TemplateLoader.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Threading/WorkerManager.h"
#include "data/AppData/AppData.h"
#include "data/Resources/PictureBudget.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceRelation.h"
#include "framework/GamePlay/PlayReward.h"

#include <unordered_set>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<TemplateLoader> REGISTERED("Velm.Kivoro.TemplateLoader");

} // namespace

TemplateLoader::TemplateLoader(const Symbol& art)
    : Clip(art)
    , gui_loading(RequiredChild<GuiLoading>("gui_loading"))
{
    for (const char* part : {"gui_loading", "logo_obj", "background_obj"})
        if (const Ref<DisplayObject> child = Child(part))
            child->SetVisible(false);
}

void TemplateLoader::Init()
{
    Forget();
    // A failed load clears this flag and nothing else sets it again, so later rounds also end in
    // STAT_FAILED until the next `Init`.
    all_correct = true;
    Config::resources_path = Data::branch_resouce_path + "/";
    gui_loading->SetVisible(true);
}

void TemplateLoader::Reset()
{
    Forget();
    gui_loading->SetValue(0);
    SetVisible(true);
    state = STAT_EMPTY;
}

void TemplateLoader::Forget()
{
    loading_resources.clear();
    resource_queue.clear();
    current_resource = nullptr;
    total_resources = 0;
}

void TemplateLoader::Show()
{
    SetVisible(IsLoading());
    if (!IsLoading())
        return;
    gui_loading->SetValue(0);
    gui_loading->obj->GoToAndStop(1);
    GoToAndPlay(1);
}

void TemplateLoader::LoadScene(const Ref<TemplateData>& scene, bool priority, bool required)
{
    if (!scene)
        return;
    // Reward resources are passed as required even when the caller loads the scene as optional, so
    // the loader waits for them.
    if (const Ref<AppData> app = scene->app_data.Lock(); scene->IsRewards() && app && app->rewards)
        for (const Ref<PlayReward>& reward : *app->rewards)
            LoadResource(ResourceList::GetResource(reward->res_id), priority, true);
    for (const Ref<ResourceRelation>& relation : scene->resource_relations)
        LoadResource(relation->res, priority, required);
}

void TemplateLoader::LoadResource(const Ref<Resource>& resource, bool priority, bool required)
{
    if (!resource)
        return;
    // This comes before the early return, so that a required resource is marked even if it is
    // already loaded.
    if (required)
        PictureBudget::MarkUsed(*resource);
    if (resource->state == Resource::STAT_LOADED)
        return resource->ResetAge();
    if (priority || required)
        resource->SetPriority();
    if (WorkerManager::supported)
        resource->TryLoad();
    if (required) {
        resource_queue.push_back(resource);
        state = STAT_LOADING;
    }
    total_resources = Outstanding();
}

void TemplateLoader::LoadNextScenes(int scene_id, bool priority, bool required)
{
    if (!Data::current_app)
        return;
    // Holds the ids already followed, so that a circular chain ends. From 1 in the chain 1, 2, 3,
    // 2 the method loads 2 and 3, then stops.
    std::unordered_set<int> met;
    Ref<TemplateData> scene = Data::current_app->GetTemplateById(scene_id);
    while (scene && scene->next_scene_id != 0 && met.insert(scene->next_scene_id).second) {
        scene = Data::current_app->GetTemplateById(scene->next_scene_id);
        LoadScene(scene, priority, required);
    }
}

void TemplateLoader::LoadAll(const std::vector<Ref<TemplateData>>& scenes)
{
    // Without workers `LoadResource` starts no background load, so the scenes are queued as
    // required. With workers they stay optional and don't change the state.
    const bool waits = !WorkerManager::supported;
    for (const Ref<TemplateData>& scene : scenes)
        LoadScene(scene, waits, waits);
    total_resources = Outstanding();
}

void TemplateLoader::DeleteAll(const std::vector<Ref<TemplateData>>& scenes)
{
    for (const Ref<TemplateData>& scene : scenes)
        for (const Ref<ResourceRelation>& relation : scene->resource_relations)
            if (relation->res)
                relation->res->Delete();
}

void TemplateLoader::Update(double)
{
    if (WorkerManager::initialized)
        WorkerManager::Update();
    if (state == STAT_LOADING)
        UpdateProgress();
    else if (state == STAT_COMPLETED)
        Trickle();
}

void TemplateLoader::UpdateProgress()
{
    // `TryLoad` has been called on each entry, so STAT_EMPTY here means a failed load. It is
    // dropped like a finished one and can't hold up the rest.
    std::erase_if(loading_resources, [&](const Ref<Resource>& resource) {
        if (resource->state == Resource::STAT_EMPTY) {
            all_correct = false;
            ErrorLog::Trace("TemplateLoader.UpdateProgress() Resource.STAT_EMPTY " +
                                std::to_string(resource->id),
                            ErrorLog::INFORMATION);
        }
        return resource->state != Resource::STAT_LOADING;
    });
    while (loading_resources.size() < RESOURCE_LIMIT && !resource_queue.empty()) {
        loading_resources.push_back(resource_queue.front());
        resource_queue.pop_front();
        loading_resources.back()->TryLoad();
    }
    // Of 40 pending loads 32 start and 8 wait. Once 10 have finished, those 8 move up, 30 of 40
    // are outstanding and the bar shows 0.25.
    if (IsVisible() && total_resources > 0)
        gui_loading->SetValue(1 - double(Outstanding()) / double(total_resources));
    // The loop above has just refilled the list, so an empty list means that the queue is empty
    // too.
    if (loading_resources.empty()) {
        state = all_correct ? STAT_COMPLETED : STAT_FAILED;
        SetVisible(false);
    }
}

void TemplateLoader::Trickle()
{
    if (current_resource && current_resource->state != Resource::STAT_LOADING)
        current_resource = nullptr;
    if (current_resource || resource_queue.empty())
        return;
    current_resource = resource_queue.front();
    resource_queue.pop_front();
    if (current_resource->state == Resource::STAT_EMPTY)
        current_resource->TryLoad();
}

} // namespace Velm::Kivoro
