// Reads any text as a branch's document, and asks of it what the hub asks when a branch opens. Start it from
// the sample: fuzz_documents NEW_CORPUS_FOLDER tests/fixtures/branch

#include "core/Data.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/SceneLockManager.h"

#include <cstdlib>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

void ReadObjects(const TemplateData& scene)
{
    for (const Xml& object : scene.data.Child("objects").Children("object")) {
        const auto settings = Make<SettingDataList>();
        settings->InitWithXML(object.Child("settings"));
        settings->GetChangeFrame(SettingData::CHANGE_FRAME);
        settings->GetChangeFrame("change_frame_new");
        settings->GetXML(false);
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const bool quiet = (SetLogHook([](std::string_view) {}), true);
    (void)quiet;

    const Ref<AppData> app = Data::current_app = Make<AppData>();
    app->InitWithXML(Xml::TryRead({reinterpret_cast<const char*>(data), size})); // must not throw
    SceneLockManager::Init(app);
    IAPList::Init(app);
    for (const Ref<TemplateData>& scene : app->templates) {
        if (scene->scene_id == 0 || !app->GetTemplateById(scene->scene_id) || !app->template_shop)
            std::abort();
        scene->InitSettingsFromXML();
        ReadObjects(*scene);
        SceneLockManager::CheckScene(scene);
    }
    app->GetLocksByLevel();
    app->GetRewardCountByExp();
    app->GetItemById("carrot");
    app->FindUsedTemplates();

    IAPList::Destroy();
    SceneLockManager::ResetShowUnlockSettingsArray();
    ResourceList::Destroy();
    Data::current_app = nullptr;
    return 0;
}
