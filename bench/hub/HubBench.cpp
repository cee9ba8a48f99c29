// The whole hub at 1366 x 768: how soon a child can pick a friend, and how it holds out under random hands.

#include "Started.h"
#include "drive/Figures.h"
#include "drive/Toddler.h"
#include "framework/Intro/Intro.h"
#include "hub/Quibbo.h"
#include "hub/Start.h"

#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace Runtime;
using Hub = Velm::Quibbo::Quibbo;

namespace
{

/// The hub at its first start.
struct Run : Object
{
    explicit Run(bool simulated_clock)
    {
        ApplicationSettings settings;
        settings.application_folder = Files::Join(Device::ProgramFolder(), "app");
        settings.storage_folder = home;
        settings.offscreen = settings.silent = true;
        settings.simulated_clock = simulated_clock;
        application = Make<Application>(settings);
        Velm::StartHub(*application);
        hub = application->GetStage()->First().As<Hub>();
    }
    ~Run() override
    {
        hub = nullptr;
        application = nullptr;
        std::filesystem::remove_all(home);
    }

    void ReportAfterIntro(double /*dt*/)
    {
        if (hub->intro->IsVisible())
            return;
        ReportFirstPicture();
        application->Exit();
    }

    const std::string home = std::filesystem::temp_directory_path() / "hub-bench-start";
    Ref<Application> application;
    Ref<Hub> hub;
};

/// From the start of a process; `intro` is the length of the intro's art in milliseconds.
void StartToMainMap(benchmark::State& state)
{
    Start(state, "benches --intro");
    state.counters["intro"] = Make<Run>(true)->hub->intro->TotalFrames() * 1000.0 / 60;
}
BENCHMARK(StartToMainMap)->Unit(benchmark::kMillisecond)->Iterations(5)->UseRealTime();

/// The megabytes in use on the map after so many simulated minutes. They rise by what is made at its first
/// use and then kept: documents of branches, outlines for hit tests, and a software driver's programs and
/// pools.
void RandomHands(benchmark::State& state)
{
    int errors = 0, branches = 0;
    SetLogHook([&](std::string_view line) {
        branches += line == "ShowWindow: 3";
        if (line.find("Error") != line.npos && errors++ < 10)
            std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
    });
    for (auto _ : state) {
        const auto run = Make<Run>(true);
        Drive::Toddler toddler(*run->application, 1);
        toddler.draws = true;
        int played = 0;
        for (const int minute : {1, 10, 20}) {
            toddler.Play(60 * (minute - std::exchange(played, minute)));
            toddler.GoBackToMap();
            state.counters["MB_" + std::to_string(minute)] = Drive::Memory::Now().allocated;
        }
    }
    SetLogHook(nullptr);
    state.counters["errors"] = errors;
    state.counters["branches"] = branches;
}
BENCHMARK(RandomHands)->Unit(benchmark::kSecond)->Iterations(1);

} // namespace

int PlayIntro()
{
    const auto run = Make<Run>(false);
    run->application->on_frame.Add({run, &Run::ReportAfterIntro});
    run->application->Run();
    return 0;
}
