#include "runtime/loop/FreeMemory.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <deque>
#include <malloc.h>
#include <memory>
#include <sys/mman.h>
#include <unistd.h>
#include <vector>

namespace Runtime::FreeMemory
{

#ifdef __GLIBC__

namespace
{

constexpr size_t KB = 1 << 10, MB = 1 << 20;

/// A block of this size that fits no gap of the heap is mapped on its own, and returned as soon as it is
/// freed.
constexpr size_t LARGE = MB;
/// Free memory is collected in blocks of these sizes. Smaller gaps are kept.
constexpr size_t COLLECTED_SIZES[] = {4 * MB, 512 * KB, 128 * KB, 32 * KB, 12 * KB};
/// The software driver allocates about this much for each frame.
constexpr size_t FRAME_BLOCKS = 8, FRAME_BLOCK_SIZE = 256 * KB;
/// The allocator keeps up to this much free at the heap's end, however often it is returned.
constexpr size_t END_PADDING = 256 * KB;
/// The returned blocks that stay allocated take at most this much address space.
constexpr size_t MOST_RETURNED = 512 * MB;

// Settings of the allocator
constexpr int MOST_MAPPED_BLOCKS = 65536; // its default
constexpr int LARGEST_FREE_END = 64 * MB; // more than a reserve, which may lie at the heap's end

uintptr_t heap_start = UINTPTR_MAX; // set by `TakeCharge`

uintptr_t HeapEnd()
{
    return uintptr_t(sbrk(0));
}

/// A block that is allocated only so that nobody else uses it.
class Block
{
public:
    explicit Block(size_t size)
        : memory(static_cast<char*>(std::malloc(size)))
        , size(memory ? size : 0)
    {
    }

    size_t Size() const { return size; }
    /// Returns true if the block lies between the heap's start and `end`. A block that is mapped on its own
    /// usually lies above the heap, but it lies below it if the stack's size is unlimited.
    bool LiesInHeap(uintptr_t end) const
    {
        const uintptr_t start = uintptr_t(memory.get());
        return memory && start >= heap_start && start + size <= end;
    }

    /// Writes to each page. Asking the system to fill them is not enough in a virtual machine.
    void MakeReady()
    {
        volatile char* bytes = memory.get();
        for (size_t i = 0; i < size; i += PageSize())
            bytes[i] = 0;
    }

    /// Returns the whole pages inside the block. Those at its ends are shared with other blocks.
    void Return()
    {
        const uintptr_t start = uintptr_t(memory.get()), page = PageSize();
        const uintptr_t first = (start + page - 1) / page * page, end = (start + size) / page * page;
        if (first < end)
            madvise(memory.get() + (first - start), end - first, MADV_DONTNEED);
    }

private:
    static size_t PageSize() { return size_t(getpagesize()); }

    struct Free
    {
        void operator()(char* memory) const { std::free(memory); }
    };
    std::unique_ptr<char, Free> memory;
    size_t size;
};

/// Never destroyed: a thread may be at work when the program ends.
std::deque<Block>& returned = *new std::deque<Block>;

size_t ReturnedBytes()
{
    size_t bytes = 0;
    for (const Block& block : returned)
        bytes += block.Size();
    return bytes;
}

/// Takes the blocks that fit into the ready free memory, and leaves the sizes of the others in `sizes`.
std::vector<Block> TakeReady(std::vector<size_t>& sizes)
{
    std::vector<Block> ready;
    const uintptr_t end = HeapEnd();
    std::erase_if(sizes, [&](size_t size) {
        Block block(size);
        if (!block.LiesInHeap(end))
            return false;
        ready.push_back(std::move(block));
        return true;
    });
    return ready;
}

/// Takes blocks out of what has been returned, or else makes the heap grow.
std::vector<Block> TakeNew(const std::vector<size_t>& sizes)
{
    if (sizes.empty())
        return {};
    returned.clear();
    mallopt(M_MMAP_MAX, 0);
    std::vector<Block> blocks(sizes.begin(), sizes.end());
    mallopt(M_MMAP_MAX, MOST_MAPPED_BLOCKS);
    return blocks;
}

/// Lets the allocator shorten the heap, which it considers whenever a big block is freed.
void ReturnEnd()
{
    mallopt(M_TRIM_THRESHOLD, 0);
    Block(LARGE / 2).Return();
    mallopt(M_TRIM_THRESHOLD, LARGEST_FREE_END);
}

void ReturnGaps()
{
    const uintptr_t end = HeapEnd();
    std::vector<Block> padding; // if it stayed allocated, the heap would grow with each call
    for (const size_t size : COLLECTED_SIZES)
        for (Block block(size); block.LiesInHeap(end); block = Block(size)) {
            if (!block.LiesInHeap(end - END_PADDING)) {
                padding.push_back(std::move(block));
                continue;
            }
            block.Return();
            returned.push_back(std::move(block));
        }
}

/// Frees the returned blocks beyond the limit. The allocator makes the heap longer whenever the ready memory
/// runs out, so without a limit the heap would go on growing for as long as the program runs.
void LimitReturned()
{
    if (ReturnedBytes() <= MOST_RETURNED)
        return;
    // Collecting them anew merges neighbours. Each block keeps a page in use, so they should be few.
    returned.clear();
    ReturnEnd();
    ReturnGaps();
    for (size_t bytes = ReturnedBytes(); bytes > MOST_RETURNED; returned.pop_front())
        bytes -= returned.front().Size();
}

} // namespace

bool TakeCharge()
{
    // With an arena for each thread, memory freed by one thread would be of no use to the others.
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_THRESHOLD, int(LARGE));
    mallopt(M_TRIM_THRESHOLD, LARGEST_FREE_END);
    const struct mallinfo2 heap = mallinfo2();
    if (heap_start == UINTPTR_MAX)
        heap_start = HeapEnd() - heap.arena;
    return heap.uordblks > 0; // 0 if another allocator does the work
}

void Keep(std::span<const size_t> reserve)
{
    std::vector<size_t> sizes(reserve.begin(), reserve.end());
    sizes.insert(sizes.end(), FRAME_BLOCKS, FRAME_BLOCK_SIZE);
    std::vector<Block> ready = TakeReady(sizes);
    std::vector<Block> added = TakeNew(sizes);
    ReturnEnd();
    ReturnGaps();
    LimitReturned();
    for (Block& block : ready)
        block.MakeReady(); // nearly free, but its last owner may not have used all of it
    ready.clear();         // the other threads may need it while the rest is made ready
    for (Block& block : added)
        block.MakeReady();
}

size_t AllocatedBytes()
{
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd - ReturnedBytes();
}

#else

bool TakeCharge()
{
    return false;
}

void Keep(std::span<const size_t>) {}

size_t AllocatedBytes()
{
    return 0;
}

#endif

} // namespace Runtime::FreeMemory
