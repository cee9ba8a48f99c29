// The painting scenes in the real game window, each with a layer of 1366 x 768. Times are in milliseconds.

#include "ProcessorTime.h"
#include "templates/BranchWindow.h"
#include "templates/Template43/Template43Play.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr Point MIDDLE = {512, 384}, HOME = {-150, 100};

// Opens a game window on one painting scene and collects the processor time of single frames. The
// constructor returns only once the scene is in play, so setting up is not among the times.
struct Easel : BranchWindow
{
    /// The layer's picture has `density` pixels to a unit, and rings of colour.
    Easel(int kind, double density, const std::string& settings, const std::string& tool = "")
    {
        const auto picture = Make<Picture>(1366 * density, 768 * density);
        // The ring number is the distance from the top left corner divided by 40, so pixels less
        // than 40 away have ring 0. The OR keeps each colour channel at 0x80 or more and the alpha
        // at FF, even where the product carries into the top byte.
        for (int y = 0; y < picture->Height(); y++)
            for (int x = 0; x < picture->Width(); x++)
                picture->SetPixel(x, y, 0xFF808080 | uint32_t(std::hypot(x, y) / 40) * 0x131D0B);
        Put("1.png", picture->EncodePng());
        Put("2.png", Png(60, 60));
        // Undoes the density, so that the layer keeps its size in units: at density 2, a picture
        // 2732 wide is shown at scale 0.5.
        const std::string scale = std::to_string(1 / density);
        const std::string objects =
            Thing("layer", 1, MIDDLE, Tag("scale_x", scale) + Tag("scale_y", scale)) +
            (tool.empty() ? "" : Thing("tool", 2, HOME, Tag("area_x", 0) + Tag("area_y", 0) + tool));
        OpenWindow(Xml::Read(
            Tag("app_data", Tag("id", 7) + Scene(START, 1, 2) +
                                Scene(kind, 2, 2, settings, objects, Resources({"1.png", "2.png"})))));
        while (window->state != GamePlay::STAT_PLAY)
            Frames();
    }
    static std::string Thing(const char* type, int image, Point at, const std::string& more)
    {
        return Tag("object", Tag("type", type) + Tag("img_id", "res" + std::to_string(image)) +
                                 Tag("pos_x", int(at.x)) + Tag("pos_y", int(at.y)) + more);
    }

    void TimeFrame()
    {
        const double start = ProcessorMilliseconds();
        Frames();
        times.push_back(ProcessorMilliseconds() - start);
    }
    void Report(benchmark::State& state)
    {
        std::ranges::sort(times);
        state.counters["median"] = times[times.size() / 2];
        // With 1000 times this is index 990, which leaves nine above it. The times must be sorted,
        // and there must be at least one.
        state.counters["p99"] = times[times.size() * 99 / 100];
    }

    std::vector<double> times;
};

/// Drags the tool to and fro across the screen, in 0.3 seconds each way.
void Scribble(benchmark::State& state, int kind, double density, const std::string& settings,
              const char* area_scale)
{
    constexpr int FRAMES = 18;
    Easel easel(kind, density, settings,
                Tag("area_scale", area_scale) + Tag("settings", Setting("smoothness", "40")));
    // The tool is pressed where it stands, left of the screen, before the moves can drag it. The
    // two frames that follow are not timed.
    easel.Press(HOME);
    easel.Frames(2);
    int frame = 0;
    for (auto _ : state) {
        const int step = ++frame % (2 * FRAMES);
        // A triangle wave over 36 frames: step 0 is at HOME, step 9 halfway at (515, 350), step 18
        // at the far end (1180, 600), and step 27 halfway back.
        easel.Move(HOME + Point{1330, 500} * (double(FRAMES - std::abs(step - FRAMES)) / FRAMES));
        easel.TimeFrame();
    }
    easel.Report(state);
}
BENCHMARK_CAPTURE(Scribble, rubbing_away, 23, 2, "", "1.3")->Iterations(1000);
BENCHMARK_CAPTURE(Scribble, revealing, 40, 2, "", "1.4")->Iterations(1000);
BENCHMARK_CAPTURE(Scribble, single_canvas, 40, 1, Setting("auto_complete_layers", "0"), "1.4")
    ->Iterations(1000);
BENCHMARK_CAPTURE(Scribble, soft_brush, 44, 1.5, "", "1")->Iterations(1000);

void FloodWholePage(benchmark::State& state)
{
    Easel easel(43, 0.7, "");
    const auto layer = easel.window->game.As<Template43Play>()->layers.at(0);
    uint32_t colour = 0;
    // The colour changes with each flood, so none meets the colour that the last one left. A flood
    // can last several frames, and each is timed until the layer reports that it is done.
    for (auto _ : state)
        for (layer->ReplaceColor(MIDDLE, ++colour); layer->IsFilling();)
            easel.TimeFrame();
    state.counters["frames"] = double(easel.times.size()) / double(state.iterations());
    easel.Report(state);
}
BENCHMARK(FloodWholePage)->Iterations(3)->Unit(benchmark::kMillisecond);

/// Draws, encodes and writes it; the real time includes the wait for the disk.
void TakePhoto(benchmark::State& state)
{
    Easel easel(43, 2, Setting("click_to_complete", "1"));
    for (auto _ : state)
        easel.window->game.As<Template43Play>()->photo.TakeSnapShot();
}
BENCHMARK(TakePhoto)->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace
