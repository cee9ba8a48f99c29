/*
 * Takes and gives back areas of random size 5000 times and checks that each one granted lies
 * inside the square and overlaps none still held.
 */
#include "runtime/screen/Shelves.h"

#include <gtest/gtest.h>
#include <random>

using namespace Runtime;

TEST(Shelves, GiveRoomToEachAlone)
{
    constexpr int SIDE = 256;
    Shelves shelves(SIDE, SIDE);
    std::vector<Area> taken;
    // A fixed seed, so that each run repeats the same series.
    std::mt19937 random(1);
    int refused = 0;
    for (int i = 0; i < 5000; i++) {
        if (taken.size() > 20 && random() % 2) {
            // The order in taken has no meaning, so moving the chosen area to the back makes it
            // cheap to remove.
            std::swap(taken[random() % taken.size()], taken.back());
            shelves.Give(taken.back());
            taken.pop_back();
        }
        const Area area = shelves.Take(1 + int(random() % 60), 1 + int(random() % 60));
        if (area.IsEmpty()) {
            refused++;
            continue;
        }
        ASSERT_TRUE(area.x >= 0 && area.y >= 0 && area.Right() <= SIDE && area.Bottom() <= SIDE);
        for (const Area& other : taken)
            ASSERT_TRUE(area.Intersection(other).IsEmpty());
        taken.push_back(area);
    }
    EXPECT_GT(refused, 0);
    for (const Area& area : taken)
        shelves.Give(area);
    EXPECT_TRUE(shelves.IsEmpty());
    EXPECT_FALSE(shelves.Take(SIDE, SIDE).IsEmpty()); // in one piece again
    EXPECT_TRUE(shelves.Take(1, 1).IsEmpty());
}
