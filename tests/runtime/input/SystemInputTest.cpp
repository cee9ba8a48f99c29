/*
 * Passes hand-made SDL events to SystemInput and checks what listeners of Input get from them. The
 * fixture's Take hands over a batch, calls Finish and then lets the application run one beat, in
 * which the listeners hear of it. Key codes, characters, the focus rule for text input and the
 * conversion of positions are covered.
 */
#include "runtime/input/SystemInput.h"

#include "runtime/TestApplication.h"
#include "runtime/input/Input.h"
#include "runtime/screen/Screen.h"

#include <SDL.h>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

// Notes a press as "+code/character " and a release as "-code/character ", with 0 for a key that
// makes no character.
struct Keyboard : Object
{
    Keyboard()
    {
        Input::on_key_press.Add(this, &Keyboard::Press);
        Input::on_key_release.Add(this, &Keyboard::Release);
    }
    void Press(KeyEvent& event)
    {
        heard += "+" + std::to_string(event.code) + "/" + std::to_string(event.character) + " ";
        event.PreventDefault();
    }
    void Release(KeyEvent& event)
    {
        heard += "-" + std::to_string(event.code) + "/" + std::to_string(event.character) + " ";
    }
    std::string heard;
};

// Touch and mouse press are kept apart, so that one arriving as the other shows. Wheel steps are
// added up, so an extra one would change the sum.
struct Fingers : Object
{
    Fingers()
    {
        Input::on_touch_begin.Add(this, &Fingers::Touch);
        Input::on_mouse_press.Add(this, &Fingers::Press);
        Input::on_mouse_wheel.Add(this, &Fingers::Wheel);
    }
    void Touch(TouchEvent& event) { touch = event.position; }
    void Press(MouseEvent& event) { press = event.position; }
    void Wheel(MouseEvent& event) { wheel += event.wheel; }
    Point touch, press;
    int wheel = 0;
};

SDL_Event KeyDown(SDL_Keycode key, SDL_Scancode place)
{
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = key;
    event.key.keysym.scancode = place;
    return event;
}

SDL_Event KeyUp(SDL_Keycode key, SDL_Scancode place)
{
    SDL_Event event = KeyDown(key, place);
    event.type = SDL_KEYUP;
    return event;
}

SDL_Event Typed(const char* text)
{
    SDL_Event event{};
    event.type = SDL_TEXTINPUT;
    SDL_strlcpy(event.text.text, text, sizeof(event.text.text));
    return event;
}

struct SystemInputTest : testing::Test
{
    // Finish marks the end of the batch. SDL reports a key and its text as two events, and the
    // last key may have no text after it, as with Return below.
    void Take(std::initializer_list<SDL_Event> events)
    {
        for (const SDL_Event& event : events)
            SystemInput::Take(event, test.application->GetScreen());
        SystemInput::Finish();
        test.Beat();
    }
    TestApplication test{2048, 768};
};

} // namespace

TEST_F(SystemInputTest, KeysComeWithTheCharacterThatTheyMake)
{
    const Ref<Keyboard> keyboard = Make<Keyboard>();
    Take({KeyDown(SDLK_a, SDL_SCANCODE_A), Typed("A"), KeyDown(SDLK_UP, SDL_SCANCODE_UP),
          KeyUp(SDLK_a, SDL_SCANCODE_A)});
    // The text after the key gives the press its character. The release has no text of its own and
    // must repeat the 65 from the press.
    EXPECT_EQ(keyboard->heard, "+65/65 +38/0 -65/65 ");

    keyboard->heard = "";
    constexpr SDL_Keycode CYRILLIC_TSE = 0x446; // where W is on a Latin keyboard
    Take({KeyDown(CYRILLIC_TSE, SDL_SCANCODE_W), Typed("ц"), KeyDown(SDLK_ESCAPE, SDL_SCANCODE_ESCAPE),
          KeyDown(SDLK_RETURN, SDL_SCANCODE_RETURN)});
    // The code 87 comes from the place of the key, that of W, while 1094 is 0x446, the character
    // typed. Return gets its character 13 without any text event.
    EXPECT_EQ(keyboard->heard, "+87/1094 +16777238/0 +13/13 ");
}

// If SDL takes text when the window gets the focus, Wayland opens a touchscreen's keyboard over the picture.
TEST_F(SystemInputTest, TakesNoTextUntilTheWindowHasTheFocus)
{
    EXPECT_FALSE(SDL_IsTextInputActive());
    // Without a display, newer versions of SDL give a window the focus at once. Hiding it takes that away.
    SDL_HideWindow(static_cast<SDL_Window*>(test.application->GetScreen().Window()));
    // Switching typing off must not start text input while the window is without focus.
    SystemInput::SetTyping(false);
    EXPECT_FALSE(SDL_IsTextInputActive());
}

TEST_F(SystemInputTest, FingersAndMouseComeInDesignUnits)
{
    const Ref<Fingers> fingers = Make<Fingers>();
    SDL_Event finger{}, mouse{}, made_up{}, tilt{}, wheel{};
    finger.type = SDL_FINGERDOWN;
    finger.tfinger.x = 0.25;
    finger.tfinger.y = 0.5;
    mouse.type = SDL_MOUSEBUTTONDOWN;
    mouse.button.button = SDL_BUTTON_LEFT;
    mouse.button.x = 1536;
    mouse.button.y = 192;
    made_up = mouse;
    // SDL marks mouse events that it makes from touches with this id. It comes after the real
    // press, so if it were let through, it would overwrite `press`.
    made_up.button.which = SDL_TOUCH_MOUSEID;
    made_up.button.x = 0;
    // The tilt event has a vertical step of 0 and must add nothing to the -2.
    tilt.type = wheel.type = SDL_MOUSEWHEEL;
    wheel.wheel.y = -2;
    Take({finger, mouse, made_up, tilt, wheel});
    // A finger's position is a share of the window: 0.25 * 2048 = 512 and 0.5 * 768 = 384. The
    // mouse comes in pixels. Both lose 512 in x, so the finger is at 0 and the mouse at 1536 - 512
    // = 1024.
    EXPECT_EQ(fingers->touch, (Point{0, 384}));
    EXPECT_EQ(fingers->press, (Point{1024, 192}));
    EXPECT_EQ(fingers->wheel, -2);
}
