/*
 * Drives a scroll pane by hand through its own Update, one step of a tenth of a second at a time,
 * and compares the content's position with worked numbers. A test moves or lifts a simulated
 * finger, or turns the mouse wheel, and then lets the pane step. The pane has to take the finger
 * with CheckTouch before a drag has any effect.
 */
#include "core/UI/ScrollPane.h"

#include "core/Hand.h"

#include "runtime/display/Box.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

constexpr double DT = 0.1;

/// A pane of 100 x 300 at (50, 50) with a border of 10, over a content 1000 high.
class ScrollPaneTest : public testing::Test
{
protected:
    ScrollPaneTest()
    {
        // The pane takes its place from the content: once shown, the content lies at (60, 60),
        // which is this point plus the border.
        content->SetPosition(50, 50);
        hand.stage->Add(content);
        pane->Init(content, 100, 300);
        pane->Show();
    }

    void Step() { pane->Update(DT); }
    /// Moves the finger that the pane follows.
    void Drag(double dy)
    {
        finger->SetPosition(finger->x, finger->y + dy);
        finger->Prepare();
        finger->last_y = finger->y;
        Step();
    }
    void Lift()
    {
        // The lift is noticed in a step of its own without movement, so the speed drops by a
        // fifth, from -120 to -96, before the glide begins.
        finger->deleted = true;
        Drag(0);
    }

    Hand hand;
    const Ref<Box> content = Make<Box>(80, 1000);
    const Ref<ScrollPane> pane = Make<ScrollPane>();
    const Ref<InputPoint> finger = Make<InputPoint>(Point{100, 200});
};

} // namespace

TEST_F(ScrollPaneTest, FollowsAFingerAndGlidesOn)
{
    EXPECT_EQ(content->Position(), (Point{60, 60}));
    ASSERT_TRUE(pane->CheckTouch(finger));
    Drag(-60);
    EXPECT_EQ(content->Y(), 0);
    EXPECT_DOUBLE_EQ(pane->inertion.y, -120); // a fifth of 600 pixels a second
    Lift();
    EXPECT_EQ(pane->state, ScrollPane::STAT_INERTION);
    EXPECT_DOUBLE_EQ(pane->inertion.y, -96);
    Step();
    // The speed decays before it moves the content: -96 x 0.92 x 0.1 = -8.832.
    EXPECT_DOUBLE_EQ(content->Y(), -8.832);
    int steps = 1;
    for (; pane->state == ScrollPane::STAT_INERTION; steps++)
        Step();
    EXPECT_EQ(steps, 55); // 96 x 0.92^55 is the first below 1
    EXPECT_EQ(content->X(), 60) << "it fits in its width";
}

TEST_F(ScrollPaneTest, StopsHardAtBothEnds)
{
    pane->CheckTouch(finger);
    Drag(50);
    EXPECT_EQ(content->Y(), 60);
    Drag(-5000);
    EXPECT_EQ(content->Y(), -660); // 350 - 10 - 1000
    pane->StopScroll();
    // ScrollToPos doesn't clamp and gives 500 + 10, whereas SetPosition with the same value ends
    // at the upper limit of 60.
    pane->ScrollToPos({0, 500});
    EXPECT_EQ(content->Y(), 510) << "as told";
    pane->SetPosition(0, 500);
    EXPECT_EQ(content->Y(), 60);
    pane->ScrollToEnd();
    EXPECT_EQ(content->Y(), -660);
}

TEST_F(ScrollPaneTest, TakesTouchesWithinItsPaneAlone)
{
    EXPECT_FALSE(pane->TestPoint({50, 200}));
    EXPECT_TRUE(pane->TestPoint({51, 200}));
    pane->ExtendScrollArea(20, 0);
    EXPECT_TRUE(pane->TestPoint({31, 200}));
    // 1000 x 0.28 = 280 is exactly the height inside the borders, so nothing is left to scroll and
    // the touch is refused.
    content->SetScale(1, 0.28);
    pane->Resized();
    EXPECT_FALSE(pane->CheckTouch(finger)) << "all of it is seen";
    EXPECT_EQ(content->Y(), 60);
}

TEST_F(ScrollPaneTest, AnswersTheWheelUnderTheMouse)
{
    const auto turn = [this](Point at, int notches) {
        Runtime::Input::MouseWheel(at, notches);
        hand.Frame();
        Step();
    };
    turn({500, 500}, -1);
    EXPECT_EQ(content->Y(), 60);
    turn({100, 200}, -1);
    EXPECT_TRUE(pane->mouse_scrolling);
    EXPECT_NEAR(content->Y(), 60 - 72, 1);
    EXPECT_EQ(pane->state, ScrollPane::STAT_INERTION);
}
