// One frame of each runner with 40 objects on its road. Beside it, as many bare bitmaps that move.

#include "ProcessorTime.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Runner/LaneRunner.h"
#include "templates/Template26/Template26Play.h"
#include "templates/Template50/Template50Play.h"

#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr size_t OBJECTS = 40;
constexpr int FRAMES = 3000;
constexpr double DT = 1.0 / 60;

std::string Setting(const std::string& keyword, const std::string& item, const std::string& value)
{
    // The strings go in as they are, so they must hold no quote or other XML markup.
    return "<setting keyword='" + keyword + "'><item name='" + item + "' value='" + value + "'/></setting>";
}

std::string Element(const std::string& type, int y, const std::string& settings)
{
    return "<object><type>" + type + "</type><img_id>res1</img_id><pos_x>100</pos_x><pos_y>" +
           std::to_string(y) + "</pos_y><settings>" + settings + "</settings></object>";
}

// Holds the offscreen application and the app data that the scenes need, and sets the global
// Data::current_app for as long as it lives. Only one should exist at a time, since the destructor
// clears that global and the resource list for everyone.
struct Hub
{
    Hub()
    {
        ApplicationSettings settings;
        settings.application_folder = Files::Join(Device::ProgramFolder(), "app");
        settings.storage_folder = std::filesystem::temp_directory_path();
        settings.offscreen = settings.simulated_clock = settings.silent = true;
        application = Make<Application>(settings);
        Data::current_app = app = Make<AppData>();
    }
    // This body runs before the members are destroyed, so the resources go while the application
    // still exists, and the global is reset before app lets go of its data.
    ~Hub()
    {
        ResourceList::Destroy();
        Data::current_app = nullptr;
    }

    /// Its objects are animated. Its player is tested against them, but stands where none hits it.
    Ref<TemplatePlay> NewScene(int kind) const
    {
        const std::string animated = Setting("idle_ani", "keyword", "pulsate") +
                                     Setting("disappear_ani", "keyword", "fade_out") +
                                     Setting("speed", "value", "20");
        const auto data = Make<TemplateData>(Xml::Read(
            "<template_data><template>" + std::to_string(kind) +
            "</template><resources><resource "
            "id='1'>picture.png</resource></resources><background>res1</background>"
            "<settings>" +
            Setting("game_time", "value", "1000") + "</settings><objects>" + Element("player", 700, "") +
            Element("gameplay_obj", 300, animated) + "</objects></template_data>"));
        data->app_data = app;
        // Resource 1, which the XML names picture.png, gets a plain picture here, before the scene
        // whose objects show it is made.
        ResourceList::GetResource(1)->SetBitmapData(Make<Picture>(48, 48, 0xFF3060C0));
        const Ref<TemplatePlay> scene = TemplatePlayInitializer::Init(data);
        application->GetStage()->Add(scene);
        scene->Init(data);
        return scene;
    }

    Ref<Application> application;
    Ref<AppData> app;
};

template <class Step>
void Measure(benchmark::State& state, Step step)
{
    std::vector<double> times;
    for (auto _ : state) {
        const double start = ProcessorMilliseconds();
        step();
        // Part of the timed work, so objects that a step drops are paid for in the same step.
        DisplayObject::FreeReleased();
        times.push_back(ProcessorMilliseconds() - start);
    }
    std::ranges::sort(times);
    state.counters["p99_ms"] = times[times.size() * 99 / 100];
}

template <class Kind, int NUMBER>
void UpdateRunner(benchmark::State& state)
{
    const Hub hub;
    const Ref<Kind> scene = hub.NewScene(NUMBER).As<Kind>();
    // The template puts the player at x 100; this moves it away once Init has run.
    scene->player->transf->SetPos(-900, 700);
    const auto step = [&] {
        // Set anew before each update: 0 lets the spawner add an object while there are fewer than
        // 40, and 1 holds it back once the road is full. Objects that leave are thus replaced
        // during the measurement too.
        scene->spawner.road_obj_time = scene->road_objects.size() < OBJECTS ? 0 : 1;
        scene->Update(DT);
    };
    // Fills the road untimed. The limit of 3000 frames ends the loop even if 40 objects are never
    // reached, and the counter at the end shows how many there were.
    for (int frame = 0; frame < FRAMES && scene->road_objects.size() < OBJECTS; frame++)
        step();
    Measure(state, step);
    state.counters["objects"] = double(scene->road_objects.size());
}
BENCHMARK(UpdateRunner<LaneRunner, 24>)->Unit(benchmark::kMillisecond)->Iterations(FRAMES);
BENCHMARK(UpdateRunner<LaneRunner, 29>)->Unit(benchmark::kMillisecond)->Iterations(FRAMES);
BENCHMARK(UpdateRunner<Template26Play, 26>)->Unit(benchmark::kMillisecond)->Iterations(FRAMES);
BENCHMARK(UpdateRunner<Template50Play, 50>)->Unit(benchmark::kMillisecond)->Iterations(FRAMES);

void UpdateRunnerOfBareBitmaps(benchmark::State& state)
{
    const Hub hub;
    const Ref<Container> layer = hub.NewScene(24)->hint_cont;
    for (size_t i = 0; i < OBJECTS; i++)
        layer->Add(ResourceList::GetResource(1)->GetBitmap());
    // The scene itself is not updated here: a step only moves the children of its layer by 1, so
    // no spawning or hit test is in the time.
    Measure(state, [&] {
        for (const Ref<DisplayObject>& bitmap : layer->Children())
            bitmap->SetX(bitmap->X() - 1);
    });
}
BENCHMARK(UpdateRunnerOfBareBitmaps)->Unit(benchmark::kMillisecond)->Iterations(FRAMES);

} // namespace
