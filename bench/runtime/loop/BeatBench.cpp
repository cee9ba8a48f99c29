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

constexpr int PLAYING = 300;

/// 2,000 display objects: 500 clips of four objects each, two of which are tweened. The first `playing` clips
/// play.
void FillStage(Stage& stage, int playing)
{
    constexpr int CLIPS = 500;
    const std::string art = "<clips><clip name='Moving'>"
                            "<clip><rect width='9' height='9'/>"
                            "<key/><key at='30' x='90' ease='in-out'/><key at='60' ease='bounce'/></clip>"
                            "<clip><key alpha='0'/><key at='60' rotation='180' scale='2'/></clip>"
                            "</clip></clips>";
    const auto library = ClipLibrary::ReadOwn(Bytes(art.begin(), art.end()));
    for (int i = 0; i < CLIPS; i++) {
        const Ref<Clip> clip = library->Find("Moving").New();
        if (i >= playing)
            clip->Stop();
        stage.Add(clip);
    }
}

/// All of a beat but its drawing, with 2,000 display objects on the stage.
void FullBeat(benchmark::State& state)
{
    const auto application = OpenApplication();
    FillStage(*application->GetStage(), PLAYING);
    for (auto _ : state)
        application->Beat(1.0 / 60, false);
}
BENCHMARK(FullBeat)->Unit(benchmark::kMicrosecond);

/// The peer: code that writes such movements onto the same children, without a beat or timelines.
void MovedByCode(benchmark::State& state)
{
    const auto stage = Make<Stage>();
    FillStage(*stage, 0);
    std::vector<Ref<Clip>> clips;
    for (int i = 0; i < PLAYING; i++)
        clips.push_back(stage->At(i).As<Clip>());
    int beat = 0;
    for (auto _ : state) {
        const double time = (beat++ % 60) / 60.0;
        for (const Ref<Clip>& clip : clips) {
            const auto& children = clip->Children();
            children[0]->SetX(90 * time * time * time);
            children[1]->SetRotation(180 * time);
            children[1]->SetScale(1 + time);
            children[1]->SetAlpha(time);
        }
    }
}
BENCHMARK(MovedByCode)->Unit(benchmark::kMicrosecond);

/// Whole beats of the full stage with that many clips playing: none, and one as its peer. "drawn" is the
/// share of beats that drew.
void IdleBeat(benchmark::State& state)
{
    const auto application = OpenApplication();
    FillStage(*application->GetStage(), int(state.range(0)));
    application->Beat(1.0 / 60);
    int drawn = 0;
    for (auto _ : state) {
        application->Beat(1.0 / 60);
        drawn += application->LastCost().draw > 0;
    }
    state.counters["drawn"] = benchmark::Counter(drawn, benchmark::Counter::kAvgIterations);
}
BENCHMARK(IdleBeat)
    ->ArgName("playing")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMicrosecond)
    ->MeasureProcessCPUTime();

} // namespace
