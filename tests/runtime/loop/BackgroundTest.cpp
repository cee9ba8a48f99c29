/*
 * Starts work in the background and checks when, and in which order, the reports on it run. Work
 * and report are separate functions: the work may run on another thread, while the report waits
 * for an Update by the caller. Most tests let their reports append numbers to one vector, which
 * needs no lock for that reason.
 */
#include "runtime/loop/Background.h"

#include "runtime/base/Error.h"
#include "runtime/loop/Clock.h"

#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

using namespace Runtime;

namespace
{

struct BackgroundTest : testing::Test
{
    // The background, the clock and the error hook are shared by the tests, so they are put back
    // here. Reports hold a pointer to this fixture and must be dropped before its vector goes.
    ~BackgroundTest() override
    {
        Background::Reset();
        Clock::Reset();
        SetErrorHook(nullptr);
    }

    /// Work of some milliseconds that reports its number.
    void Start(int number, int milliseconds)
    {
        Background::Run([=] { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); },
                        [=, this] { reported.push_back(number); });
    }

    std::vector<int> reported;
};

} // namespace

TEST_F(BackgroundTest, ReportsInTheOrderOfStartUnderTheSimulatedClock)
{
    Clock::Simulate();
    Start(1, 20);
    Start(2, 0);
    Background::Later([this] { reported.push_back(3); });
    Start(4, 5);
    Background::Update(); // nothing overtakes the slow first one
    EXPECT_TRUE(reported.empty());
    // Waits for the work alone. The reports still lie ready for the next Update, which is why the
    // background doesn't count as idle yet.
    Background::WaitUntilIdle();
    EXPECT_FALSE(Background::IsIdle());
    Background::Update();
    EXPECT_EQ(reported, (std::vector<int>{1, 2, 3, 4}));
    EXPECT_TRUE(Background::IsIdle());
}

TEST_F(BackgroundTest, QuickWorkOvertakesSlowWork)
{
    std::atomic<bool> released = false;
    // Blocks until the test releases it, so the overtaking doesn't hang on timing.
    Background::Run([&] { released.wait(false); }, [this] { reported.push_back(1); });
    Background::Later([this] { reported.push_back(2); });
    EXPECT_TRUE(reported.empty()); // never from inside the starting call
    Background::Update();
    EXPECT_EQ(reported, std::vector<int>{2});
    // The value has to change before the notification: wait returns only once it sees something
    // other than false.
    released = true;
    released.notify_all();
    Background::WaitUntilIdle();
    Background::Update();
    EXPECT_EQ(reported, (std::vector<int>{2, 1}));
}

TEST_F(BackgroundTest, ErrorsReachTheHookAndTheReportComesAllTheSame)
{
    std::vector<std::string> errors;
    SetErrorHook([&](const Error& error) { errors.push_back(error.Message()); });
    // Both halves fail: the error of the work must not keep the report from running, so the hook
    // hears two errors in this order.
    Background::Run([] { throw Error("work"); }, [] { throw Error("report"); });
    Background::Run([] {},
                    [this] {
                        Start(2, 0);
                        reported.push_back(1);
                    });
    Background::WaitUntilIdle();
    Background::Update();
    EXPECT_EQ(errors, (std::vector<std::string>{"work", "report"}));
    EXPECT_EQ(reported, std::vector<int>{1}); // what a report starts comes with a later update
    EXPECT_FALSE(Background::IsIdle());
}

TEST_F(BackgroundTest, TheCallerWorksWhenTheSystemRefusesThreads)
{
    const auto work_without_threads = [this] {
        std::ignore = setuid(65534); // the limit doesn't hold for root
        const rlimit none = {0, 0};
        setrlimit(RLIMIT_NPROC, &none);
        // Makes sure that threads really are refused. Should one start after all, the process ends
        // with 3 and the test fails instead of passing without having tried anything.
        try {
            std::thread([] {}).join();
            std::_Exit(3); // it was not refused
        } catch (const std::system_error&) {
        }
        Start(1, 0);
        Start(2, 0);
        Background::WaitUntilIdle();
        Background::Update();
        std::_Exit(reported == std::vector<int>{1, 2} ? 0 : 1);
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a new process, in which no thread has been made yet
    EXPECT_EXIT(work_without_threads(), testing::ExitedWithCode(0), "");
}

TEST_F(BackgroundTest, ResetDropsWhatHasNotReported)
{
    const Ref<Object> kept = Make<Object>();
    for (int i = 0; i < 50; i++)
        Background::Run([] { std::this_thread::sleep_for(std::chrono::milliseconds(1)); },
                        [this] { reported.push_back(0); }, kept);
    // Some of the fifty may have finished their work by now, but without an Update none has
    // reported, and none may do so later.
    Background::Reset();
    EXPECT_TRUE(Background::IsIdle());
    Background::Update();
    EXPECT_TRUE(reported.empty());
}
