#pragma once

#include <cstdio>
#include <cstring>
#include <string>
#include <unistd.h>

namespace benchmark
{
class State;
}

/// Starts a program beside this one in each iteration, and waits for its report.
void Start(benchmark::State& state, const std::string& program);

/// Said by a program that a benchmark has started, as soon as its first picture stands: the memory that it
/// has taken so far, in kilobytes.
inline void ReportFirstPicture()
{
    long kilobytes = 0;
    if (FILE* status = std::fopen("/proc/self/status", "r")) {
        char line[256];
        while (std::fgets(line, sizeof(line), status))
            std::sscanf(line, "VmRSS: %ld", &kilobytes);
        std::fclose(status);
    }
    std::printf("%ld\n", kilobytes);
    std::fflush(stdout);
}

/// What the benchmarks' own program does when a benchmark starts it.
int OpenEmptyStage();
int VisitBranchMaps(bool plays);
int PlayIntro();
