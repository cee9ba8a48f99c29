// Reading the document of a large branch: 2 MB, 150 scenes, 3,000 objects.

#include "ProjectFile.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/Resources/ResourceList.h"
#include "framework/Locks/SceneLockManager.h"

#include <benchmark/benchmark.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr int SCENES = 150, OBJECTS = 20; // in each

/// The sample's header, and its fullest scene again and again, each with more objects and pictures.
std::string LargeDocument()
{
    const Xml document = Xml::Read(Files::ReadText(ProjectFile("tests/fixtures/branch/app_data.xml")));
    Xml app = document.Child("app_data");
    const std::vector<Xml> samples = app.Children("template_data");
    for (size_t i = 1; i < samples.size(); i++)
        app.Remove(samples[i]);
    for (int i = 1; i < SCENES; i++) {
        const Xml scene = samples[1].Copy();
        scene.Child("scene_id").SetText(std::to_string(10 + i));
        scene.Child("next_scene_id").SetText(std::to_string(11 + i));
        for (Xml resource : scene.Child("resources").Children())
            resource.SetAttribute("id", std::to_string(i) + resource.Attribute("id"));
        const std::vector<Xml> objects = scene.Child("objects").Children();
        for (size_t j = objects.size(); j < OBJECTS + (i <= 17); j++) // the start has 17 too few
            scene.Child("objects").Add(objects[j % 3 == 0]);
        app.Add(scene);
    }
    return document.ToText();
}

/// The peer: the XML reader alone.
void ParseDocument(benchmark::State& state)
{
    const std::string text = LargeDocument();
    for (auto _ : state)
        benchmark::DoNotOptimize(Xml::Read(text));
    state.counters["megabytes"] = double(text.size()) / 1e6;
}
BENCHMARK(ParseDocument)->Unit(benchmark::kMillisecond);

/// From the text to a branch that knows who waits for which scene, and freed again.
void ReadDocument(benchmark::State& state)
{
    const std::string text = LargeDocument();
    SetLogHook([](std::string_view) {});
    for (auto _ : state) {
        Data::current_app = Make<AppData>();
        Data::current_app->InitWithXML(Xml::Read(text));
        SceneLockManager::Init(Data::current_app);
        if (Data::current_app->templates.size() != SCENES)
            state.SkipWithError("scenes are missing");
        Data::current_app = nullptr;
        ResourceList::Destroy();
    }
    SetLogHook(nullptr);
}
BENCHMARK(ReadDocument)->Unit(benchmark::kMillisecond);

} // namespace
