// Stands in for the functions of the sanitizers that the tests call, when the tests are built without them.
// Then nothing counts allocations, so only a build with the sanitizers checks those.
#ifndef __SANITIZE_ADDRESS__

#include "Allocations.h"

#include <sanitizer/common_interface_defs.h>

void __sanitizer_print_stack_trace() {}
void __sanitizer_set_death_callback(void (*)()) {}
int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                              void (*)(const volatile void*))
{
    return 0;
}

#endif
