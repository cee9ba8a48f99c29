/*
 * Drives buttons with simulated fingers and mouse and counts their clicks. `Place` puts a button
 * on the stage and, through `hand.offer`, passes touches to its `CheckTouch`; clearing the offer
 * leaves the pointer as the only way in. Frames move the button's animation on. The test of the
 * protected button also calls `Update` with the elapsed seconds, so that the length of a hold can
 * be measured.
 */
#include "core/UI/Button.h"

#include "core/Hand.h"
#include "core/UI/ButtonProtected.h"
#include "core/UI/GlobalMessage.h"

#include "runtime/display/Box.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

// The middle of a button of the default size, which covers 100 to 200 both ways.
constexpr Point ON_IT = {150, 150};

class ButtonTest : public testing::Test, public Object
{
public:
    template <class T>
    Ref<T> Place(double width = 100, double height = 100)
    {
        const auto button = Make<T>(Symbol());
        button->Add(Make<Box>(width, height));
        button->SetPosition(100, 100);
        hand.stage->Add(button);
        // Each placement replaces the offer, so only the newest button is offered touches.
        hand.offer = [button](const Ref<InputPoint>& point) { button->CheckTouch(point); };
        return button;
    }

    void OnClick(Button&) { clicks++; }
    void OnHeld(ButtonProtected&) { clicks++; }

    Hand hand;
    int clicks = 0;
};

struct Way
{
    const char* name;
    bool by_mouse;
    bool offered; // to `CheckTouch`, or heard from the pointer alone
    int frames;   // from press to release
};

} // namespace

TEST_F(ButtonTest, ClicksOnceHoweverItIsPressed)
{
    // With 0 frames the release follows the press directly, and the click must not be lost. A
    // button that is offered the touch may hear the pointer as well and must still click once.
    for (const Way& way : {Way{"a finger", false, true, 5}, Way{"a quick finger", false, true, 0},
                           Way{"a finger as pointer", false, false, 5}, Way{"a quick one", false, false, 0},
                           Way{"the mouse", true, true, 5}, Way{"a quick click", true, true, 0},
                           Way{"the mouse as pointer", true, false, 5}}) {
        SCOPED_TRACE(way.name);
        hand.Frame(4);
        MultitouchInput::Init(hand.stage); // the mouse counts again
        const auto button = Place<Button>();
        button->callback_click = {this, &ButtonTest::OnClick};
        if (!way.offered)
            hand.offer = nullptr;
        // The second tap shows that the first left nothing behind that blocks or doubles a click.
        for (int taps = 1; taps <= 2; taps++) {
            clicks = 0;
            way.by_mouse ? Runtime::Input::MousePress(ON_IT, 1) : hand.Press(ON_IT);
            hand.Frame(way.frames);
            way.by_mouse ? Runtime::Input::MouseRelease(ON_IT, 1) : hand.Lift(ON_IT);
            hand.Frame();
            EXPECT_EQ(clicks, 1);
        }
        hand.stage->Remove(button);
    }
}

TEST_F(ButtonTest, IsClickedWhenItsSpringIsAtItsHeight)
{
    const auto button = Place<Button>();
    hand.Press(ON_IT);
    hand.Frame();
    int frames = 1;
    // `Clicked` answers true once and then resets, so the check after the loop expects false. The
    // finger is never lifted here: the press alone starts the spring.
    for (; !button->Clicked() && frames < 60; frames++)
        hand.Frame();
    EXPECT_NEAR(frames, 6, 1) << "a tenth of a second";
    EXPECT_FALSE(button->Clicked());
    EXPECT_GT(button->Width(), 100);
    hand.Frame(12);
    EXPECT_EQ(button->Width(), 100);
    EXPECT_TRUE(ButtonsController::active_buttons.empty());
}

TEST_F(ButtonTest, GrowsByAShareOfItsSizeButNeverMuch)
{
    // Width and height together grow by 14 percent, but by no more than 14. A size of 25 gives 50
    // * 0.14 = 7, while 200 would give 56 and is held to 14.
    for (const auto& [size, growth] : {std::pair(25.0, 50 * 0.14), std::pair(200.0, 14.0)}) {
        const auto button = Place<Button>(size, size);
        button->SetClicked();
        while (button->anim_state == Button::STAT_CLICK_IN)
            hand.Frame();
        EXPECT_NEAR(button->Width() + button->Height(), 2 * size + growth, 1e-9);
        // The button grows about its middle. The centre is in its own coordinates, so its position
        // on the stage does not enter.
        EXPECT_NEAR(button->Bounds().Centre().x, size / 2, 1e-9);
        hand.Frame(20);
    }
}

TEST_F(ButtonTest, IgnoresFingersThatHaveWandered)
{
    const auto button = Place<Button>();
    button->callback_click = {this, &ButtonTest::OnClick};
    for (const auto& [distance, expected] : {std::pair(28, 0), std::pair(27, 1)}) {
        clicks = 0;
        const auto point = Make<InputPoint>(ON_IT);
        point->distance = distance;
        // The button takes the touch in both cases, hence true, but at a distance of 28 it no
        // longer clicks.
        EXPECT_TRUE(button->CheckTouch(point));
        EXPECT_EQ(clicks, expected);
    }
    // One unit to the left of the button's edge at 100.
    EXPECT_FALSE(button->CheckTouch(Make<InputPoint>(Point{99, 150})));
    button->SetVisible(false);
    EXPECT_FALSE(button->CheckTouch(Make<InputPoint>(ON_IT)));
}

TEST_F(ButtonTest, IsDeafToThePointerAloneWhileInactive)
{
    const auto button = Place<Button>();
    button->callback_click = {this, &ButtonTest::OnClick};
    button->Deactivate();
    EXPECT_EQ(button->Alpha(), 0.5);
    hand.offer = nullptr;
    hand.Press(ON_IT);
    hand.Frame();
    hand.Lift(ON_IT);
    hand.Frame();
    EXPECT_EQ(clicks, 0);
    // An offered touch clicks even an inactive button, so a caller of `CheckTouch` must pass over
    // inactive buttons itself if they are to stay quiet.
    button->CheckTouch(Make<InputPoint>(ON_IT));
    EXPECT_EQ(clicks, 1);
    button->Activate();
    EXPECT_EQ(button->Alpha(), 1);
}

TEST_F(ButtonTest, AsksToHoldAProtectedButton)
{
    struct Hold
    {
        const char* name;
        double seconds;
        double wander;
        int clicks;
    };
    // With the 0.05 seconds before the move, 2.55 seconds are too short and 4.05 are enough.
    // Moving by 5 is forgiven, while moving by 30 ends the hold.
    for (const Hold& hold : {Hold{"tap", 0.1, 0, 0}, Hold{"nearly", 2.5, 0, 0}, Hold{"held", 4, 5, 1},
                             Hold{"wandered", 4, 30, 0}}) {
        SCOPED_TRACE(hold.name);
        const auto button = Place<ButtonProtected>();
        button->locked = true;
        button->callback_click = {this, &ButtonTest::OnHeld};
        clicks = 0;
        const auto wait = [&](double seconds) {
            for (int i = 0; i < seconds * 60; i++) {
                hand.Frame();
                button->Update(1.0 / 60);
            }
        };
        hand.Press(ON_IT);
        wait(0.05);
        hand.Move(ON_IT + Point{hold.wander, 0});
        wait(hold.seconds);
        hand.Lift(ON_IT);
        // Leaves time for a late click to show up before the count is checked.
        wait(1);
        EXPECT_EQ(clicks, hold.clicks);
        EXPECT_EQ(button->Clicked(), hold.clicks == 1);
        hand.stage->Remove(button);
    }

    const auto button = Place<ButtonProtected>();
    button->callback_click = {this, &ButtonTest::OnHeld};
    clicks = 0;
    // Press and release come without a frame or an `Update` between them, so no holding time can
    // have been measured.
    hand.Press(ON_IT);
    hand.Lift(ON_IT);
    hand.Frame();
    EXPECT_EQ(clicks, 1) << "without the lock a tap is enough";
}
