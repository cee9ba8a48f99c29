#pragma once

#include "data/AppData/TemplateData.h"
#include "data/Resources/Resource.h"
#include "framework/Intro/GuiLoading.h"

#include <deque>
#include <vector>

namespace Velm::Kivoro
{

/// Loads what a scene needs before it starts, and shows the loading bar meanwhile.
///
///     loader->LoadScene(scene, true, true);
///     loader->Show();
///     ... // `Update` in every frame, while it `IsLoading`
///
/// The loader waits only for `required` resources. For the others it resets the age of those that are loaded,
/// and starts a background load if workers are supported.
class TemplateLoader : public Runtime::Clip
{
public:
    enum
    {
        STAT_EMPTY, // nothing has been required yet
        STAT_LOADING,
        STAT_COMPLETED,
        STAT_FAILED // finished, but at least one load has failed since `Init`
    };
    static constexpr size_t RESOURCE_LIMIT = 32; // simultaneous loads

    explicit TemplateLoader(const Runtime::Symbol& art);

    void Init(); // call when a branch opens
    void Show(); // shows the loading bar if something is loading, otherwise hides it

    void LoadScene(const Runtime::Ref<TemplateData>& scene, bool priority, bool required);
    void LoadResource(const Runtime::Ref<Resource>& resource, bool priority, bool required);
    /// Loads the scenes that follow `scene_id` on its chain.
    void LoadNextScenes(int scene_id, bool priority = false, bool required = false);
    void LoadAll(const std::vector<Runtime::Ref<TemplateData>>& scenes);

    void Update(double dt);
    bool IsLoading() const { return state == STAT_LOADING; }

    /// Forgets all pending loads and shows an empty bar.
    void Reset();
    /// Unloads the resources of these scenes.
    static void DeleteAll(const std::vector<Runtime::Ref<TemplateData>>& scenes);

    int state = STAT_EMPTY;
    const Runtime::Ref<GuiLoading> gui_loading;

private:
    void UpdateProgress();
    void Trickle();
    void Forget();
    size_t Outstanding() const { return loading_resources.size() + resource_queue.size(); }

    std::vector<Runtime::Ref<Resource>> loading_resources;
    std::deque<Runtime::Ref<Resource>> resource_queue;
    Runtime::Ref<Resource> current_resource; // the resource that `Trickle` is loading
    size_t total_resources = 0;              // pending loads when the last one was added; 100% of the bar
    bool all_correct = true;
};

} // namespace Velm::Kivoro
