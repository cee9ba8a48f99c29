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

// Settings of the allocator
constexpr int MOST_MAPPED_BLOCKS = 65536; // its default
constexpr int LARGEST_FREE_END = 64 * MB; // more than a reserve, which may lie at the heap's end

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
    /// Blocks that are mapped on their own lie above the heap.
    bool LiesBelow(uintptr_t address) const { return memory && uintptr_t(memory.get()) + size <= address; }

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
            madvise(reinterpret_cast<void*>(first), end - first, MADV_DONTNEED);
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

/// Takes the blocks that fit into the ready free memory, and leaves the sizes of the others in `sizes`.
std::vector<Block> TakeReady(std::vector<size_t>& sizes)
{
    std::vector<Block> ready;
    const uintptr_t end = HeapEnd();
    std::erase_if(sizes, [&](size_t size) {
        Block block(size);
        if (!block.LiesBelow(end))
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
        for (Block block(size); block.LiesBelow(end); block = Block(size)) {
            if (!block.LiesBelow(end - END_PADDING)) {
                padding.push_back(std::move(block));
                continue;
            }
            block.Return();
            returned.push_back(std::move(block));
        }
}

} // namespace

bool TakeCharge()
{
    // With an arena for each thread, memory freed by one thread would be of no use to the others.
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_THRESHOLD, int(LARGE));
    mallopt(M_TRIM_THRESHOLD, LARGEST_FREE_END);
    return mallinfo2().uordblks > 0; // 0 if another allocator does the work
}

void Keep(std::span<const size_t> reserve)
{
    std::vector<size_t> sizes(reserve.begin(), reserve.end());
    sizes.insert(sizes.end(), FRAME_BLOCKS, FRAME_BLOCK_SIZE);
    std::vector<Block> ready = TakeReady(sizes);
    std::vector<Block> added = TakeNew(sizes);
    ReturnEnd();
    ReturnGaps();
    for (Block& block : ready)
        block.MakeReady(); // nearly free, but its last owner may not have used all of it
    ready.clear();         // the other threads may need it while the rest is made ready
    for (Block& block : added)
        block.MakeReady();
}

size_t AllocatedBytes()
{
    const struct mallinfo2 heap = mallinfo2();
    size_t bytes = heap.uordblks + heap.hblkhd;
    for (const Block& block : returned)
        bytes -= block.Size();
    return bytes;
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
