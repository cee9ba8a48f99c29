// A crowded scene: building it, and one beat of it. Beside each, the same pictures as bare bitmaps.

#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "framework/Scene/TemplatePlay.h"

#include "runtime/device/Device.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <filesystem>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

// With 30 pictures for 150 objects, five objects share each picture.
constexpr int OBJECTS = 150, PICTURES = 30, SPARKLING = 10;
constexpr double DT = 1.0 / 60;

// Names and values go into the text unescaped, so they must not contain an apostrophe, an
// ampersand or a less-than sign.
std::string Setting(const std::string& keyword, const std::vector<std::pair<std::string, std::string>>& items)
{
    std::string text = "<setting keyword='" + keyword + "'>";
    for (const auto& [name, value] : items)
        text += "<item name='" + name + "' value='" + value + "'/>";
    return text + "</setting>";
}

/// Every object appears, idles for ever, answers a click and is linked to the next one; some sparkle.
std::string ObjectElement(int number)
{
    const auto animation = [](const char* field, const char* kind, const char* repeat) {
        return Setting(field, {{"keyword", kind}, {"speed", "3"}, {"repeat", repeat}, {"amount", "20"}});
    };
    std::string settings = Setting("obj_id", {{"value", "thing" + std::to_string(number)}}) +
                           Setting("objects_links", {{"value", "thing" + std::to_string(number + 1)}}) +
                           animation("appear_ani", "fade", "1") + animation("idle_ani", "swing", "0") +
                           animation("click_ani", "swing", "1") + animation("disappear_ani", "fade", "1") +
                           Setting("visual_effect", {{"keyword", "sparkle"}, {"amount", "50"}});
    if (number < SPARKLING)
        settings += Setting("idle_visual_effect", {{"keyword", "bubble"}, {"amount", "50"}});
    // Fifteen objects stand in a row, and the pictures repeat after thirty. Object 37 gets res8
    // and stands in column 7 of row 2, at 40 + 7 * 66 = 502 and 40 + 2 * 74 = 188.
    return "<object><type>image</type><img_id>res" + std::to_string(1 + number % PICTURES) +
           "</img_id><pos_x>" + std::to_string(40 + number % 15 * 66) + "</pos_x><pos_y>" +
           std::to_string(40 + number / 15 * 74) + "</pos_y><settings>" + settings + "</settings></object>";
}

// What both kinds of benchmark share: the application, and one scene's data from which scenes or
// bare bitmaps can be made again and again. It sets and clears `Data::current_app` and the
// resource list, which belong to the whole program, so there must be just one at a time.
struct Crowd
{
    Crowd()
    {
        ApplicationSettings settings;
        settings.application_folder = Files::Join(Device::ProgramFolder(), "app");
        settings.storage_folder = std::filesystem::temp_directory_path();
        settings.offscreen = settings.simulated_clock = settings.silent = true;
        application = Make<Application>(settings);
        Data::current_app = app = Make<AppData>();
        app->visual_effects_enabled = true;

        std::string resources, objects;
        for (int id = 1; id <= PICTURES; id++)
            resources += "<resource id='" + std::to_string(id) + "'>picture.png</resource>";
        for (int number = 0; number < OBJECTS; number++)
            objects += ObjectElement(number);
        // The ids in `resources` run from 1 to 30, the same range as the `res` names that the
        // objects use.
        data = Make<TemplateData>(Xml::Read("<template_data><template>22</template><resources>" + resources +
                                            "</resources><background>res1</background><objects>" + objects +
                                            "</objects></template_data>"));
        // The scene's data is read here by itself and not as part of an app's document, so the
        // link to the app is set by hand.
        data->app_data = app;
        // Hands over the pixels directly, an opaque square for each id, instead of asking for
        // picture.png to be loaded. The lookup comes after the document that declares the ids has
        // been read.
        for (int id = 1; id <= PICTURES; id++)
            ResourceList::GetResource(id)->SetBitmapData(Make<Picture>(128, 128, 0xFF3060C0));
    }
    ~Crowd()
    {
        // This runs before the members are released, so the application is still there when the
        // resources go.
        ResourceList::Destroy();
        Data::current_app = nullptr;
    }

    // Puts the scene on the stage before Init fills it. The stage holds it too, so a caller who
    // wants it freed has to remove it from there.
    Ref<TemplatePlay> NewScene() const
    {
        const auto scene = Make<TemplatePlay>();
        application->GetStage()->Add(scene);
        scene->Init(data);
        return scene;
    }
    // Chooses pictures by the same rule as ObjectElement, so both sides of the comparison show the
    // same ones.
    Ref<Container> NewBitmaps() const
    {
        const auto bitmaps = Make<Container>();
        application->GetStage()->Add(bitmaps);
        for (int number = 0; number < OBJECTS; number++)
            bitmaps->Add(ResourceList::GetResource(1 + number % PICTURES)->GetBitmap());
        return bitmaps;
    }

    // Members are released from the last to the first, so the application outlives the app and the
    // data.
    Ref<Application> application;
    Ref<AppData> app;
    Ref<TemplateData> data;
};

/// The time includes freeing it.
void BuildScene(benchmark::State& state)
{
    const Crowd crowd;
    for (auto _ : state) {
        // The reference that NewScene returns ends with this statement. FreeReleased comes after
        // it, when neither the stage nor this loop holds the scene, and puts the cost of freeing
        // into the same iteration.
        crowd.NewScene()->RemoveFromParent();
        DisplayObject::FreeReleased();
    }
}
BENCHMARK(BuildScene)->Unit(benchmark::kMillisecond);

void BuildSceneOfBareBitmaps(benchmark::State& state)
{
    const Crowd crowd;
    for (auto _ : state) {
        crowd.NewBitmaps()->RemoveFromParent();
        DisplayObject::FreeReleased();
    }
}
BENCHMARK(BuildSceneOfBareBitmaps)->Unit(benchmark::kMillisecond);

void UpdateScene(benchmark::State& state)
{
    const Crowd crowd;
    const Ref<TemplatePlay> scene = crowd.NewScene();
    for (auto _ : state) {
        // These steps are called one by one in place of the application's beat, so drawing stays
        // out of the measured time.
        Clip::AdvanceAll();
        scene->Update(DT);
        DisplayObject::FreeReleased();
    }
    state.counters["objects"] = double(scene->objects.size());
    // Taken after the last beat. If it falls far below `objects`, the benchmark is measuring a
    // scene at rest.
    state.counters["moving"] = double(std::ranges::count_if(
        scene->objects, [](const Ref<PlayObj>& object) { return object->animator->HasPlaying(); }));
    state.counters["shown"] = scene->obj_cont->Count();
}
BENCHMARK(UpdateScene)->Unit(benchmark::kMillisecond);

void UpdateSceneOfBareBitmaps(benchmark::State& state)
{
    const Crowd crowd;
    const Ref<Container> bitmaps = crowd.NewBitmaps();
    double time = 0;
    // The time moves on for each bitmap, not for each beat, so every one gets an angle of its own
    // between -20 and 20. One beat of 150 bitmaps adds 2.5 to it.
    for (auto _ : state)
        for (const Ref<DisplayObject>& bitmap : bitmaps->Children())
            bitmap->SetRotation(20 * std::sin(time += DT));
}
BENCHMARK(UpdateSceneOfBareBitmaps)->Unit(benchmark::kMillisecond);

} // namespace
