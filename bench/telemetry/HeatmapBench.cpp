// Building the views of 200 players' touches. Beside them, only reading the same text.

#include "telemetry/SceneTesting/Heatmaps.h"
#include "telemetry/SceneTesting/ReplayViews.h"

#include "runtime/base/Numbers.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace Runtime;
using namespace Velm::Kivoro::SceneTesting;

namespace
{

constexpr int PLAYERS = 200, TOUCHES = 50, DRAG_SAMPLES = 8;
constexpr int MAP_WIDTH = 2732;

/// Every second touch is a tap.
std::string Crowd()
{
    // The default seed gives the same touches on each call, so the benchmarks all read the same
    // text.
    std::mt19937 random;
    std::string data;
    for (int touch = 0; touch < PLAYERS * TOUCHES; touch++) {
        const double x = double(random() % 1024), y = double(random() % 768);
        // Touch 0 is a tap of two samples 1 apart; touch 1 is a drag of eight samples 40 apart,
        // which ends 280 to the right of its start.
        const int samples = touch % 2 ? DRAG_SAMPLES : 2, step = touch % 2 ? 40 : 1;
        for (int i = 0; i < samples; i++)
            data += Numbers::ToFixed(x + i * step, 1) + ";" + Numbers::ToFixed(y, 1) + ";" +
                    Numbers::ToFixed(touch % TOUCHES + i * 0.25, 2) + ";";
        // Each sample already ends in a semicolon, so this one leaves an empty field that marks
        // the end of the touch.
        data += ";";
    }
    return data;
}

void TouchesOnlyRead(benchmark::State& state)
{
    const std::string data = Crowd();
    for (auto _ : state)
        benchmark::DoNotOptimize(TouchRecord::ReadAll(data));
}

template <class View, int... width>
void TouchesAs(benchmark::State& state)
{
    const std::string data = Crowd();
    for (auto _ : state) {
        Make<View>(data, width...);
        // Runs inside the timed loop, so freeing the view counts too and dropped views do not pile
        // up.
        DisplayObject::FreeReleased();
    }
}

BENCHMARK(TouchesOnlyRead)->Unit(benchmark::kMillisecond);
BENCHMARK(TouchesAs<TouchesHeatmap, MAP_WIDTH>)->Unit(benchmark::kMillisecond);
BENCHMARK(TouchesAs<MovementsHeatmap, MAP_WIDTH>)->Unit(benchmark::kMillisecond);
BENCHMARK(TouchesAs<LivePreview>)->Unit(benchmark::kMillisecond);

} // namespace
