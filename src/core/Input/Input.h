#pragma once

#include "runtime/display/Stage.h"

#include <map>
#include <vector>

namespace Runtime
{
struct MouseEvent;
struct KeyEvent;
} // namespace Runtime

namespace Velm
{

/// The state of the keys and the pointer, which can be polled at any time during a frame. `Update` ends the
/// frame.
class Input
{
public:
    enum
    {
        STAT_RELEASED,
        STAT_RELEASING, // released in this frame
        STAT_CLICKING,  // pressed in this frame, or a held key has repeated
        STAT_CLICKED    // held
    };
    static constexpr int MOUSE_MIDDLE_BUTTON = 65536; // the button's key code

    static void Init(const Runtime::Ref<Runtime::Stage>& stage);
    static void Destroy();
    static void Update();

    static int GetKey(int code); // returns the key's state; an unknown key counts as released
    static void ResetKeyboardInput();

    static inline bool clicked = false;             // any key was pressed
    static inline bool clicked_back = false;        // the device's back key
    static inline bool override_back_button = true; // the hub handles the back key itself
    static inline Runtime::Point mouse_pos;         // in stage coordinates
    static inline Runtime::Point mouse_diff;        // movement since the last frame
    static inline bool mouse_clicked = false;
    static inline bool mouse_released = false;
    static inline bool mouse_moved = false;
    static inline int mouse_wheel = 0; // notches, up is positive

    /// Called for every key event with the key's character, and true for a press.
    using KBCallback = Runtime::Callback<int, bool>;
    static void AddKBCallback(const KBCallback& callback);
    static void RemoveKBCallback(const KBCallback& callback);

private:
    static void KBEvent(const Runtime::KeyEvent& event, bool is_press);
    static void OnKeyPress(Runtime::KeyEvent& event);
    static void OnKeyRelease(Runtime::KeyEvent& event);
    static void OnMiddlePress(Runtime::MouseEvent& event);
    static void OnMiddleRelease(Runtime::MouseEvent& event);
    static void OnMove(Runtime::PointerEvent& event);
    static void OnPress(Runtime::PointerEvent& event);
    static void OnRelease(Runtime::PointerEvent& event);
    static void OnWheel(Runtime::PointerEvent& event);
    static void MouseAt(Runtime::Point position);

    static inline std::map<int, int> keys;
    static inline std::vector<KBCallback> kb_callbacks;
    static inline Runtime::Point mouse_pos_last;
    static inline Runtime::Weak<Runtime::Stage> stage;
    static inline bool initialized = false;
};

} // namespace Velm
