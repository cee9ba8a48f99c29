// The branch map in the whole hub at 1366 x 768: what a beat costs while it scrolls, and the memory it takes.

#include "ProcessorTime.h"
#include "Started.h"
#include "hub/MapMainTemplate/PlayMainMapTemplate.h"
#include "hub/MapTemplate/PlayMapTemplate.h"
#include "hub/MoreApps.h"
#include "hub/Quibbo.h"
#include "hub/Start.h"

#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/input/Input.h"
#include "runtime/screen/ScreenPainter.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <filesystem>

using namespace Runtime;
using namespace Velm::Bumbleglen;
using Hub = Velm::Quibbo::Quibbo;

namespace
{

constexpr int WIDTH = 1366, HEIGHT = 768;
constexpr int SWIPE_BEATS = 60; // from one swipe to the next

/// The hub, played up to the first friend's map.
class Visit
{
public:
    /// One beat in so many is drawn; 0 for none.
    explicit Visit(int drawing)
        : drawing(drawing)
    {
        ApplicationSettings settings;
        settings.application_folder = Files::Join(Device::ProgramFolder(), "app");
        settings.storage_folder = home;
        settings.width = WIDTH;
        settings.height = HEIGHT;
        settings.offscreen = settings.simulated_clock = settings.silent = true;
        application = Make<Application>(settings);
        Velm::StartHub(*application);
        hub = application->GetStage()->First().As<Hub>();
        const auto window = hub->game_list;

        Until(
            [&] { return window->map_main && window->map_main->state == PlayMainMapTemplate::STAT_ENABLED; });
        Pass(180);
        Tap(window->map_main->characters.at(0)->Position());
        Until([&] {
            return window->map_branches && window->map_branches->state == PlayMapTemplate::STAT_ENABLED;
        });
    }
    ~Visit()
    {
        hub = nullptr;
        application = nullptr;
        std::filesystem::remove_all(home);
    }

    void Tap(Point at)
    {
        Input::TouchBegin(1, at);
        Pass(2);
        Input::TouchEnd(1, at);
        Pass(SWIPE_BEATS);
    }
    /// A beat of a child who keeps swiping: three times on, and once back.
    void Swipe()
    {
        constexpr int STEPS = 10;
        const int step = beats % SWIPE_BEATS, direction = beats / SWIPE_BEATS % 4 ? -1 : 1;
        const Point at = {512.0 + direction * (step - STEPS / 2) * 70, 200};
        if (step <= STEPS)
            (step == 0 ? Input::TouchBegin : step < STEPS ? Input::TouchMove : Input::TouchEnd)(1, at);
        Pass(1);
    }
    /// Opens the icon at rest, taps all over the screen for a while, and leaves by the back key.
    void PlayBranch()
    {
        Pass(SWIPE_BEATS);
        Tap({IconRow::SLOT_SNAP_POINT, 420});
        Until([&] { return hub->state == Hub::STAT_GAME_PLAY; });
        for (const double y : {560, 420, 280})
            for (const double x : {200, 400, 600, 800})
                Tap({x, y});
        Input::KeyPress(Key::BACK, 0);
        Input::KeyRelease(Key::BACK);
        Until([&] { return hub->state == Hub::STAT_GAME_LIST; });
    }

    Ref<Application> application;

private:
    void Pass(int count)
    {
        for (int i = 0; i < count; i++, beats++)
            application->Beat(1.0 / 60, drawing && beats % drawing == 0);
    }
    template <class Test>
    void Until(Test&& is_reached)
    {
        for (const int last = beats + 1200; !is_reached(); Pass(1))
            if (beats > last)
                throw Error("the hub doesn't get where it is led");
    }

    const std::string home = std::filesystem::temp_directory_path() / "hub-bench-map";
    Ref<Hub> hub;
    const int drawing;
    int beats = 0;
};

/// The update and the walk over the display list, up to the triangles that the GPU is given. `p99` and
/// `longest` are the main thread's time in milliseconds; the longest beats are those that send a picture to
/// the GPU.
void ScrollingBranchMap(benchmark::State& state)
{
    Visit visit(0);
    ScreenPainter painter;
    const auto beat = [&] {
        const double start = ProcessorMilliseconds();
        visit.Swipe();
        painter.Begin(WIDTH, HEIGHT, 1);
        visit.application->GetStage()->Paint(painter, Matrix().Translate((WIDTH - Stage::WIDTH) / 2.0, 0),
                                             {});
        return ProcessorMilliseconds() - start;
    };
    beat(); // sends what the slide would have sent to the GPU
    std::vector<double> times;
    for (auto _ : state)
        times.push_back(beat());
    std::sort(times.begin(), times.end());
    state.counters["p99"] = times[times.size() * 99 / 100];
    state.counters["longest"] = times.back();
}
BENCHMARK(ScrollingBranchMap)->Unit(benchmark::kMillisecond)->Iterations(3600);

/// After all five maps. Beside StartEmptyStage, which is what the runtime and the GPU's driver take.
void BranchMapMemory(benchmark::State& state)
{
    Start(state, "benches --branch-map");
}
BENCHMARK(BranchMapMemory)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

/// The same with a branch played and left on each of them.
void BranchMapMemoryAfterGames(benchmark::State& state)
{
    Start(state, "benches --branch-map-and-games");
}
BENCHMARK(BranchMapMemoryAfterGames)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

} // namespace

int VisitBranchMaps(bool plays)
{
    Visit visit(20);
    for (const double face : {60, 160, 260, 460, 360}) {
        visit.Tap({face - (WIDTH - Stage::WIDTH) / 2.0, 70});
        if (plays)
            visit.PlayBranch();
        for (int i = 0; i < 8 * SWIPE_BEATS; i++)
            visit.Swipe();
    }
    ReportFirstPicture();
    return 0;
}
