/*
 * Collects device and stage events into static state that is polled during a frame. The handlers
 * write key states and flags as events arrive, and `Update` then ages the key states and clears
 * the flags, so it has to run after the code that reads them. `Init` and `Destroy` register and
 * remove the same set of handlers.
 */
#include "core/Input/Input.h"

#include "core/Debugging/CrashReporter.h"

#include "runtime/input/Input.h"

#include <algorithm>

namespace Velm
{

using namespace Runtime;
using Device = Runtime::Input;

void Input::Init(const Ref<Stage>& on)
{
    // A repeated call for the same stage keeps the state and doesn't register the handlers twice.
    // For another stage, `Destroy` first detaches them from the old one.
    if (initialized && stage == on.Get())
        return;
    Destroy();
    clicked = clicked_back = mouse_clicked = mouse_released = mouse_moved = false;
    mouse_wheel = 0;
    mouse_pos = mouse_pos_last = mouse_diff = {};
    keys = {{MOUSE_MIDDLE_BUTTON, STAT_RELEASED}};
    kb_callbacks.clear();
    stage = on;
    Device::on_key_press.Add(&OnKeyPress);
    Device::on_key_release.Add(&OnKeyRelease);
    Device::on_mouse_press.Add(&OnMiddlePress);
    Device::on_mouse_release.Add(&OnMiddleRelease);
    on->Pointer().move.Add(&OnMove);
    on->Pointer().press.Add(&OnPress);
    on->Pointer().release.Add(&OnRelease);
    on->Pointer().wheel.Add(&OnWheel);
    initialized = true;
}

void Input::Destroy()
{
    if (!initialized)
        return;
    initialized = false;
    kb_callbacks.clear();
    Device::on_key_press.Remove(&OnKeyPress);
    Device::on_key_release.Remove(&OnKeyRelease);
    Device::on_mouse_press.Remove(&OnMiddlePress);
    Device::on_mouse_release.Remove(&OnMiddleRelease);
    // The stage is held weakly and may be gone by now, while the device's handlers above have to
    // be removed in either case.
    if (const Ref<Stage> heard = stage.Lock()) {
        heard->Pointer().move.Remove(&OnMove);
        heard->Pointer().press.Remove(&OnPress);
        heard->Pointer().release.Remove(&OnRelease);
        heard->Pointer().wheel.Remove(&OnWheel);
    }
}

void Input::Update()
{
    for (auto& [code, state] : keys) {
        if (state == STAT_RELEASING)
            state = STAT_RELEASED;
        else if (state == STAT_CLICKING)
            state = STAT_CLICKED;
    }
    clicked = clicked_back = mouse_clicked = mouse_released = mouse_moved = false;
    mouse_wheel = 0;
    mouse_diff = {};
    mouse_pos_last = mouse_pos;
}

// Keys

int Input::GetKey(int code)
{
    const auto found = keys.find(code);
    return found == keys.end() ? STAT_RELEASED : found->second;
}

void Input::ResetKeyboardInput()
{
    // A key that is still held reads as released until its next event.
    keys.clear();
}

void Input::AddKBCallback(const KBCallback& callback)
{
    kb_callbacks.push_back(callback);
}

void Input::RemoveKBCallback(const KBCallback& callback)
{
    // Removes one entry, so a callback that was added twice needs two calls.
    const auto found = std::find(kb_callbacks.begin(), kb_callbacks.end(), callback);
    if (found != kb_callbacks.end())
        kb_callbacks.erase(found);
}

void Input::KBEvent(const KeyEvent& event, bool is_press)
{
    // The last event of a frame wins: a key pressed and released between two updates reads as
    // releasing, and its press shows only in `clicked` and to the callbacks.
    keys[event.code] = is_press ? STAT_CLICKING : STAT_RELEASING;
    CrashReporter::Guard([&] {
        // Iterates over a copy, because a callback may add or remove callbacks. One that is
        // removed during the loop still gets this event.
        for (const KBCallback& callback : std::vector(kb_callbacks))
            callback(int(event.character), is_press);
    });
}

void Input::OnKeyPress(KeyEvent& event)
{
    clicked = true;
    if (event.code == Key::BACK && override_back_button) {
        clicked_back = true;
        event.PreventDefault();
        event.Stop();
    }
    KBEvent(event, true);
}

void Input::OnKeyRelease(KeyEvent& event)
{
    KBEvent(event, false);
}

// The pointer

void Input::MouseAt(Point position)
{
    mouse_pos = position;
    // Measured from the end of the last frame, not from the last event: moves from 100 to 110 and
    // then to 115 give 15.
    mouse_diff = mouse_pos - mouse_pos_last;
}

void Input::OnMove(PointerEvent& event)
{
    mouse_moved = true;
    MouseAt(event.position);
}

void Input::OnPress(PointerEvent& event)
{
    mouse_clicked = true;
    // Restarts the movement at the press, so the jump from the pointer's previous position doesn't
    // count as a drag.
    mouse_pos_last = event.position;
    MouseAt(event.position);
}

void Input::OnRelease(PointerEvent& event)
{
    mouse_released = true;
    MouseAt(event.position);
}

void Input::OnWheel(PointerEvent& event)
{
    // Counts one notch per event, whatever its size: three events up and one down in a frame leave
    // 2.
    mouse_wheel += event.wheel > 0 ? 1 : -1;
    MouseAt(event.position);
}

void Input::OnMiddlePress(MouseEvent& event)
{
    if (event.button != 2)
        return;
    keys[MOUSE_MIDDLE_BUTTON] = STAT_CLICKING;
    MouseAt(event.position);
}

void Input::OnMiddleRelease(MouseEvent& event)
{
    if (event.button != 2)
        return;
    keys[MOUSE_MIDDLE_BUTTON] = STAT_RELEASING;
    MouseAt(event.position);
}

} // namespace Velm
