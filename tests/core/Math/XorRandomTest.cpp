/*
 * Checks the random numbers for exact repetition and for their range, and a few helpers for
 * geometry and rounding. A seed fixes the whole sequence, so the tests can compare draws one by
 * one, or collect thousands in a set and expect the same set on every run.
 */
#include "core/Math/XorRandom.h"

#include "core/Math/MathUtils.h"
#include "core/QuietLog.h"

#include "runtime/display/DisplayObject.h"

#include <gtest/gtest.h>
#include <set>

using namespace Velm;

namespace
{

std::set<int> Drawn(double min, double max)
{
    std::set<int> drawn;
    XorRandom::SetSeed(4711);
    for (int i = 0; i < 5000; i++)
        drawn.insert(XorRandom::Range(min, max));
    return drawn;
}

} // namespace

TEST(XorRandomTest, RepeatsARecordedSeed)
{
    XorRandom::SetSeed(1.9);
    // Seed 1.9 is cut to 1. The steps s ^= s << 21, s ^= s >> 3 and s ^= s << 4 then turn 1 into
    // these six bits.
    const double first = (1 << 25) + (1 << 22) + (1 << 21) + (1 << 18) + (1 << 4) + 1;
    EXPECT_DOUBLE_EQ(XorRandom::Random(), first / 4294967295.0);
    std::vector<double> draws;
    for (int i = 0; i < 100; i++)
        draws.push_back(XorRandom::Random());
    XorRandom::SetSeed(1);
    XorRandom::Range(0, 9); // one draw as well
    for (const double draw : draws)
        EXPECT_EQ(XorRandom::Random(), draw);
}

TEST(XorRandomTest, StaysInsideItsRange)
{
    const std::set<int> digits = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    EXPECT_EQ(Drawn(0, 9.9), digits);
    EXPECT_EQ(Drawn(5, 5), std::set<int>{5});
    EXPECT_EQ(Drawn(-1, 1), (std::set<int>{0, 1})) << "cut toward zero";

    const QuietLog quiet;
    EXPECT_EQ(Drawn(3, 1), (std::set<int>{1, 2, 3}));

    // The state before the one of all ones, found by taking the three steps back.
    uint32_t state = 0xFFFFFFFF;
    // Solves x ^ shifted(x) = target by repetition. Until all bits are right, each pass settles at
    // least as many more as the shift is wide, so 32 passes are enough.
    const auto undo = [&state](auto shifted) {
        const uint32_t target = state;
        for (int i = 0; i < 32; i++)
            state = target ^ shifted(state);
    };
    undo([](uint32_t s) { return s << 4; });
    undo([](uint32_t s) { return s >> 3; });
    undo([](uint32_t s) { return s << 21; });
    XorRandom::SetSeed(state);
    // All ones divided by 4294967295 is exactly 1, the largest draw there is.
    EXPECT_EQ(XorRandom::Random(), 1);
    XorRandom::SetSeed(state);
    EXPECT_EQ(XorRandom::Range(0, 2), 2) << "the end of a list, not beyond it";
}

TEST(MathUtilsTest, FindsWhatReachesIntoTheScreen)
{
    const auto object = Runtime::Make<Runtime::Shape>();
    EXPECT_TRUE(MathUtils::ObjectIsPartiallyInScreenArea(*object));
    // Both edges, 0 and 1024, still count as inside.
    for (const auto& [x, is_inside] :
         {std::pair(0.0, true), {1024.0, true}, {-1.0, false}, {1025.0, false}}) {
        object->SetPosition(x, 300);
        EXPECT_EQ(MathUtils::ObjectIsPartiallyInScreenArea(*object), is_inside) << x;
    }
}

TEST(MathUtilsTest, CutsAndConverts)
{
    EXPECT_DOUBLE_EQ(MathUtils::RadianToDegree(MathUtils::DegreeToRadian(90)), 90);
    // Digits are cut downward, not toward zero: -12.34 becomes -13.
    EXPECT_DOUBLE_EQ(MathUtils::SetPrecisionN(-1.234, 1), -1.3);
    // 10.9 is cut to 10 and so still lies on the edge, which counts as inside.
    EXPECT_TRUE(MathUtils::PointIsInRect(10.9, 5, 0, 0, 10, 5));
    EXPECT_FALSE(MathUtils::PointIsInRect(11, 5, 0, 0, 10, 5));
}
