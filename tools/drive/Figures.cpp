/*
 * Collects what each beat cost and reads how much memory the process holds. Add keeps every update
 * time, because a percentile can't be worked out from running totals, but it keeps the longest
 * beat and the late ones only as running values. Print then reduces the lists to a median and a
 * 99th percentile.
 */
#include "drive/Figures.h"

#include "runtime/loop/Background.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

/// Exists only in a program that is built with the address sanitizer.
extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();

namespace Drive
{

namespace
{

constexpr double BEAT_MILLISECONDS = 1000.0 / 60;
constexpr double MEGABYTE = 1 << 20;

// Takes the values by copy because nth_element reorders them. The place is rounded down: of 5
// values, a share of 0.5 gives index 2, and 0.99 gives 3.96 and so index 3.
double Percentile(std::vector<double> values, double share)
{
    if (values.empty())
        return 0;
    const auto place = values.begin() + ptrdiff_t(double(values.size() - 1) * share);
    std::nth_element(values.begin(), place, values.end());
    return *place;
}

void PrintTimes(const char* name, const std::vector<double>& times)
{
    std::printf("%s %.2f ms median, %.2f ms 99th percentile\n", name, Percentile(times, 0.5),
                Percentile(times, 0.99));
}

size_t AllocatedBytes()
{
    if (__sanitizer_get_current_allocated_bytes) // the sanitizer replaces the C library's allocator
        return __sanitizer_get_current_allocated_bytes();
    Runtime::Background::WaitUntilIdle();
    // mallinfo2 counts blocks with a memory mapping of their own apart from the rest of the heap,
    // so both counts are added.
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

} // namespace

void Figures::Add(const Runtime::Application::Cost& cost)
{
    updates.push_back(cost.update);
    // Beats with no drawing cost stay out of the list, or they would pull the median towards 0.
    if (cost.draw > 0)
        drawings.push_back(cost.draw);
    longest = std::max(longest, cost.update + cost.draw);
    if (cost.update + cost.draw > BEAT_MILLISECONDS)
        late++;
}

double Figures::Megabytes() const
{
    return double((updates.capacity() + drawings.capacity()) * sizeof(double)) / MEGABYTE;
}

void Figures::Print(bool with_late_beats) const
{
    std::printf("beats   %zu, %zu drawn\n", updates.size(), drawings.size());
    PrintTimes("update ", updates);
    PrintTimes("draw   ", drawings);
    std::printf("longest %.0f ms\n", longest);
    if (with_late_beats)
        std::printf("late %zu\n", late);
}

Memory Memory::Now()
{
    double all_pages = 0, resident_pages = 0;
    // The first two fields of statm are the total and the resident size, in pages. Linux gives
    // ru_maxrss below in kilobytes, hence the factor of 1024.
    std::ifstream("/proc/self/statm") >> all_pages >> resident_pages;
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return {double(AllocatedBytes()) / MEGABYTE, resident_pages * getpagesize() / MEGABYTE,
            double(usage.ru_maxrss) * 1024 / MEGABYTE};
}

} // namespace Drive
