// Stands in for the functions of the sanitizers that the tests call, when the tests are built without them.
#ifndef __SANITIZE_ADDRESS__

#include "Allocations.h"

#include <cstdlib>
#include <new>
#include <sanitizer/common_interface_defs.h>

static void (*on_allocation)(const volatile void*, size_t) = nullptr;

int __sanitizer_install_malloc_and_free_hooks(void (*on_malloc)(const volatile void*, size_t),
                                              void (*)(const volatile void*))
{
    on_allocation = on_malloc;
    return 1;
}
void __sanitizer_set_death_callback(void (*)()) {}
void __sanitizer_print_stack_trace() {}

void* operator new(size_t size)
{
    void* memory = std::malloc(size > 0 ? size : 1);
    if (!memory)
        throw std::bad_alloc();
    if (on_allocation)
        on_allocation(nullptr, size);
    return memory;
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}

#endif
