#include "ProcessorTime.h"

#include "runtime/display/Bitmap.h"
#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"
#include "runtime/video/TestFilm.h"
#include "runtime/video/Video.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <thread>

using namespace Runtime;

namespace
{

constexpr int WIDTH = 640;
constexpr int HEIGHT = 360;
constexpr int MINUTE = 3600; // beats

Ref<Application> OpenApplication()
{
    ApplicationSettings settings;
    settings.storage_folder = std::filesystem::temp_directory_path() / "hub-bench";
    settings.offscreen = true;
    return Make<Application>(settings);
}

/// Beats by the real clock without drawing, and returns the main thread's time for each, sorted.
template <class AfterBeat>
std::vector<double> RunBeats(Application& application, int count, AfterBeat after_beat)
{
    std::vector<double> costs;
    auto due = std::chrono::steady_clock::now();
    for (int i = 0; i < count; i++) {
        std::this_thread::sleep_until(due += std::chrono::microseconds(16667));
        const double start = ProcessorMilliseconds();
        application.Beat(1.0 / 60, false);
        costs.push_back(ProcessorMilliseconds() - start);
        after_beat();
    }
    std::ranges::sort(costs);
    return costs;
}

/// A minute of video in real time, then a pause. The lag is the most by which the picture was behind the
/// sound within a second. Set SDL_AUDIODRIVER=dummy where there is no sound device.
void PlayVideo(benchmark::State& state)
{
    const auto application = OpenApplication();
    const auto bytes = TestFilm{.seconds = 66, .width = WIDTH, .height = HEIGHT}.Encode();
    const auto video = Make<Video>(WIDTH, HEIGHT);
    application->GetStage()->Add(video);
    const auto measure_lag = [&] {
        double lag = 0;
        RunBeats(*application, 60,
                 [&] { lag = std::max(lag, std::fabs(video->Time() - video->PictureTime())); });
        return lag * 1000;
    };
    for (auto _ : state) {
        video->Play(bytes);
        const std::vector<double> costs = RunBeats(*application, MINUTE, [] {});
        state.counters["beat_median_ms"] = costs[costs.size() / 2];
        state.counters["beat_99_ms"] = costs[costs.size() * 99 / 100];
        state.counters["played_s"] = video->Time();
        state.counters["lag_after_minute_ms"] = measure_lag();
        video->Pause();
        RunBeats(*application, 60, [] {});
        video->Resume();
        state.counters["lag_after_pause_ms"] = measure_lag();
    }
}
BENCHMARK(PlayVideo)->Iterations(1)->Unit(benchmark::kSecond);

/// The main thread's time for a beat that draws, with a new picture in every second one.
void DrawVideo(benchmark::State& state)
{
    const auto application = OpenApplication();
    const auto video = Make<Video>(WIDTH, HEIGHT);
    application->GetStage()->Add(video);
    video->Play(TestFilm{.seconds = 8, .width = WIDTH, .height = HEIGHT}.Encode());
    for (auto _ : state) {
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
        application->Beat(1.0 / 60);
    }
}
BENCHMARK(DrawVideo)->Iterations(300)->Unit(benchmark::kMillisecond);

/// The peer: a still picture of that size that moves in every second beat.
void DrawStillPicture(benchmark::State& state)
{
    const auto application = OpenApplication();
    const auto still = Make<Bitmap>(Make<Picture>(WIDTH, HEIGHT, TestFilm::COLOURS[0]));
    application->GetStage()->Add(still);
    int beat = 0;
    for (auto _ : state) {
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
        still->SetX(beat++ / 2 % 2);
        application->Beat(1.0 / 60);
    }
}
BENCHMARK(DrawStillPicture)->Iterations(300)->Unit(benchmark::kMillisecond);

} // namespace
