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
/// It waits for required loads alone. Others only keep a loaded resource young and mark one that isn't.
class TemplateLoader : public Runtime::Clip
{
public:
    enum
    {
        STAT_EMPTY, // nothing was required yet
        STAT_LOADING,
        STAT_COMPLETED,
        STAT_FAILED // done, and some load since `Init` has failed
    };
    static constexpr size_t RESOURCE_LIMIT = 32; // loads at once

    explicit TemplateLoader(const Runtime::Symbol& art);

    void Init(); // for the branch that opens
    void Show(); // only while it loads

    void LoadScene(const Runtime::Ref<TemplateData>& scene, bool priority, bool required);
    void LoadResource(const Runtime::Ref<Resource>& resource, bool priority, bool required);
    void LoadNextScenes(int scene_id, bool priority = false, bool required = false); // the chain after it
    void LoadAll(const std::vector<Runtime::Ref<TemplateData>>& scenes);

    void Update(double dt);
    bool IsLoading() const { return state == STAT_LOADING; }

    void Reset();                                                                 // as new, and shown
    static void DeleteAll(const std::vector<Runtime::Ref<TemplateData>>& scenes); // unloads their resources

    int state = STAT_EMPTY;
    const Runtime::Ref<GuiLoading> gui_loading;

private:
    void UpdateProgress();
    void Trickle();
    void Forget();
    size_t Outstanding() const { return loading_resources.size() + resource_queue.size(); }

    std::vector<Runtime::Ref<Resource>> loading_resources;
    std::deque<Runtime::Ref<Resource>> resource_queue;
    Runtime::Ref<Resource> current_resource; // the one that trickles
    size_t total_resources = 0;              // outstanding when the last one was added: the whole bar
    bool all_correct = true;
};

} // namespace Velm::Kivoro
