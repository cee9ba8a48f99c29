// A program of its own, built without the sanitizers, because they replace the allocator that is tested here.

#include "runtime/loop/FreeMemory.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <gtest/gtest.h>
#include <malloc.h>
#include <random>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>
#include <vector>

using namespace Runtime;

namespace
{

constexpr size_t MB = 1 << 20;
// Largest first, so taking the last few gives the smaller ones.
constexpr size_t RESERVE[] = {14 * MB, 5 * MB, 2 * MB};
using Block = std::vector<char>;

double ResidentMegabytes()
{
    // The first two numbers in statm are the total and the resident size, both in pages.
    double all_pages = 0, resident_pages = 0;
    std::ifstream("/proc/self/statm") >> all_pages >> resident_pages;
    return resident_pages * getpagesize() / MB;
}

// Counts the calling thread only, so other threads can't disturb the result.
long PageFaults()
{
    rusage usage{};
    getrusage(RUSAGE_THREAD, &usage);
    return usage.ru_minflt;
}

struct FreeMemoryTest : testing::Test
{
    void SetUp() override
    {
        // Giving up the reserve makes each test start without what an earlier one kept.
        ASSERT_TRUE(FreeMemory::TakeCharge());
        FreeMemory::Keep({});
    }
};

} // namespace

TEST_F(FreeMemoryTest, ReturnsGapsOfAllSizesBetweenBlocksInUse)
{
    const double before = ResidentMegabytes();
    std::vector<Block> kept, freed;
    for (const size_t size : {MB * 9 / 10, MB / 3, MB / 8})
        for (size_t sum = 0; sum < 20 * MB; sum += size) {
            freed.emplace_back(size, 1);
            // A small block after each large one keeps the freed neighbours from merging into one
            // gap.
            kept.emplace_back(2000, 1);
        }
    freed.clear();
    EXPECT_GT(ResidentMegabytes(), before + 50);
    FreeMemory::Keep({});
    EXPECT_LT(ResidentMegabytes(), before + 10);
    // The kept blocks come to about half a megabyte: 23 + 61 + 160 blocks of 2000 bytes.
    EXPECT_LT(FreeMemory::AllocatedBytes(), 2 * MB);
}

TEST_F(FreeMemoryTest, TheReserveSparesPageFaultsAndDoesNotAddUp)
{
    const double before = ResidentMegabytes();
    // Returned gaps, which fit the blocks below better than the reserve does.
    std::vector<Block> kept, freed;
    for (size_t size = 12 * MB; size > 3 * MB; size -= MB) {
        // Readies one piece with room for the block and the half megabyte that separates it from
        // the next.
        FreeMemory::Keep({{size + MB}});
        freed.emplace_back(size, 1);
        kept.emplace_back(MB / 2, 1);
    }
    freed.clear();
    for (int i = 0; i < 5; i++)
        FreeMemory::Keep(RESERVE);
    // One reserve is 21 MB and the kept blocks are 4.5 MB. Five reserves adding up would be 105
    // MB.
    EXPECT_LT(ResidentMegabytes(), before + 30);

    const long faults = PageFaults();
    const Block backdrop(11 * MB, 1), sheet(4 * MB, 1);
    EXPECT_LT(PageFaults() - faults, 400); // 3,840 without the reserve
    // Reads both blocks, so that filling them can't be optimized away.
    EXPECT_EQ(backdrop.back() + sheet.back(), 2);
}

TEST_F(FreeMemoryTest, TheHeapDoesNotGrowFromBeingTidied)
{
    const char* end = static_cast<char*>(sbrk(0));
    for (int i = 0; i < 200; i++)
        FreeMemory::Keep({});
    // Leaves about 5 KB for each of the 200 calls, so even a small remainder per call would fail.
    EXPECT_LT(static_cast<char*>(sbrk(0)) - end, ptrdiff_t(MB));
}

TEST_F(FreeMemoryTest, TheHeapStopsGrowingInALongSession)
{
    const char* end = static_cast<char*>(sbrk(0));
    std::vector<Block> screen(40);
    for (int round = 0; round < 100; round++) {
        // Each screen needs more than is ready, and is made before the one before it is freed.
        std::vector<Block> next(screen.size());
        for (Block& block : next)
            block.reserve(MB / 2);
        // Frees the previous screen only now, so two screens of 20 MB exist at once.
        screen = std::move(next);
        FreeMemory::Keep({});
    }
    EXPECT_LT(static_cast<char*>(sbrk(0)) - end, ptrdiff_t(700 * MB)); // 1,950 MB without a limit
}

TEST(FreeMemoryDeathTest, DoesNotTakeBlocksMappedBelowTheHeapForGaps)
{
    // The system maps blocks below the heap if a program starts with an unlimited stack.
    rlimit stack{};
    getrlimit(RLIMIT_STACK, &stack);
    if (stack.rlim_max != RLIM_INFINITY)
        GTEST_SKIP() << "the stack's size can't be made unlimited";
    const rlimit unlimited = {RLIM_INFINITY, RLIM_INFINITY}, addresses = {1000 * MB, 1000 * MB};
    setrlimit(RLIMIT_STACK, &unlimited);
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // starts the program anew
    const auto keep = [&] {
        // Set only in the child process, since a lowered hard limit can't be raised again without
        // privileges.
        setrlimit(RLIMIT_AS, &addresses); // ends an endless search for gaps
        FreeMemory::TakeCharge();
        FreeMemory::Keep(RESERVE);
        // hblkhd counts the bytes in separately mapped blocks, so success means that the reserve
        // came from the heap.
        std::exit(mallinfo2().hblkhd == 0 ? 0 : 1);
    };
    EXPECT_EXIT(keep(), testing::ExitedWithCode(0), "");
    setrlimit(RLIMIT_STACK, &stack);
}

TEST_F(FreeMemoryTest, LeavesWhatAnotherThreadUsesAsItIs)
{
    std::atomic<int> rounds = 0;
    // Declared after rounds, so it is stopped and joined before the counter goes, even if an
    // assertion leaves the test early.
    std::jthread steering([&](const std::stop_token& stop) {
        for (; !stop.stop_requested(); rounds++)
            FreeMemory::Keep(std::span(RESERVE).last(rounds % 4));
    });
    std::mt19937 random(1);
    std::vector<Block> blocks(100);
    while (rounds < 40) {
        Block& block = blocks[random() % blocks.size()];
        // A page that was given back while in use would read as zeros and lower the count. Empty
        // blocks pass with 0 on both sides.
        ASSERT_EQ(size_t(std::ranges::count(block, 7)), block.size());
        // The limit varies from 2 KB to 1 MB, which mixes small and large blocks.
        block = Block(random() % (MB >> random() % 10), 7);
    }
}
