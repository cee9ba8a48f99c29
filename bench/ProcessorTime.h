#pragma once

#include <ctime>

/// What this thread has used so far; unlike the clock it stands still while others have the processor.
inline double ProcessorMilliseconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}
