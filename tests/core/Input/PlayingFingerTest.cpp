/*
 * Checks which of several fingers is taken as the one that plays, when a thumb or palm lies on the
 * screen too. Every new touch is offered to `PlayingFinger`, and `EndsStroke` is asked once after
 * each frame, so `strokes` counts how often a stroke has ended. Finger number n stays at the
 * height of 100 * n, from which `Playing` gets the number back.
 */
#include "core/Input/PlayingFinger.h"

#include "core/Hand.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

struct PlayingFingerTest : testing::Test
{
    PlayingFingerTest()
    {
        hand.offer = [this](const Ref<InputPoint>& touch) { finger.Offer(touch); };
    }
    /// Moves a finger to the right, by a little in each frame.
    void Draw(int number, int frames = 20)
    {
        for (int frame = 0; frame < frames; frame++) {
            // `x` starts at 0 for a new number and is kept between calls, so a finger is lifted
            // and pressed again where it last was.
            hand.Move({x[number] += 5, 100.0 * number}, number);
            Frame();
        }
    }
    void Press(int number)
    {
        hand.Press({x[number], 100.0 * number}, number);
        Frame();
    }
    void Lift(int number)
    {
        hand.Lift({x[number], 100.0 * number}, number);
        // Five frames let the touch pass through its ending states and be dropped.
        Frame(5);
    }
    void Frame(int count = 1)
    {
        for (int i = 0; i < count; i++) {
            hand.Frame();
            strokes += finger.EndsStroke();
        }
    }
    /// Returns the number of the finger that plays, or 0.
    int Playing() const { return finger.touch ? int(finger.touch->y / 100) : 0; }

    Hand hand;
    PlayingFinger finger;
    std::map<int, double> x;
    int strokes = 0; // that have ended
};

} // namespace

TEST_F(PlayingFingerTest, IsTheLastOneBesideAThumbThatRests)
{
    Press(1);
    Frame(60);
    EXPECT_EQ(Playing(), 1);
    for (const int number : {2, 3}) {
        Press(number);
        EXPECT_EQ(Playing(), number);
        Draw(number);
        Lift(number);
        // The resting thumb doesn't take over again when the other finger leaves.
        EXPECT_EQ(Playing(), 0);
    }
    // One stroke each for the thumb and the fingers 2 and 3.
    EXPECT_EQ(strokes, 3);
}

TEST_F(PlayingFingerTest, GoesOnWhileAPalmLiesDownBesideIt)
{
    Press(1);
    Draw(1);
    Press(2);
    Draw(1);
    EXPECT_EQ(Playing(), 1);
    EXPECT_EQ(strokes, 0);

    // Four frames of 5 pixels are enough to take over while finger 1 pauses, and this ends its
    // stroke.
    Draw(2, 4); // the other hand begins to draw
    EXPECT_EQ(Playing(), 2);
    EXPECT_EQ(strokes, 1);
    Lift(1);
    EXPECT_EQ(Playing(), 2);
}

TEST_F(PlayingFingerTest, IsTheNewestOfTwoThatMove)
{
    Press(1);
    Draw(1);
    Press(2);
    for (int frame = 0; frame < 5; frame++) {
        hand.Move({x[1] += 5, 100}, 1);
        // `Draw` runs the frame, so both moves fall into the same one.
        Draw(2, 1);
    }
    EXPECT_EQ(Playing(), 2);
}

TEST_F(PlayingFingerTest, MayPauseBesideAThumbThatCameLater)
{
    Press(1);
    Press(2);
    Draw(1);
    EXPECT_EQ(Playing(), 1);
    // A pause of 60 frames doesn't hand the play to finger 2, which has not moved.
    Frame(60);
    EXPECT_EQ(Playing(), 1);
    Draw(1);
    EXPECT_EQ(Playing(), 1);
}
