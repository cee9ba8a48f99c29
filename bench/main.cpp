/*
 * Hands the process to a single mode when its flag is the sole argument, with the mode's result as
 * exit code, and otherwise lets Google Benchmark read the arguments and run the registered
 * benchmarks.
 */
#include "Started.h"

#include <benchmark/benchmark.h>
#include <string>

int main(int argc, char** argv)
{
    if (argc == 2 && argv[1] == std::string("--empty-stage"))
        return OpenEmptyStage();
    if (argc == 2 && argv[1] == std::string("--branch-map"))
        return VisitBranchMaps(false);
    if (argc == 2 && argv[1] == std::string("--branch-map-and-games"))
        return VisitBranchMaps(true);
    if (argc == 2 && argv[1] == std::string("--intro"))
        return PlayIntro();
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv))
        return 1;
    benchmark::RunSpecifiedBenchmarks();
}
