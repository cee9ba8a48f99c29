// Loading the resources of a scene while the hub goes on playing.

#include "ProcessorTime.h"
#include "core/Configuration/Config.h"
#include "data/Resources/ResourceList.h"

#include "runtime/data/Xml.h"
#include "runtime/loop/Application.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>
#include <filesystem>
#include <thread>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr int PICTURES = 60, SIDE = 512;

/// A soft round thing on nothing, as scenes are full of them.
Bytes PictureFile(int number)
{
    const Ref<Picture> picture = Make<Picture>(SIDE, SIDE);
    for (int y = 0; y < SIDE; y++)
        for (int x = 0; x < SIDE; x++) {
            // The distance inwards from the rim of the circle: 256 in the middle, below 0 in the
            // corners. Times 64, two pixels inside give an alpha of 128, and four or more are
            // opaque.
            const double edge = SIDE / 2.0 - std::hypot(x - SIDE / 2.0, y - SIDE / 2.0);
            const uint32_t alpha = uint32_t(std::clamp(edge * 64, 0.0, 255.0));
            // Stays between 38 and 218 and so fits its byte. `number` changes the stripes, so that
            // the files differ.
            const uint32_t shade = uint32_t(128 + 90 * std::sin((x * number + y) / 40.0));
            if (alpha)
                picture->SetPixel(x, y, alpha << 24 | shade << 16 | uint32_t(y / 2) << 8 | uint32_t(x / 2));
        }
    return picture->EncodePng();
}

/// From the first request to the last picture. `longest_beat` is the main thread's time in the busiest beat,
/// in milliseconds.
void LoadScenePictures(benchmark::State& state)
{
    const std::string folder = std::filesystem::temp_directory_path() / "hub-bench-scene";
    ApplicationSettings settings;
    settings.storage_folder = folder;
    settings.offscreen = settings.silent = true;
    const auto application = Make<Application>(settings);
    // File names are appended as they are, hence the slash at the end.
    Config::resources_path = folder + "/";
    for (int i = 1; i <= PICTURES; i++)
        Files::Write(Config::resources_path + std::to_string(i) + ".png", PictureFile(i));

    application->Beat(1.0 / 60); // the first one sets up the screen

    double longest = 0;
    for (auto _ : state) {
        for (int i = 1; i <= PICTURES; i++) {
            Xml element = Xml::New("resource");
            element.SetAttribute("id", std::to_string(i));
            element.SetText(std::to_string(i) + ".png");
            ResourceList::GetResourceFromXML(element)->TryLoad();
        }
        // Any other state ends the wait, a failure too, which is why the state is checked again
        // afterwards.
        const auto is_loading = [](const Ref<Resource>& each) {
            return each->state == Resource::STAT_LOADING;
        };
        while (std::any_of(ResourceList::resources.begin(), ResourceList::resources.end(), is_loading)) {
            // Takes the processor time of this thread alone, so work on other threads isn't
            // counted as a burden on the beat.
            const double start = ProcessorMilliseconds();
            application->Beat(1.0 / 60);
            longest = std::max(longest, ProcessorMilliseconds() - start);
            // Leaves the processor to the loading. It also makes the measured time grow in steps
            // of ten milliseconds and a beat.
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        if (ResourceList::GetResource(PICTURES)->state != Resource::STAT_LOADED)
            state.SkipWithError("a picture was not loaded");
        // Empties the list, so that the next iteration has to load the pictures again instead of
        // finding them there.
        ResourceList::Destroy();
    }
    state.counters["longest_beat"] = longest;
    std::filesystem::remove_all(folder);
}
// The main thread sleeps for much of the loading, which its processor time wouldn't show.
BENCHMARK(LoadScenePictures)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
