#pragma once

#include <cstddef>

/// Provided by the sanitizer that tests run under. It calls `on_malloc` at every allocation.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*on_malloc)(const volatile void*, size_t),
                                                         void (*on_free)(const volatile void*));

/// Returns how many allocations this thread has made since the first call.
inline int Allocations()
{
    static thread_local int count = 0;
    [[maybe_unused]] static const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { count++; }, [](const volatile void*) {});
    return count;
}

template <class Work>
int AllocationsOf(const Work& work)
{
    const int before = Allocations();
    work();
    return Allocations() - before;
}
