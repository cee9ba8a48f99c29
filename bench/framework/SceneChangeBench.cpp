// The game window on its way round a few scenes.

#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "drive/Figures.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"

#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>
#include <filesystem>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr int PLAIN = 900; // a scene of nothing but its pictures
// Nothing reads this object; it is there for what its constructor does, which happens before any
// benchmark runs. Branch can then use PLAIN as the kind of its scenes.
const SceneKind<TemplatePlay> REGISTERED(PLAIN);

constexpr int SCENES = 4, OBJECTS = 30, FIRST_ID = 11;
// The settling changes are part of the 200, which leaves 180 to be measured.
constexpr int SETTLING_CHANGES = 20, CHANGES = 200;
constexpr double BEAT = 1.0 / 60;

// Time of the calling thread alone: sleeping and the work of other threads don't count.
double ProcessorSeconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// `allocated` is in megabytes.
double HeapKilobytes()
{
    return Drive::Memory::Now().allocated * 1024;
}

// The result stands for the element inside `app`, so what a caller adds to it afterwards becomes
// part of the document.
Xml AddScene(Xml& app, int kind, int id, int next)
{
    Xml scene = app.Add("template_data");
    scene.Add("template", std::to_string(kind));
    scene.Add("scene_id", std::to_string(id));
    scene.Add("next_scene_id", std::to_string(next));
    return scene;
}

/// Writes a picture, lists it and gives the name by which the scene refers to it.
std::string AddPicture(Xml& resources, int id, int width, int height)
{
    const std::string number = std::to_string(id);
    // The largest id is 430, and 430 * 7919 is 3,405,170, which stays below the alpha byte. So
    // each picture is opaque and has a colour of its own.
    Files::Write(Data::branch_resouce_path + "/" + number + ".png",
                 Make<Picture>(width, height, 0xFF000000 | uint32_t(id * 7919))->EncodePng());
    resources.Add("resource", number + ".png").SetAttribute("id", number);
    return "res" + number;
}

/// A ring of scenes, each with a background and swinging pictures of its own.
Xml Branch()
{
    Xml app = Xml::New("app_data");
    // Scene 10 only leads into the ring, and no scene leads back to it.
    AddScene(app, 0, FIRST_ID - 1, FIRST_ID);
    for (int i = 0; i < SCENES; i++) {
        // The remainder closes the ring: 11, 12, 13, 14 and then 11 again.
        Xml scene = AddScene(app, PLAIN, FIRST_ID + i, FIRST_ID + (i + 1) % SCENES);
        Xml resources = scene.Add("resources"), objects = scene.Add("objects");
        // Each scene has a hundred ids to itself: the first has 100 for the background and 101 to
        // 130 for its objects. OBJECTS must stay below 100, or the ids of two scenes would meet.
        scene.Add("background", AddPicture(resources, 100 * (i + 1), 2732, 1536));
        for (int n = 1; n <= OBJECTS; n++) {
            Xml object = objects.Add("object");
            object.Add("type", "image");
            object.Add("img_id", AddPicture(resources, 100 * (i + 1) + n, 160, 160));
            // Six columns: object 8 stands at 100 + 2 * 160 = 420 and 100 + 1 * 120 = 220.
            object.Add("pos_x", std::to_string(100 + n % 6 * 160));
            object.Add("pos_y", std::to_string(100 + n / 6 * 120));
            object.Add(Xml::Read("<settings><setting keyword='idle_ani'><item name='keyword' value='swing'/>"
                                 "</setting></settings>"));
        }
    }
    return app;
}

struct Change
{
    double to_touch = 0; // seconds from the end of a scene until the next one takes touches
    double to_play = 0;  // ... and until the fade is over
    // In seconds of processor time, without the update that ends the old scene.
    double longest_update = 0;
};

/// A beat lasts a sixtieth of a second, or as long as the main thread has worked in it.
Change NextScene(Application& application, GamePlay& window)
{
    Change change;
    // There is no game yet at the first call, which then just waits for the first scene.
    if (window.game) {
        window.game->correct_pos = Point{500, 400};
        window.game->state = TemplatePlay::STAT_COMPLETED;
        // Lets the window notice the completed game and leave STAT_PLAY; otherwise the loop below
        // would end before it began.
        window.Update(BEAT);
    }
    while (window.state != GamePlay::STAT_PLAY) {
        const double start = ProcessorSeconds();
        application.Beat(BEAT);
        const double drawn = ProcessorSeconds();
        window.Update(BEAT);
        change.longest_update = std::max(change.longest_update, ProcessorSeconds() - drawn);
        // Five milliseconds of work count as 16.7, and 25 count as 25.
        change.to_play += std::max(BEAT, ProcessorSeconds() - start);
        // Zero means not yet set, so the first beat of the fade is kept and later ones don't
        // overwrite it.
        if (window.state == GamePlay::STAT_FADE_IN && change.to_touch == 0)
            change.to_touch = change.to_play;
    }
    return change;
}

/// The times are medians of the changes after the first twenty, in milliseconds.
void ChangeScenes(benchmark::State& state)
{
    const std::string folder = std::filesystem::temp_directory_path() / "hub-bench-window";
    ApplicationSettings settings;
    settings.application_folder = Files::Join(Device::ProgramFolder(), "app");
    // Branch writes its pictures to this path, so it has to be set before Branch is called.
    settings.storage_folder = Data::branch_resouce_path = folder;
    settings.offscreen = settings.silent = settings.simulated_clock = true;
    const auto application = Make<Application>(settings);
    Config::editor_mode = false;
    SavedData::InitGlobal();
    SavedData::Init("bench");

    const Ref<GamePlay> window = GamePlay::New();
    // The window and the global pointer must share one AppData, and both are set before the
    // document is read into it.
    Data::current_app = window->app_data = Make<AppData>();
    window->app_data->InitWithXML(Branch());
    application->GetStage()->Add(window);
    window->Show();

    // One place for each measured change. The loop below writes through an iterator without
    // checking the end, so this size and the number of iterations must stay the same.
    std::vector<Change> changes(CHANGES - SETTLING_CHANGES);
    // One call more than there are settling changes, as the first brings up a scene without
    // leaving one.
    for (int i = 0; i <= SETTLING_CHANGES; i++)
        NextScene(*application, *window);
    state.counters["heap_kB_after_20"] = HeapKilobytes();
    auto change = changes.begin();
    for (auto _ : state)
        *change++ = NextScene(*application, *window);
    // Compared with the figure after 20, this shows whether memory grows from change to change.
    state.counters["heap_kB_after_200"] = HeapKilobytes();

    for (const auto& [name, figure] :
         {std::pair("to_touch", &Change::to_touch), std::pair("to_play", &Change::to_play),
          std::pair("longest_update", &Change::longest_update)}) {
        // Sorted anew for each figure, so the three medians may come from different changes. Of
        // 180 values, the one at index 90 is taken.
        std::ranges::sort(changes, {}, figure);
        state.counters[name] = changes[changes.size() / 2].*figure * 1000;
    }
    window->Destroy();
    Data::current_app = nullptr;
    SavedData::Reset();
    std::filesystem::remove_all(folder);
}
BENCHMARK(ChangeScenes)->Iterations(CHANGES - SETTLING_CHANGES)->Unit(benchmark::kMillisecond);

} // namespace
