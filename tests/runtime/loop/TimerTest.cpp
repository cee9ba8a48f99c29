/*
 * Runs timers against a simulated clock that moves only when a test advances it, so the results
 * don't depend on real time. Ringers append their sign to one string owned by the fixture, which
 * makes the order of firing readable. Timers fire inside Timers::Update, not when they are
 * started.
 */
#include "runtime/loop/Timer.h"

#include "runtime/loop/Clock.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

struct Ringer : Object
{
    Ringer(std::string& heard, char sign)
        : heard(heard)
        , sign(sign)
    {
    }
    void Ring() { heard += sign; }
    // The new timer is due at once, yet it must wait for the next Update rather than join the
    // running one.
    void RingAgain()
    {
        Ring();
        Timers::After(0, {this, &Ringer::Ring});
    }
    void Fail() { throw Error("no good"); }

    std::string& heard;
    char sign;
};

struct TimersTest : testing::Test
{
    TimersTest() { Clock::Simulate(); }
    ~TimersTest() override
    {
        Timers::Reset();
        Clock::Reset();
        SetErrorHook(nullptr);
    }
    // However long the time, it is followed by one Update, like a single beat.
    void Pass(double milliseconds)
    {
        Clock::Advance(milliseconds);
        Timers::Update();
    }

    std::string heard;
};

} // namespace

TEST_F(TimersTest, FireOnceInTheOrderOfTheirTimeAndKeepTheirOwner)
{
    SetErrorHook([](const Error&) {});
    Ref<Ringer> late = Make<Ringer>(heard, 'c'), early = Make<Ringer>(heard, 'a'),
                same = Make<Ringer>(heard, 'b');
    const Weak<Ringer> late_link = late;
    Timers::After(500, {late, &Ringer::Ring});
    Timers::After(100, {early, &Ringer::Fail});
    Timers::After(100, {early, &Ringer::Ring});
    Timers::After(100, {same, &Ringer::Ring});
    // From here on the timers alone keep the ringers alive. The weak link shows when the late one
    // is let go.
    late = early = same = nullptr;

    Pass(99);
    EXPECT_EQ(heard, "");
    Pass(1);
    EXPECT_EQ(heard, "ab"); // the one that failed took nothing with it
    EXPECT_TRUE(late_link);
    // 24 beats of 1000 / 60 ms make 400 ms. With the 100 already passed they reach the 500 of the
    // late timer, give or take rounding.
    for (int beat = 0; beat < 24; beat++)
        Pass(1000.0 / 60);
    EXPECT_EQ(heard, "abc");
    EXPECT_FALSE(late_link);
    Pass(10000);
    EXPECT_EQ(heard, "abc");
}

TEST_F(TimersTest, WhatATimerStartsComesInALaterBeat)
{
    const Ref<Ringer> ringer = Make<Ringer>(heard, 'a');
    Timers::After(0, {ringer, &Ringer::RingAgain});
    EXPECT_EQ(heard, "");
    Timers::Update();
    EXPECT_EQ(heard, "a");
    Timers::Update();
    EXPECT_EQ(heard, "aa");
}

TEST_F(TimersTest, TheSimulatedClockStartsAtAFixedDate)
{
    EXPECT_EQ(Clock::Milliseconds(), 0);
    // Two hours lead past midnight to 0:13:20 on the 15th, so the clock started at 22:13:20 on 14
    // November 2023.
    Clock::Advance(2 * 3600 * 1000);
    const LocalTime time = Clock::Local();
    EXPECT_EQ(time.year * 10000 + time.month * 100 + time.day, 20231115);
    EXPECT_EQ(time.hour, 0);
    EXPECT_EQ(time.weekday, 3);
    EXPECT_EQ(Clock::FromLocal({2023, 11, 15, 0, 13, 20}), Clock::UnixMilliseconds());
    EXPECT_EQ(Clock::Local(std::nan("")).year, 1970);
}
