#include "runtime/loop/Pace.h"

#include <algorithm>
#include <gtest/gtest.h>

using Runtime::Pace;

namespace
{

struct Second
{
    int beats = 0;
    int drawings = 0;
};

/// One second of a machine on which updating and drawing cost that many milliseconds.
Second RunMachine(double update, double draw)
{
    Second second;
    Pace pace(0);
    double now = 0;
    while (now < 999.9) {
        second.beats++;
        const bool draws = pace.Start(now);
        second.drawings += draws;
        now = std::max(now + update + (draws ? draw : 0), pace.Due());
    }
    return second;
}

} // namespace

TEST(Pace, HoldsSixtyBeatsWhateverDrawingCosts)
{
    struct
    {
        double update, draw;
        int beats, fewest_drawings, most_drawings;
    } const cases[] = {
        {0.1, 5, 60, 60, 60}, // all is well
        {2, 18, 60, 40, 52},  // drawing is a little too slow
        {2, 29, 60, 28, 32},  // every other beat goes without
        {20, 5, 47, 12, 40},  // the updates alone are too slow: what is missed stays missed
        {2, 100, 18, 8, 10},  // each drawing costs several beats
    };
    for (const auto& machine : cases) {
        SCOPED_TRACE(testing::Message() << machine.update << " + " << machine.draw << " ms");
        const Second second = RunMachine(machine.update, machine.draw);
        EXPECT_NEAR(second.beats, machine.beats, 2);
        EXPECT_GE(second.drawings, machine.fewest_drawings);
        EXPECT_LE(second.drawings, machine.most_drawings);
    }
}

TEST(Pace, TheFirstBeatDrawsEvenIfItIsLate)
{
    EXPECT_TRUE(Pace(0).Start(10));
}

TEST(Pace, ALongStopIsOneLateBeatAndNoBurst)
{
    Pace pace(0);
    pace.Start(0);
    EXPECT_FALSE(pace.Start(1000));
    EXPECT_GT(pace.Due(), 1000);
    EXPECT_LT(pace.Due(), 1001 + Pace::PERIOD);
    EXPECT_TRUE(pace.Start(pace.Due()));
}
