#include "runtime/display/Clip.h"
#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace Runtime;

namespace
{

Ref<Application> OpenApplication()
{
    ApplicationSettings settings;
    settings.storage_folder = std::filesystem::temp_directory_path() / "hub-bench";
    settings.offscreen = settings.simulated_clock = settings.silent = true;
    return Make<Application>(settings);
}

/// 500 clips with three children each, 300 of them playing.
void FillStage(Stage& stage)
{
    constexpr int CLIPS = 500, PLAYING = 300;
    const std::string art =
        "<clips><clip name='Moving'>"
        "<clip><key/><key at='30' x='90' ease='in-out'/><key at='60' ease='bounce'/></clip>"
        "<clip><key alpha='0'/><key at='60' rotation='180' scale='2'/></clip>"
        "<clip/></clip></clips>";
    const auto library = ClipLibrary::ReadOwn(Bytes(art.begin(), art.end()));
    for (int i = 0; i < CLIPS; i++) {
        const Ref<Clip> clip = library->Find("Moving").New();
        if (i >= PLAYING)
            clip->Stop();
        stage.Add(clip);
    }
}

/// All of a beat but its drawing, with 2,000 display objects on the stage.
void FullBeat(benchmark::State& state)
{
    const auto application = OpenApplication();
    FillStage(*application->GetStage());
    for (auto _ : state) {
        application->Beat(1.0 / 60);
        state.SetIterationTime(application->LastCost().update / 1000);
    }
}
BENCHMARK(FullBeat)->Unit(benchmark::kMicrosecond)->UseManualTime();

/// A whole beat in which nothing changes.
void IdleBeat(benchmark::State& state)
{
    const auto application = OpenApplication();
    for (auto _ : state)
        application->Beat(1.0 / 60);
}
BENCHMARK(IdleBeat)->Unit(benchmark::kMicrosecond);

} // namespace
