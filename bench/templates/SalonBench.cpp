// The hair salon, with strands of the shipped size. Times are in milliseconds of the processor.

#include "ProcessorTime.h"
#include "drive/Figures.h"
#include "templates/BranchWindow.h"
#include "templates/Template52/Template52Play.h"

#include <algorithm>
#include <benchmark/benchmark.h>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr int SCISSORS = 44, DRYER = 52, SHAPER = 53;

/// A row of slanted strands, three shapers, and one more tool that acts at the finger.
struct Salon : BranchWindow
{
    Salon(int strands, int tool)
    {
        Put("1.png", Png(420, 140));
        const auto object = [](const char* type, int subtype, int x, int y, const std::string& settings) {
            return Tag("object", Tag("type", type) + Tag("subtype", subtype) + Tag("img_id", "res1") +
                                     Tag("pos_x", x) + Tag("pos_y", y) + Tag("scale_x", "0.5") +
                                     Tag("scale_y", "0.5") + Tag("rotation", 70) + Tag("area_x", -184) +
                                     Tag("settings", settings));
        };
        std::string objects;
        for (int i = 0; i < strands; i++)
            objects += object("gameplay_obj", 42, 300 + i * 400 / strands, 300,
                              Setting("disappear_ani", "fade_out", "keyword"));
        for (const int subtype : {SHAPER, SHAPER, SHAPER, tool})
            objects += object("tool", subtype, 100, 650, Setting("hair_image", "res1"));
        const std::string scene =
            Scene(52, 2, 2, Setting("movable_tools", "0"), objects, Resources({"1.png"}));
        OpenWindow(Xml::Read(Tag("app_data", Tag("id", 7) + Scene(START, 1, 2) + scene)));
        WaitForNewScene(nullptr);
    }

    void WaitForNewScene(const TemplatePlay* before)
    {
        while (window->state != GamePlay::STAT_PLAY || window->game.Get() == before)
            Frames();
    }
    Template52Play& Played() const { return *window->game.As<Template52Play>(); }

    /// Strokes through all strands, and returns the time of the longest beat.
    double Stroke(int frames)
    {
        Press({200, 320});
        Frames(2);
        double longest = 0;
        for (int i = 1; i <= frames; i++) {
            Move({200 + 600.0 * i / frames, 320});
            const double start = ProcessorMilliseconds();
            Frames();
            longest = std::max(longest, ProcessorMilliseconds() - start);
        }
        Lift({800, 320});
        Frames(4);
        return longest;
    }
};

/// The time is that of the longest beat. The argument is the number of frames that the stroke takes.
void CutTenStrands(benchmark::State& state)
{
    for (auto _ : state) {
        Salon salon(10, SCISSORS);
        state.SetIterationTime(salon.Stroke(int(state.range(0))) / 1000);
        state.counters["pieces"] = double(salon.Played().hair_parts.size());
    }
}
BENCHMARK(CutTenStrands)
    ->Arg(24)
    ->Arg(12)
    ->Arg(6)
    ->UseManualTime()
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

void Cut500Strands(benchmark::State& state)
{
    Salon salon(10, SCISSORS);
    int cuts = 0;
    for (auto _ : state) {
        salon.Stroke(12);
        salon.Played().btn_clear->state = PlayObj::STAT_CLICKED;
        salon.WaitForNewScene(&salon.Played());
        salon.Frames(60);
        if ((cuts += 10) == 10 || cuts == 500)
            state.counters["kB_after_" + std::to_string(cuts)] = Drive::Memory::Now().allocated * 1024;
    }
}
BENCHMARK(Cut500Strands)->Iterations(50)->Unit(benchmark::kMillisecond);

/// One beat of 60 strands: under the dryer with the argument 1, and at rest with 0.
void DrySixtyStrands(benchmark::State& state)
{
    Salon salon(60, DRYER);
    if (state.range(0))
        salon.Press({500, 600});
    for (auto _ : state)
        salon.Frames();
    state.counters["rotation"] = salon.Played().hair_parts[0]->Rotation();
}
BENCHMARK(DrySixtyStrands)->Arg(0)->Arg(1)->Iterations(1000)->Unit(benchmark::kMillisecond);

} // namespace
