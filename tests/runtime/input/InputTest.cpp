/*
 * Feeds touches and keys into Input as the system would and compares what a listener hears. Input
 * keeps the events until Update, so the tests make their calls first and then ask Heard, which
 * runs Update and returns the text. The state of Input is global, so the fixture resets it after
 * each test.
 */
#include "runtime/input/Input.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

/// Writes down all that is handed out.
struct Listener : Object
{
    Listener()
    {
        Input::on_touch_begin.Add(this, &Listener::Begin);
        Input::on_touch_move.Add(this, &Listener::Move);
        Input::on_touch_end.Add(this, &Listener::End);
        Input::on_key_press.Add(this, &Listener::Press);
        Input::on_key_release.Add(this, &Listener::Release);
    }
    // Writes the kind and the whole part of x, such as "begin1 ", so order and position can be
    // compared as one text.
    void Note(const char* what, const TouchEvent& event)
    {
        ids.push_back(event.id);
        heard += what + std::to_string(int(event.position.x)) + " ";
    }
    void Begin(TouchEvent& event) { Note("begin", event); }
    void Move(TouchEvent& event) { Note("move", event); }
    void End(TouchEvent& event) { Note("end", event); }
    void Press(KeyEvent& event)
    {
        heard += (event.repeated ? "repeat" : "press") + std::to_string(event.code) + " ";
        event.PreventDefault();
    }
    void Release(KeyEvent& event) { heard += "release" + std::to_string(event.code) + " "; }

    // Empties the text but keeps `ids`, which goes on growing through a test.
    std::string Heard()
    {
        Input::Update();
        return std::exchange(heard, "");
    }

    std::string heard;
    std::vector<uint32_t> ids;
};

struct InputTest : testing::Test
{
    // Runs before the listener is released, since members are destroyed after the body of the
    // destructor.
    ~InputTest() override { Input::Reset(); }
    Ref<Listener> listener = Make<Listener>();
};

} // namespace

TEST_F(InputTest, EveryTouchHasAnIdOfItsOwn)
{
    const int64_t system_number = 7;
    for (int i = 0; i < 2; i++) {
        Input::TouchBegin(system_number, {1, 0});
        Input::TouchMove(system_number, {2, 0});
        Input::TouchEnd(system_number, {3, 0});
    }
    EXPECT_EQ(listener->heard, ""); // nothing from inside the call
    EXPECT_EQ(listener->Heard(), "begin1 move2 end3 begin1 move2 end3 ");
    const std::vector<uint32_t>& ids = listener->ids;
    // Three events belong to each touch: 0 to 2 are the first and 3 to 5 the second. The system's
    // number is 7 both times, yet the ids must differ.
    EXPECT_EQ(ids[0], ids[2]);
    EXPECT_EQ(ids[3], ids[5]);
    EXPECT_NE(ids[0], ids[3]);
    EXPECT_NE(ids[0], 0u);
}

TEST_F(InputTest, LostAndUnknownFingers)
{
    Input::TouchMove(1, {1, 0});
    Input::TouchEnd(1, {1, 0});
    EXPECT_EQ(listener->Heard(), "");

    Input::TouchBegin(1, {1, 0});
    Input::TouchBegin(1, {5, 0}); // the system never told that it was lifted
    // The missing end is added at the finger's last known place, 1, before the new touch begins at
    // 5.
    EXPECT_EQ(listener->Heard(), "begin1 end1 begin5 ");

    Input::TouchBegin(2, {9, 0});
    Input::LiftFingers();
    // After LiftFingers the finger is unknown, so its move is dropped.
    Input::TouchMove(2, {10, 0});
    EXPECT_EQ(listener->Heard(), "begin9 end5 end9 ");
}

TEST_F(InputTest, AHeldKeyComesAsNewPresses)
{
    Input::KeyPress(Key::LEFT, 0);
    // The third argument marks a repeat; it arrives as another press with `repeated` set, not as a
    // release and a press.
    Input::KeyPress(Key::LEFT, 0, true);
    Input::KeyRelease(Key::LEFT);
    EXPECT_EQ(listener->Heard(), "press37 repeat37 release37 ");
}
