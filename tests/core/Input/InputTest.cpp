/*
 * Follows keys, the mouse and its wheel from the runtime's events to the values that the game
 * polls once per frame. Events are queued through `Runtime::Input`, a frame of `Hand` dispatches
 * them, and `Velm::Input` is read afterwards.
 */
#include "core/Input/Input.h"

#include "core/Hand.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

class VelmInputTest : public testing::Test
{
protected:
    std::string States(int key, int frames)
    {
        std::string states;
        for (int i = 0; i < frames; i++) {
            // The frame runs before the key is read, so the first digit already includes the
            // events queued before the call.
            hand.Frame();
            states += std::to_string(Velm::Input::GetKey(key));
        }
        return states;
    }

    Velm::Hand hand;
};

std::string heard; // by a callback

} // namespace

TEST_F(VelmInputTest, TellsWhatAKeyDoesInEachFrame)
{
    EXPECT_EQ(States(Key::SPACE, 1), "0");
    Input::KeyPress(Key::SPACE, ' ');
    // The digits are 0 for a key at rest, 2 in the frame of the press, 3 while it is held and 1 in
    // the frame of the release.
    EXPECT_EQ(States(Key::SPACE, 3), "233");
    Input::KeyPress(Key::SPACE, ' ', true);
    EXPECT_EQ(States(Key::SPACE, 2), "23") << "it repeats";
    Input::KeyRelease(Key::SPACE);
    EXPECT_EQ(States(Key::SPACE, 2), "10");

    Input::KeyPress(Key::LEFT, 0);
    Input::KeyRelease(Key::LEFT);
    // The release wins, so a key that is pressed and let go between two frames never reports 2 or
    // 3.
    EXPECT_EQ(States(Key::LEFT, 2), "10") << "within one frame";
}

TEST_F(VelmInputTest, KeepsTheBackKeyFromTheSystemAndLatchesItForOneFrame)
{
    Input::KeyPress(Key::BACK, 0);
    hand.Frame();
    EXPECT_TRUE(Velm::Input::clicked_back);
    EXPECT_FALSE(hand.application->IsExiting());
    hand.Frame();
    EXPECT_FALSE(Velm::Input::clicked_back);
}

TEST_F(VelmInputTest, AddsUpTheWheelAndTheMouse)
{
    Input::MouseMove({100, 100});
    // Gives the mouse a known place, from which the next move is measured: 130 - 100 and 110 - 100
    // make {30, 10}.
    hand.Frame();
    Input::MouseMove({130, 110});
    Input::MouseWheel({130, 110}, 1);
    Input::MouseWheel({130, 110}, 3);
    Input::MouseWheel({130, 110}, -1);
    hand.Frame();
    // The amounts 1, 3 and -1 come to 1 here and not to their plain sum of 3.
    EXPECT_EQ(Velm::Input::mouse_wheel, 1);
    EXPECT_EQ(Velm::Input::mouse_diff, (Point{30, 10}));
    EXPECT_TRUE(Velm::Input::mouse_moved);
    hand.Frame();
    EXPECT_EQ(Velm::Input::mouse_wheel, 0);
    EXPECT_EQ(Velm::Input::mouse_diff, Point{});
    EXPECT_FALSE(Velm::Input::mouse_moved);
}

TEST_F(VelmInputTest, TellsCallbacksOfEveryKey)
{
    // The plus turns the lambda into a plain function pointer, which can't capture; that is why
    // `heard` is global. The same pointer is needed again to remove the callback.
    const Velm::Input::KBCallback callback =
        +[](int character, bool is_press) { heard += std::string(is_press ? "+" : "-") + char(character); };
    Velm::Input::AddKBCallback(callback);
    Input::KeyPress(Key::A, 'a');
    Input::KeyRelease(Key::A, 'a');
    hand.Frame();
    Velm::Input::RemoveKBCallback(callback);
    Input::KeyPress(Key::A, 'a');
    hand.Frame();
    EXPECT_EQ(heard, "+a-a");
}
