// The slicing, cutting and rhythm games. Times are in milliseconds of the processor.

#include "ProcessorTime.h"
#include "drive/Figures.h"
#include "templates/BranchWindow.h"
#include "templates/Template41/Template41Play.h"
#include "templates/Template42/Template42Play.h"
#include "templates/Template56/Template56Detector.h"
#include "templates/Template56/Template56SongReader.h"

#include "runtime/device/Device.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr Point MIDDLE = {512, 384};

/// A scene whose only object shows a picture of `size` x `size`.
struct Kitchen : BranchWindow
{
    Kitchen(int kind, const std::string& settings, const char* type, int size)
    {
        Put("1.png", Png(size, size));
        const std::string object =
            Tag("object", Tag("type", type) + Tag("img_id", "res1") + Tag("pos_x", 512) + Tag("pos_y", 384) +
                              Tag("correct", 1));
        OpenWindow(Xml::Read(Tag("app_data", Tag("id", 7) + Scene(START, 1, 2) +
                                                 Scene(kind, 2, 2, settings, object, Resources({"1.png"})))));
        while (window->state != GamePlay::STAT_PLAY)
            Frames();
    }
};

void CutPictureOf512(benchmark::State& state)
{
    // A cut changes the scene's layers, so each iteration opens a new window. Only SliceImage is
    // timed, by hand, which keeps the opening out of the result.
    for (auto _ : state) {
        Kitchen kitchen(42, "", "layer", 512);
        const auto scene = kitchen.window->game.As<Template42Play>();
        // The cut runs from (256, 184) to (768, 584), so it slants across 512 units, the whole
        // width of the picture.
        scene->layers[0]->first_point = MIDDLE - Point{256, 200};
        scene->layers[0]->second_point = MIDDLE + Point{256, 200};
        const double start = ProcessorMilliseconds();
        scene->SliceImage(0);
        // Google Benchmark takes seconds here, while the times are in milliseconds.
        state.SetIterationTime((ProcessorMilliseconds() - start) / 1000);
        state.counters["pieces"] = double(scene->layers.size());
    }
}
BENCHMARK(CutPictureOf512)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);

// The yardstick for a cut: one draw of a picture of that size, with the making of the target
// included.
void DrawPictureOf512Once(benchmark::State& state)
{
    const auto bitmap = Make<Bitmap>(Make<Picture>(512, 512, 0xFFFF8000));
    for (auto _ : state)
        Make<Picture>(512, 512)->Draw(*bitmap);
}
BENCHMARK(DrawPictureOf512Once)->Iterations(100)->Unit(benchmark::kMillisecond);

/// A finger swipes to and fro all the time. The counters are the heap in use after that many minutes.
void SliceForTenMinutes(benchmark::State& state)
{
    constexpr int MINUTE = 3600; // frames
    // The run's 36000 frames are 600 seconds, less than the game_time of 700.
    Kitchen kitchen(41, Setting("game_time", "700") + Setting("game_intensity", "9"), "gameplay_obj", 200);
    kitchen.Press(MIDDLE);
    int frame = 0;
    for (auto _ : state) {
        // The finger swings 300 to each side, between x 212 and 812, and is back where it began
        // after about 94 frames.
        kitchen.Move(MIDDLE + Point{300 * std::sin(frame / 15.0), 0});
        kitchen.Frames();
        // The increment comes first, so this holds at frames 3600, 18000 and 36000, which name the
        // counters kB_after_1, kB_after_5 and kB_after_10.
        if (++frame == MINUTE || frame % (5 * MINUTE) == 0)
            state.counters["kB_after_" + std::to_string(frame / MINUTE)] =
                Drive::Memory::Now().allocated * 1024;
    }
    state.counters["coins"] = Velm::SavedData::coins;
}
BENCHMARK(SliceForTenMinutes)->Iterations(36000)->Unit(benchmark::kMillisecond);

/// One frame's reading of the shipped song, heard by one detector of each kind.
void ReadSongAhead(benchmark::State& state)
{
    constexpr double DT = 1.0 / 60;
    const Ref<Sound> song = Sound::Read(
        Files::Read(Files::Join(Device::ProgramFolder(), "app/branches/music/content/drum-song.mp3")));
    std::vector<Template56Detector> detectors;
    for (int instrument = 0; instrument <= Template56Detector::LOW_PITCH_03; instrument++)
        detectors.emplace_back(instrument);
    Template56SongReader reader;
    std::vector<double> times;
    for (auto _ : state) {
        const double start = ProcessorMilliseconds();
        // The number of times taken so far is also the frame number: frame 0 reads at 0 ms and
        // frame 60 at 1000 ms. The push_back below therefore moves the song on, and 2300 frames
        // reach about 38 seconds into it.
        const std::vector<double> samples = reader.Read(*song, times.size() * DT * 1000, DT);
        for (const Template56Detector& detector : detectors)
            benchmark::DoNotOptimize(detector.IsNoteDue(samples));
        times.push_back(ProcessorMilliseconds() - start);
    }
    std::ranges::sort(times);
    // With 2300 times this is index 2277, which leaves 22 above it. The last one is the slowest
    // because the times are sorted.
    state.counters["p99"] = times[times.size() * 99 / 100];
    state.counters["most"] = times.back();
}
BENCHMARK(ReadSongAhead)->Iterations(2300)->Unit(benchmark::kMillisecond);

} // namespace
