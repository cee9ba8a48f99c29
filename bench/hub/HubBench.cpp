// The whole hub at 1366 x 768: how soon a child can pick a friend, and how it holds out under random hands.

#include "Started.h"
#include "framework/Intro/Intro.h"
#include "hub/Quibbo.h"
#include "hub/Start.h"

#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/input/Input.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <malloc.h>
#include <random>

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

/// Taps, drags, presses the back key and leaves the foreground, a few times a second.
class Toddler
{
public:
    explicit Toddler(Application& application)
        : application(application)
    {
    }

    void Play(int seconds)
    {
        for (const int last = beats + 60 * seconds; beats < last; Pass(Below(20))) {
            if (const int choice = Below(100); choice < 2)
                Input::KeyPress(Key::BACK, 0), Input::KeyRelease(Key::BACK);
            else if (choice < 4)
                LookAway();
            else
                Stroke(choice < 30 ? 12 : 0);
        }
    }

private:
    int Below(int limit) { return int(chance() % unsigned(limit)); }
    Point Anywhere() { return {Below(1366) - 171.0, double(Below(768))}; }
    void Pass(int count)
    {
        for (int i = 0; i < count; i++)
            application.Beat(1.0 / 60, beats++ % 60 == 0);
    }
    void LookAway()
    {
        application.SetForeground(false);
        Pass(3);
        application.SetForeground(true);
    }
    void Stroke(int steps)
    {
        const Point from = Anywhere(), to = steps ? Anywhere() : from;
        Input::TouchBegin(1, from);
        Pass(Below(3));
        for (int step = 1; step <= steps; step++, Pass(1))
            Input::TouchMove(1, from + (to - from) * (double(step) / steps));
        Input::TouchEnd(1, to);
    }

    Application& application;
    std::mt19937 chance{1};
    int beats = 0;
};

/// From the start of a process; `intro` is the length of the intro's art in milliseconds.
void StartToMainMap(benchmark::State& state)
{
    Start(state, "benches --intro");
    state.counters["intro"] = Make<Run>(true)->hub->intro->TotalFrames() * 1000.0 / 60;
}
BENCHMARK(StartToMainMap)->Unit(benchmark::kMillisecond)->Iterations(5)->UseRealTime();

/// Ten simulated minutes. The megabytes are those in use on the map after the first and after the last one.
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
        Toddler toddler(*run->application);
        for (const auto& [minutes, counter] : {std::pair{1, "MB_1"}, std::pair{9, "MB_10"}}) {
            toddler.Play(60 * minutes);
            for (int beat = 0; beat < 180; beat++) {
                Input::KeyPress(Key::BACK, 0);
                run->application->Beat(1.0 / 60, beat % 60 == 59);
            }
            const struct mallinfo2 heap = mallinfo2();
            state.counters[counter] = double(heap.uordblks + heap.hblkhd) / (1 << 20);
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
