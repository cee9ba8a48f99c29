#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Signal.h"

#include <cstdint>
#include <string>

namespace Runtime
{

/// An event of one finger. Each touch has a unique id that is never reused.
struct TouchEvent : Event
{
    uint32_t id = 0;        // never 0 and never 999999
    Point position;         // in stage coordinates
    bool cancelled = false; // at the end: the finger wasn't lifted, so it is no tap
};

struct MouseEvent : Event
{
    Point position;
    int button = 1;         // 1 left, 2 middle, 3 right
    int wheel = 0;          // notches, up is positive
    bool cancelled = false; // at the release: the system took the mouse away, so it is no click
};

struct KeyEvent : Event
{
    int code = 0;
    uint32_t character = 0; // the typed character, with shift applied; 0 if the key has none
    bool repeated = false;  // true for the auto-repeat of a held key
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
    BACK = 16777238 // the device's back key, or Escape on a keyboard
};
}

/// The raw touch, mouse and key events. The mouse also drives the stage's pointer, and so does the finger
/// that came down last: a new one takes the pointer over, and what the old one has pressed gets no click. The
/// stage's pointer event comes after the signal here.
///
/// Default actions of keys: the back key ends the program, and any other types into the focused field.
class Input
{
public:
    static Signal<TouchEvent&> on_touch_begin, on_touch_move, on_touch_end;
    static Signal<MouseEvent&> on_mouse_press, on_mouse_move, on_mouse_release, on_mouse_wheel;
    static Signal<KeyEvent&> on_key_press, on_key_release;

    /// These queue an event from the system or from a script. `finger` is the system's id, which may be
    /// reused.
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
    /// Types text into the focused field without key events, as an on-screen keyboard does.
    static void TypeText(const std::string& characters);
    /// Cancels every touch, because a program in the background gets no touch-end events.
    static void LiftFingers();
    /// Cancels the press of the mouse, because another window may get its release.
    static void LiftMouse();

    /// Dispatches the events queued since the last beat, in order. The main loop calls it.
    static void Update();
    static void Reset(); // forgets listeners, fingers and queued events
};

} // namespace Runtime
