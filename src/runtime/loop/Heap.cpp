#include "runtime/loop/Heap.h"

#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"
#include "runtime/loop/FreeMemory.h"

namespace Runtime::Heap
{

namespace
{

constexpr size_t MB = 1 << 20;

// The reserves, as the sizes of their blocks: a backdrop, sheets of small pictures, and everything else.
constexpr size_t FOR_A_SCREEN[] = {14 * MB, 5 * MB, 5 * MB, 2 * MB, 2 * MB};
constexpr size_t FOR_PICTURES[] = {5 * MB, 5 * MB, 2 * MB};

/// Unless something new is expected, each stage is followed by the next, and the last one repeats.
struct Stage
{
    std::span<const size_t> reserve;
    double milliseconds;
    const Stage* next;
};
constexpr Stage AT_REST = {{}, 2000, &AT_REST};
constexpr Stage PICTURES_COME = {FOR_PICTURES, 5000, &AT_REST};
constexpr Stage SCREEN_COMES = {FOR_A_SCREEN, 250, &PICTURES_COME};

struct State
{
    bool is_steered = false;
    bool is_working = false; // in the background
    bool expects_screen = false;
    bool expects_picture = false;
    const Stage* stage = &AT_REST;
    double stage_start = 0;
} state;

void Enter(const Stage& stage)
{
    state.stage = &stage;
    state.stage_start = Clock::Milliseconds();
    state.expects_screen = state.expects_picture = false;
    state.is_working = true;
    Background::Run([&stage] { FreeMemory::Keep(stage.reserve); }, [] { state.is_working = false; });
}

} // namespace

void SetUp()
{
    state = {};
    state.is_steered = FreeMemory::TakeCharge();
}

void ExpectScreen()
{
    state.expects_screen = true;
}

void ExpectPicture()
{
    state.expects_picture = true;
}

size_t AllocatedBytes()
{
    Background::WaitUntilIdle();
    return FreeMemory::AllocatedBytes();
}

void Update()
{
    if (!state.is_steered || state.is_working)
        return;
    if (state.expects_screen)
        Enter(SCREEN_COMES);
    else if (state.expects_picture && state.stage != &SCREEN_COMES)
        Enter(PICTURES_COME);
    else if (Clock::Milliseconds() - state.stage_start >= state.stage->milliseconds)
        Enter(*state.stage->next);
}

} // namespace Runtime::Heap
