#include "runtime/input/SystemInput.h"

#include "runtime/input/Input.h"
#include "runtime/screen/Screen.h"

#include <SDL.h>
#include <glib.h>
#include <map>
#include <optional>

namespace Runtime::SystemInput
{

namespace
{

struct PressedKey
{
    SDL_Scancode place;
    int code;
    bool repeated;
};

std::optional<PressedKey> pressed;           // not yet passed to `Input`
std::map<SDL_Scancode, uint32_t> characters; // of the keys that are down

int CodeOf(const SDL_Keysym& key)
{
    static const std::map<SDL_Keycode, int> CODES = {
        {SDLK_AC_BACK, Key::BACK},  {SDLK_ESCAPE, Key::BACK},  {SDLK_BACKSPACE, Key::BACKSPACE},
        {SDLK_TAB, Key::TAB},       {SDLK_RETURN, Key::ENTER}, {SDLK_KP_ENTER, Key::ENTER},
        {SDLK_LSHIFT, Key::SHIFT},  {SDLK_RSHIFT, Key::SHIFT}, {SDLK_LCTRL, Key::CONTROL},
        {SDLK_RCTRL, Key::CONTROL}, {SDLK_LALT, Key::ALT},     {SDLK_RALT, Key::ALT},
        {SDLK_SPACE, Key::SPACE},   {SDLK_LEFT, Key::LEFT},    {SDLK_UP, Key::UP},
        {SDLK_RIGHT, Key::RIGHT},   {SDLK_DOWN, Key::DOWN},    {SDLK_DELETE, Key::DELETE},
    };
    if (const auto found = CODES.find(key.sym); found != CODES.end())
        return found->second;
    if (key.sym >= SDLK_F1 && key.sym <= SDLK_F12)
        return Key::F1 + int(key.sym - SDLK_F1);
    if (key.sym >= SDLK_0 && key.sym <= SDLK_9)
        return key.sym;
    if (key.sym >= SDLK_a && key.sym <= SDLK_z)
        return key.sym - SDLK_a + Key::A;
    // On a non-Latin keyboard, use the letter at that position on a Latin one, so that W, A, S and D steer.
    if (key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z)
        return key.scancode - SDL_SCANCODE_A + Key::A;
    return 0;
}

/// Returns the character of a key that sends no text event.
uint32_t PlainCharacter(int code)
{
    return code == Key::BACKSPACE || code == Key::TAB || code == Key::ENTER ? uint32_t(code) : 0;
}

void HandOnKey(uint32_t character)
{
    if (!pressed)
        return;
    characters[pressed->place] = character;
    Input::KeyPress(pressed->code, character, pressed->repeated);
    pressed.reset();
}

void TakeKey(const SDL_KeyboardEvent& key)
{
    const int code = CodeOf(key.keysym);
    const SDL_Scancode place = key.keysym.scancode;
    if (key.type == SDL_KEYDOWN) {
        pressed = {place, code, key.repeat != 0};
        return;
    }
    Input::KeyRelease(code, characters[place]);
    characters.erase(place);
}

void TakeText(const char* text)
{
    const bool is_one_character = g_utf8_validate(text, -1, nullptr) && g_utf8_strlen(text, -1) == 1;
    if (pressed && is_one_character)
        return HandOnKey(g_utf8_get_char(text));
    Finish();
    Input::TypeText(text);
}

Point ToStage(const Screen& screen, Point window)
{
    int width = 0, height = 0;
    SDL_GetWindowSize(static_cast<SDL_Window*>(screen.Window()), &width, &height);
    if (width <= 0 || height <= 0)
        return {};
    return screen.FromDevice({window.x * screen.Width() / width, window.y * screen.Height() / height});
}

void TakeFinger(const SDL_TouchFingerEvent& finger, const Screen& screen)
{
    if (finger.touchId == SDL_MOUSE_TOUCHID)
        return;
    const Point position = screen.FromDevice({finger.x * screen.Width(), finger.y * screen.Height()});
    if (finger.type == SDL_FINGERDOWN)
        Input::TouchBegin(finger.fingerId, position);
    else if (finger.type == SDL_FINGERMOTION)
        Input::TouchMove(finger.fingerId, position);
    else
        Input::TouchEnd(finger.fingerId, position);
}

void TakeButton(const SDL_MouseButtonEvent& mouse, const Screen& screen)
{
    const Point position = ToStage(screen, {double(mouse.x), double(mouse.y)});
    if (mouse.type == SDL_MOUSEBUTTONDOWN)
        Input::MousePress(position, mouse.button);
    else
        Input::MouseRelease(position, mouse.button);
}

void TakeWheel(const SDL_MouseWheelEvent& wheel, const Screen& screen)
{
    const int notches = wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -wheel.y : wheel.y;
    if (notches != 0) // 0 for sideways scrolling or less than a notch
        Input::MouseWheel(ToStage(screen, {double(wheel.mouseX), double(wheel.mouseY)}), notches);
}

} // namespace

void SetUp()
{
    // `Input` itself turns a finger into both touch and pointer events.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // or the first press into an inactive window is lost
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
}

void Take(const SDL_Event& event, const Screen& screen)
{
    if (event.type == SDL_TEXTINPUT)
        return TakeText(event.text.text);
    Finish();
    switch (event.type) {
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        return TakeFinger(event.tfinger, screen);
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID)
            Input::MouseMove(ToStage(screen, {double(event.motion.x), double(event.motion.y)}));
        return;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.which != SDL_TOUCH_MOUSEID)
            TakeButton(event.button, screen);
        return;
    case SDL_MOUSEWHEEL:
        return TakeWheel(event.wheel, screen);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        return TakeKey(event.key);
    }
}

void Finish()
{
    if (pressed)
        HandOnKey(PlainCharacter(pressed->code));
}

void SetTyping(bool typing)
{
    if (!SDL_HasScreenKeyboardSupport()) {
        // Keys always come with their text, but only from a window that has the focus: if text was already on
        // when the window gets it, SDL would tell Wayland to open a touchscreen's keyboard.
        SDL_EventState(SDL_TEXTINPUT, SDL_GetKeyboardFocus() ? SDL_ENABLE : SDL_DISABLE);
        return;
    }
    if (typing == bool(SDL_IsTextInputActive()))
        return;
    if (typing)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

} // namespace Runtime::SystemInput
