/*
 * Queues touch, mouse and key events as closures and dispatches them later, in order, when Update
 * runs. A dispatched event goes to the listeners of its signal first and then, where it applies,
 * to the stage as a pointer event or to the focused text field. The map of fingers links a
 * system's finger number to the touch id and records which finger drives the pointer; it changes
 * during dispatch and in Reset, not when an event is queued. Nothing is locked, so events must be
 * queued on the thread that calls Update.
 */
#include "runtime/input/Input.h"

#include "runtime/display/Stage.h"
#include "runtime/display/TextField.h"
#include "runtime/loop/Application.h"

#include <glib.h>
#include <map>
#include <optional>

namespace Runtime
{

Signal<TouchEvent&> Input::on_touch_begin, Input::on_touch_move, Input::on_touch_end;
Signal<MouseEvent&> Input::on_mouse_press, Input::on_mouse_move, Input::on_mouse_release,
    Input::on_mouse_wheel;
Signal<KeyEvent&> Input::on_key_press, Input::on_key_release;

namespace
{

struct Finger
{
    uint32_t id = 0;
    Point position;
    bool is_pointer = false; // true for the one that came down last
};

std::vector<std::function<void()>> waiting; // queued events, oldest first
std::map<int64_t, Finger> fingers;          // those that are down, by the system's number

Ref<Stage> CurrentStage()
{
    const Ref<Application> application = Application::Current();
    return application ? application->GetStage() : nullptr;
}

// Calls a method of the stage that is current at dispatch, or does nothing without one. Args is
// deduced from both the method and the arguments, so their types must match exactly: an int for a
// double parameter doesn't compile.
template <class... Args>
void OnStage(void (Stage::*doing)(Args...), Args... arguments)
{
    if (const Ref<Stage> stage = CurrentStage())
        (stage.Get()->*doing)(arguments...);
}

// Counts up and skips the two ids that no real touch may have, so 999998 is followed by 1000000.
// Reset leaves the counter alone, so ids continue after it.
uint32_t NewTouchId()
{
    constexpr uint32_t RESERVED = 999999; // the id of touches that code simulates
    static uint32_t last = 0;
    do
        ++last;
    while (last == 0 || last == RESERVED);
    return last;
}

void SendTouch(Signal<TouchEvent&>& signal, const Finger& finger, bool cancelled = false)
{
    TouchEvent event;
    event.id = finger.id;
    event.position = finger.position;
    event.cancelled = cancelled;
    signal(event);
}

void SendMouse(Signal<MouseEvent&>& signal, Point position, int button, int wheel = 0)
{
    MouseEvent event;
    event.position = position;
    event.button = button;
    event.wheel = wheel;
    signal(event);
}

void BeginTouch(int64_t number, Point position)
{
    // The old pointer finger stays down and still sends touch events, but the pointer leaves the
    // stage before the new finger presses, so that the old press can't become a click.
    for (auto& [other, finger] : fingers)
        if (std::exchange(finger.is_pointer, false))
            OnStage(&Stage::PointerLeave);
    const Finger finger = fingers[number] = {NewTouchId(), position, true};
    SendTouch(Input::on_touch_begin, finger);
    // A finger reports no motion before it lands, so the pointer is first moved to the place of
    // the press.
    OnStage(&Stage::PointerMove, position);
    OnStage(&Stage::PointerPress, position);
}

void MoveTouch(int64_t number, Point position)
{
    const auto found = fingers.find(number);
    // This happens when LiftFingers has cancelled a touch while the finger stays on the screen:
    // its later moves and its end are ignored.
    if (found == fingers.end())
        return;
    found->second.position = position;
    // A copy, because a listener that calls Reset would erase the entry in the map.
    const Finger finger = found->second;
    SendTouch(Input::on_touch_move, finger);
    if (finger.is_pointer)
        OnStage(&Stage::PointerMove, position);
}

/// Without a position the touch is cancelled: the pointer leaves what it has pressed, and there is no click.
void EndTouch(int64_t number, std::optional<Point> position)
{
    const auto found = fingers.find(number);
    if (found == fingers.end())
        return;
    Finger finger = found->second;
    finger.position = position.value_or(finger.position);
    fingers.erase(found);
    SendTouch(Input::on_touch_end, finger, !position);
    // No other finger inherits the pointer. If fingers 1 and 2 are down and 2, the later one, is
    // lifted, finger 1 goes on with touch events only.
    if (!finger.is_pointer)
        return;
    if (position)
        OnStage(&Stage::PointerRelease, *position);
    // A lifted finger doesn't hover, so the pointer leaves even after a normal release.
    OnStage(&Stage::PointerLeave);
}

void TypeInto(const Ref<TextField>& field, int code, uint32_t character)
{
    constexpr uint32_t FIRST_VISIBLE = 32;
    if (code == Key::BACKSPACE) {
        field->DeleteLast();
    } else if (code == Key::ENTER) {
        // Enter is handled by its code, since its character, 13, would fail the test for visible
        // characters below. That test also drops tab, 127, surrogates and numbers beyond Unicode.
        field->Type("\n");
    } else if (character >= FIRST_VISIBLE && character != 127 && g_unichar_validate(character)) {
        // GLib writes up to 6 bytes and no terminating zero, so the returned length is needed:
        // U+00E9 gives 2 bytes.
        char utf8[6];
        field->Type({utf8, size_t(g_unichar_to_utf8(character, utf8))});
    }
}

void PressKey(int code, uint32_t character, bool repeated)
{
    KeyEvent event;
    event.code = code;
    event.character = character;
    event.repeated = repeated;
    // Listeners run before the default action, so that they can prevent it, even the exit on the
    // back key.
    Input::on_key_press(event);
    if (event.default_prevented)
        return;
    if (code == Key::BACK) {
        if (const Ref<Application> application = Application::Current())
            application->Exit();
    } else if (const Ref<Stage> stage = CurrentStage()) {
        if (const Ref<TextField> field = stage->Focus())
            TypeInto(field, code, character);
    }
}

} // namespace

void Input::TouchBegin(int64_t finger, Point position)
{
    waiting.emplace_back([=] {
        EndTouch(finger, {}); // its end was never reported
        BeginTouch(finger, position);
    });
}

void Input::TouchMove(int64_t finger, Point position)
{
    waiting.emplace_back([=] { MoveTouch(finger, position); });
}

void Input::TouchEnd(int64_t finger, Point position)
{
    waiting.emplace_back([=] { EndTouch(finger, position); });
}

// EndTouch erases a finger before it tells the listeners, so the map shrinks with each round and
// the loop ends.
void Input::LiftFingers()
{
    waiting.emplace_back([] {
        while (!fingers.empty())
            EndTouch(fingers.begin()->first, {});
    });
}

void Input::LiftMouse()
{
    waiting.emplace_back([] {
        // The event keeps the default button, 1, and carries no real position, so listeners should
        // check the cancelled flag first.
        MouseEvent event;
        event.cancelled = true;
        on_mouse_release(event);
        OnStage(&Stage::PointerLeave);
    });
}

void Input::MouseMove(Point position)
{
    waiting.emplace_back([=] {
        SendMouse(on_mouse_move, position, 0);
        OnStage(&Stage::PointerMove, position);
    });
}

void Input::MousePress(Point position, int button)
{
    waiting.emplace_back([=] {
        SendMouse(on_mouse_press, position, button);
        // Listeners get every button, but only the left one presses on the stage.
        if (button == 1)
            OnStage(&Stage::PointerPress, position);
    });
}

void Input::MouseRelease(Point position, int button)
{
    waiting.emplace_back([=] {
        SendMouse(on_mouse_release, position, button);
        if (button == 1)
            OnStage(&Stage::PointerRelease, position);
    });
}

void Input::MouseWheel(Point position, int notches)
{
    waiting.emplace_back([=] {
        SendMouse(on_mouse_wheel, position, 0, notches);
        OnStage(&Stage::PointerWheel, position, notches);
    });
}

void Input::MouseLeave()
{
    waiting.emplace_back([] { OnStage(&Stage::PointerLeave); });
}

void Input::KeyPress(int code, uint32_t character, bool repeated)
{
    waiting.emplace_back([=] { PressKey(code, character, repeated); });
}

void Input::KeyRelease(int code, uint32_t character)
{
    waiting.emplace_back([=] {
        KeyEvent event;
        event.code = code;
        event.character = character;
        on_key_release(event);
    });
}

// The field is looked up at dispatch, so a tap queued earlier can still move the focus before the
// text arrives.
void Input::TypeText(const std::string& characters)
{
    waiting.emplace_back([=] {
        const Ref<Stage> stage = CurrentStage();
        if (const Ref<TextField> field = stage ? stage->Focus() : nullptr)
            field->Type(characters);
    });
}

// The queue is swapped for an empty one before the loop, because a listener that adds an event
// would otherwise invalidate the iteration.
void Input::Update()
{
    // Events that a listener queues are dispatched in the next beat.
    for (const std::function<void()>& doing : std::exchange(waiting, {}))
        Guarded(doing);
}

void Input::Reset()
{
    for (auto* signal : {&on_touch_begin, &on_touch_move, &on_touch_end})
        signal->RemoveAll();
    for (auto* signal : {&on_mouse_press, &on_mouse_move, &on_mouse_release, &on_mouse_wheel})
        signal->RemoveAll();
    for (auto* signal : {&on_key_press, &on_key_release})
        signal->RemoveAll();
    // Fingers that are down are dropped without a touch end, unlike in LiftFingers; their later
    // moves find no entry and do nothing.
    waiting.clear();
    fingers.clear();
}

} // namespace Runtime
