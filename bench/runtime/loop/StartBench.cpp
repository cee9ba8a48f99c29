// From the start of a process to its first picture, and the memory that it has taken by then: the hub with an
// empty stage beside an empty window.

#include "../../Started.h"
#include "hub/Start.h"

#include "runtime/device/Device.h"
#include "runtime/files/Files.h"

#include <GLES2/gl2.h>
#include <benchmark/benchmark.h>
#include <filesystem>

using namespace Runtime;

int OpenEmptyStage()
{
    ApplicationSettings settings;
    settings.application_folder = Files::Join(Device::ProgramFolder(), "app");
    settings.storage_folder = std::filesystem::temp_directory_path() / "hub-bench";
    settings.offscreen = true;
    const auto application = Make<Application>(settings);
    application->Beat(1.0 / 60);
    // OpenGL may return before anything is drawn. Waiting here makes the report come after the
    // picture is complete.
    glFinish();
    ReportFirstPicture();
    return 0;
}

// Runs the program through a shell and waits for the number of kilobytes that it prints; the
// arrival of that number ends the timed part. Standard error is thrown away, and the memory shown
// is that of the last run.
void Start(benchmark::State& state, const std::string& program)
{
    double megabytes = 0;
    for (auto _ : state) {
        const std::string command = Files::Join(Device::ProgramFolder(), program) + " 2>/dev/null";
        FILE* output = popen(command.c_str(), "r");
        long kilobytes = 0;
        if (!output || std::fscanf(output, "%ld", &kilobytes) != 1) {
            state.SkipWithError("it could not be started");
            break;
        }
        // pclose waits until the program has exited, and its shutdown is no part of the start.
        state.PauseTiming();
        pclose(output);
        state.ResumeTiming();
        megabytes = double(kilobytes) / 1024;
    }
    state.counters["MB"] = megabytes;
}

namespace
{

void StartEmptyStage(benchmark::State& state)
{
    Start(state, "benches --empty-stage");
}

void StartEmptyWindow(benchmark::State& state)
{
    Start(state, "empty_window");
}

// The work is done in another process, so this one's processor time would show next to nothing of
// it. Real time covers the whole wait.
BENCHMARK(StartEmptyStage)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(StartEmptyWindow)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
