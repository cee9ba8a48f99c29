#pragma once

#include <cstddef>
#include <span>

/// Keeps the heap's free memory ready for use, at a chosen size. `Heap` decides on the size.
///
/// The allocator doesn't know which of its free blocks have been returned to the system and are therefore
/// slow to use. So the returned blocks stay allocated here, where they take addresses but no memory, and
/// whatever the allocator still has free is ready. Only in a long session, when they exceed 512 MB of
/// addresses, does the allocator get some of them back.
namespace Runtime::FreeMemory
{

/// Sets the allocator up. Returns false if it is not the GNU C library's; `Keep` is of no use then.
bool TakeCharge();

/// Leaves the heap with ready free blocks of these sizes, and with 2 MB for what each frame allocates and
/// frees. All other free memory is returned to the system, except for gaps of a few pages.
///
/// It is slow and meant for a background thread, one call at a time. Unlike `malloc_trim` it doesn't lock the
/// heap meanwhile, so the other threads go on allocating.
void Keep(std::span<const size_t> reserve);

/// The bytes in allocated blocks, without the returned ones. Don't call it during `Keep`.
size_t AllocatedBytes();

} // namespace Runtime::FreeMemory
