/*
 * Checks the life of a touch from the first press until it is dropped, for fingers and for the
 * mouse. `Hand` offers each new touch once, and the fixture collects it in `touches`, in the order
 * of their offering. The tests then compare the touch's state from frame to frame, its way and its
 * distance. The references stay valid after the input has dropped a touch, so its last values can
 * still be read.
 */
#include "core/Input/MultitouchInput.h"

#include "core/Hand.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

class MultitouchInputTest : public testing::Test
{
protected:
    MultitouchInputTest()
    {
        hand.offer = [this](const Ref<InputPoint>& point) { touches.push_back(point); };
    }

    /// The states of a touch from now on, "x" once it has been dropped.
    std::string States(const Ref<InputPoint>& touch, int frames)
    {
        std::string states;
        for (int i = 0; i < frames; i++) {
            // Read before the frame runs, so the first digit is the state at the time of the call.
            states += touch->deleted ? "x" : std::to_string(touch->GetState());
            hand.Frame();
        }
        return states;
    }

    Hand hand;
    std::vector<Ref<InputPoint>> touches; // as they were offered
};

} // namespace

TEST_F(MultitouchInputTest, KeepsATouchForThreeFramesAfterItsEnd)
{
    hand.Press({100, 100});
    hand.Lift({100, 100});
    hand.Frame();
    // A new touch reports 1 even though its finger is already up, and then passes through the
    // ending states 3, 5 and 6 before it is dropped. A held one starts from 2, which is
    // `STATE_ACTIVE`, and ends the same way.
    EXPECT_EQ(States(touches.at(0), 5), "1356x") << "a tap within one frame";

    hand.Press({100, 100});
    hand.Frame(3);
    EXPECT_EQ(touches.at(1)->GetState(), InputPoint::STATE_ACTIVE);
    hand.Lift({100, 100});
    EXPECT_EQ(States(touches.at(1), 5), "2356x") << "a held one";
    EXPECT_EQ(touches.size(), 2u) << "each is offered once";
}

TEST_F(MultitouchInputTest, TakesAQuickSecondTapAsATouchOfItsOwn)
{
    hand.Press({100, 100});
    hand.Lift({100, 100});
    hand.Frame();
    // The first tap is still in its ending states here. The second must neither move it nor be
    // swallowed by it.
    hand.Press({110, 100});
    hand.Lift({110, 100});
    hand.Frame();
    ASSERT_EQ(touches.size(), 2u);
    EXPECT_EQ(touches[0]->x, 100);
    EXPECT_EQ(touches[1]->x, 110);
}

// Under X11 GNOME reports a touch only once it has moved on, and a slow computer takes several events at
// once.
TEST_F(MultitouchInputTest, OffersATouchWhereItBeganAlsoIfItHasMovedOn)
{
    std::vector<Point> offered;
    hand.offer = [&](const Ref<InputPoint>& point) {
        touches.push_back(point);
        // Copies the place at the moment of the offer, because the touch itself goes on moving. It
        // reads 100 when offered and 160 after the frame.
        offered.push_back(*point);
    };
    hand.Press({100, 100});
    hand.Move({130, 100});
    hand.Move({160, 100});
    Runtime::Input::MousePress({300, 100}, 1);
    Runtime::Input::MouseMove({360, 100});
    hand.Frame();
    EXPECT_EQ(offered, (std::vector<Point>{{100, 100}, {300, 100}}));
    EXPECT_EQ(touches[0]->x, 160)
        << "it plays where the finger is, since that may be lifted in the next frame";
    // The way since the press counts in full: 360 - 300.
    EXPECT_EQ(touches.at(1)->dx, 60);
}

TEST_F(MultitouchInputTest, FollowsTwoFingersAndTheirWays)
{
    hand.Press({100, 100}, 1);
    hand.Press({500, 500}, 2);
    hand.Frame();
    hand.Move({120, 100}, 1);
    hand.Frame();
    EXPECT_EQ(touches.at(0)->dx, 20);
    EXPECT_EQ(touches.at(1)->dx, 0);
    hand.Move({100, 100}, 1);
    hand.Move({900, 500}, 2); // there and back within one frame is no way
    hand.Move({500, 500}, 2);
    hand.Frame();
    EXPECT_EQ(touches[0]->dx, -20);
    // `dx` is the way within one frame and has a sign, while `distance` adds up the lengths: 20
    // there and 20 back make 40.
    EXPECT_EQ(touches[0]->distance, 40);
    EXPECT_EQ(touches[1]->distance, 0);
    hand.Lift({100, 100}, 1);
    hand.Frame(5);
    EXPECT_TRUE(touches[0]->deleted);
    EXPECT_EQ(touches[1]->GetState(), InputPoint::STATE_ACTIVE);
}

TEST_F(MultitouchInputTest, AFingerThatTremblesStaysWhereItIs)
{
    hand.Press({100, 100});
    for (int frame = 0; frame < 100; frame++) {
        hand.Move({100.0 + frame % 2, 100});
        hand.Frame();
    }
    const Ref<InputPoint> touch = touches.at(0);
    // A hundred frames of trembling between 100 and 101 count as 1, not as the 99 single steps.
    EXPECT_EQ(touch->distance, 1);
    EXPECT_TRUE(touch->IsResting());

    hand.Move({150, 100});
    // After a real move the finger isn't resting yet at 20 frames, but it is by 40. The distance
    // grows from 1 by the 49 between 101 and 150.
    hand.Frame(20);
    EXPECT_FALSE(touch->IsResting());
    hand.Frame(20);
    EXPECT_TRUE(touch->IsResting());
    EXPECT_EQ(touch->distance, 50);
}

TEST_F(MultitouchInputTest, DropsATouchThatTheSystemTakesAwayWhichIsNoTap)
{
    hand.Press({100, 100});
    Runtime::Input::MousePress({200, 100}, 1);
    hand.Frame(2);
    Runtime::Input::LiftFingers();
    Runtime::Input::LiftMouse();
    // There are no ending states in this case: the touch goes from active to dropped in one frame.
    // Its infinite distance keeps it from passing any limit for a tap.
    EXPECT_EQ(States(touches.at(0), 2), "2x");
    for (const Ref<InputPoint>& touch : {touches[0], touches.at(1)}) {
        EXPECT_TRUE(touch->HasEnded());
        EXPECT_EQ(touch->distance, INFINITY);
    }
}

TEST_F(MultitouchInputTest, HoldsATouchThatTheGameHasEndedUntilItsFingerIsLifted)
{
    hand.Press({100, 100});
    hand.Frame(2);
    touches.at(0)->EndManually();
    // 7 marks the end made by hand, then the usual states follow. The touch stays at 6 for as long
    // as the finger is down, since dropping it would let the same finger count as a new touch.
    EXPECT_EQ(States(touches[0], 6), "735666");
    hand.Move({300, 300});
    hand.Frame();
    EXPECT_EQ(touches.size(), 1u) << "the same finger begins no new touch";
    hand.Lift({300, 300});
    hand.Frame();
    EXPECT_TRUE(touches[0]->deleted);
}

TEST_F(MultitouchInputTest, DropsATouchThatTheGameEndsAfterItsFingerIsLifted)
{
    hand.Press({100, 100});
    hand.Frame(2);
    hand.Lift({100, 100});
    hand.Frame();
    touches.at(0)->EndManually();
    // The finger is already up, so nothing holds the touch at 6 and it is dropped after it.
    EXPECT_EQ(States(touches[0], 5), "7356x");
}

TEST_F(MultitouchInputTest, HasASecondFingerForTheMouse)
{
    using Mouse = Runtime::Input;
    Mouse::MousePress({100, 100}, 1);
    hand.Frame();
    // Alt is a switch, not a key to be held. While it is on, releasing the button leaves the first
    // touch active and the next press begins a second one.
    Mouse::KeyPress(Key::ALT, 0);
    Mouse::MouseRelease({100, 100}, 1);
    Mouse::MousePress({300, 100}, 1);
    Mouse::MouseMove({310, 100});
    hand.Frame(2);
    ASSERT_EQ(touches.size(), 2u);
    EXPECT_EQ(touches[0]->GetState(), InputPoint::STATE_ACTIVE);
    EXPECT_EQ(touches[1]->x, 310);
    // Shift changes which of the two touches the mouse moves: now the first goes to 90 and the
    // second stays at 310.
    Mouse::KeyPress(Key::SHIFT, 0);
    Mouse::MouseMove({90, 100});
    hand.Frame();
    EXPECT_EQ(touches[0]->x, 90);
    EXPECT_EQ(touches[1]->x, 310);
    Mouse::KeyPress(Key::SHIFT, 0);
    // Switching Alt off ends the pair, and the first touch is gone in the next frame.
    Mouse::KeyPress(Key::ALT, 0);
    hand.Frame();
    EXPECT_TRUE(touches[0]->deleted);
}

TEST_F(MultitouchInputTest, FollowsTheMouseWhateverFingersDo)
{
    using Mouse = Runtime::Input;
    Mouse::MousePress({100, 100}, 1);
    Mouse::MousePress({200, 100}, 1); // the release was missed
    hand.Frame();
    ASSERT_EQ(touches.size(), 1u);
    // Two presses without a release give one touch, at the later place. The jump from 100 to 200
    // isn't part of its way, so its distance ends at 10.
    EXPECT_EQ(touches[0]->x, 200);
    // This finger is never lifted in the test, and the mouse must be followed all the same.
    hand.Press({300, 300}); // some systems never report the end of a touch that they take away
    Mouse::MouseMove({210, 100});
    hand.Frame();
    EXPECT_EQ(touches[0]->x, 210);
    Mouse::MouseRelease({210, 100}, 1);
    hand.Frame(5);
    EXPECT_EQ(touches[0]->distance, 10);
    Mouse::MousePress({100, 100}, 1);
    hand.Frame();
    EXPECT_EQ(touches.size(), 3u);
}

TEST_F(MultitouchInputTest, MarksTouchesForTesters)
{
    InputPoint::debug = true;
    hand.Press({100, 200});
    hand.Frame();
    // The flag is on only in the frame in which the touch appears. The mark made then keeps
    // following the touch and leaves the stage with it.
    InputPoint::debug = false;
    const Ref<DisplayObject> mark = touches.at(0)->shape;
    ASSERT_TRUE(mark && mark->IsOnStage());
    hand.Move({150, 200});
    hand.Frame();
    EXPECT_EQ(mark->Position(), (Point{150, 200}));
    hand.Lift({150, 200});
    hand.Frame(5);
    EXPECT_FALSE(mark->IsOnStage());
}
