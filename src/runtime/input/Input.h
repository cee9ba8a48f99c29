#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Signal.h"

#include <cstdint>
#include <string>

namespace Runtime
{

/// One finger's doing. Every touch has an id of its own that no later one repeats.
struct TouchEvent : Event
{
    uint32_t id = 0; // never 0 and never 999999
    Point position;  // on the stage
};

struct MouseEvent : Event
{
    Point position;
    int button = 1; // 1 left, 2 middle, 3 right
    int wheel = 0;  // notches, up is positive
};

struct KeyEvent : Event
{
    int code = 0;
    uint32_t character = 0; // as typed, shift included; 0 when the key makes none
    bool repeated = false;  // a held key comes as new presses
};

/// Key codes.
namespace Key
{
enum : int
{
    BACKSPACE = 8,
    TAB = 9,
    ENTER = 13,
    SHIFT = 16,
    CONTROL = 17,
    ALT = 18,
    SPACE = 32,
    LEFT = 37,
    UP = 38,
    RIGHT = 39,
    DOWN = 40,
    DELETE = 46,
    A = 65,
    D = 68,
    S = 83,
    W = 87, // letters and digits are their upper-case ASCII codes
    F1 = 112,
    BACK = 16777238 // the device's back key; Escape on a keyboard comes as this one
};
}

/// Everything that fingers, mouse and keys do, as it comes. The mouse moves the stage's pointer, and so does
/// a finger that comes down while no other is: each time after the event here.
///
/// What a key does by itself: the back key ends the program, any other types into the field that has the
/// focus.
class Input
{
public:
    static Signal<TouchEvent&> on_touch_begin, on_touch_move, on_touch_end;
    static Signal<MouseEvent&> on_mouse_press, on_mouse_move, on_mouse_release, on_mouse_wheel;
    static Signal<KeyEvent&> on_key_press, on_key_release;

    /// What the system reports, or a script plays. `finger` is the system's own number, which may come again.
    static void TouchBegin(int64_t finger, Point position);
    static void TouchMove(int64_t finger, Point position);
    static void TouchEnd(int64_t finger, Point position);
    static void MouseMove(Point position);
    static void MousePress(Point position, int button);
    static void MouseRelease(Point position, int button);
    static void MouseWheel(Point position, int notches);
    static void MouseLeave();
    static void KeyPress(int code, uint32_t character, bool repeated = false);
    static void KeyRelease(int code, uint32_t character = 0);
    /// Text that comes without keys, from a device's own keyboard: into the field that has the focus.
    static void TypeText(const std::string& characters);
    /// Ends every touch where it is: a program in the background does not see the fingers lift.
    static void LiftFingers();

    /// Hands out what has come since the last beat, in its order. The beat calls it.
    static void Update();
    static void Reset(); // forgets listeners, fingers and what has not been handed out
};

} // namespace Runtime
