/*
 * Produces random input from one seeded generator and runs the frames in between. `Play` draws an
 * action, carries it out and pauses, until enough frames have passed. Every frame goes through
 * `Pass`, which counts it and calls `beat` or the application. The leaning hand and a held key
 * outlast the action that began them, and even `Play` itself, so a caller that wants a clean end
 * calls `LetGo`.
 */
#include "drive/Toddler.h"

#include "runtime/input/Input.h"
#include "runtime/loop/Application.h"
#include "runtime/screen/Screen.h"

namespace Drive
{

using namespace Runtime;

namespace
{

// Two touch ids, so that the leaning hand can stay down while the other finger taps and drags.
constexpr int FINGER = 1, OTHER_HAND = 2;
constexpr int DESIGN_WIDTH = 1024, DESIGN_HEIGHT = 768;
constexpr int DRAG_FRAMES = 12, LONGEST_PAUSE = 20; // frames
constexpr int KEYS[] = {Key::LEFT,  Key::RIGHT, Key::UP,      Key::DOWN,  Key::SPACE, Key::W,
                        Key::A,     Key::S,     Key::D,       Key::ENTER, Key::TAB,   Key::BACKSPACE,
                        Key::SHIFT, Key::ALT,   Key::CONTROL, Key::F1};

/// Returns what a key types. The codes of the other keys in `KEYS` are no characters.
uint32_t CharacterOf(int key)
{
    return key == Key::SPACE || (key >= 'A' && key <= 'Z') ? uint32_t(key) : 0;
}

} // namespace

Toddler::Toddler(Application& application, unsigned seed)
    : application(application)
    , random(seed)
{
}

void Toddler::Play(double seconds)
{
    for (const double last = beats + 60 * seconds; beats < last; Pass(Below(LONGEST_PAUSE))) {
        // Of 100 draws, 0 is the back key, 1 and 2 leave the foreground, 3 to 9 lean, 10 to 39
        // drag and 40 to 89 tap. 90 to 99 go to the keyboard, or are taps too if `presses_keys` is
        // off.
        if (const int percent = Below(100); percent < 1)
            PressBack();
        else if (percent < 3)
            LookAway();
        else if (percent < 10)
            Lean();
        else if (percent >= 90 && presses_keys)
            held_key ? ReleaseKey() : PressKey();
        else
            Stroke(percent < 40 ? DRAG_FRAMES : 0);
    }
}

void Toddler::LetGo()
{
    if (is_leaning)
        Lean();
    if (held_key)
        ReleaseKey();
}

void Toddler::GoBackToMap()
{
    LetGo();
    for (int second = 0; second < 10; second++, Pass(60))
        PressBack();
}

Point Toddler::Somewhere()
{
    if (targets && Below(3) != 0)
        if (const std::vector<Point> places = targets(); !places.empty())
            return places[size_t(Below(int(places.size())))];
    const Screen& screen = application.GetScreen();
    // The visible width in design units when the height is 768: a screen of 1920 by 1080 gives
    // 1365, so x runs from -170.5 to 1193.5.
    const int width = std::max(DESIGN_WIDTH, screen.Width() * DESIGN_HEIGHT / screen.Height());
    return {Below(width) - (width - DESIGN_WIDTH) / 2.0, double(Below(DESIGN_HEIGHT))};
}

void Toddler::Pass(int count)
{
    for (int i = 0; i < count; i++) {
        beats++;
        if (beat)
            beat();
        else
            application.Beat(1.0 / 60, draws && beats % 60 == 0);
    }
}

void Toddler::PressBack()
{
    if (!presses_back)
        return;
    Input::KeyPress(Key::BACK, 0);
    Input::KeyRelease(Key::BACK);
}

void Toddler::PressKey()
{
    held_key = KEYS[Below(int(std::size(KEYS)))];
    Input::KeyPress(held_key, CharacterOf(held_key));
}

void Toddler::ReleaseKey()
{
    Input::KeyRelease(held_key, CharacterOf(held_key));
    // Zero tells `Play` and `LetGo` that no key is down.
    held_key = 0;
}

void Toddler::LookAway()
{
    application.SetForeground(false);
    Pass(3);
    application.SetForeground(true);
}

void Toddler::Lean()
{
    // Each call switches between down and up, which is why `LetGo` may call it only while the hand
    // is down.
    is_leaning = !is_leaning;
    if (is_leaning)
        Input::TouchBegin(OTHER_HAND, leans_at = Somewhere());
    else
        Input::TouchEnd(OTHER_HAND, leans_at);
}

void Toddler::Stroke(int steps)
{
    // Without steps both ends are the same point and the loop below does not run, so this is a tap
    // and nothing is divided by zero.
    const Point from = Somewhere(), to = steps ? Somewhere() : from;
    Input::TouchBegin(FINGER, from);
    Pass(Below(3));
    for (int step = 1; step <= steps; step++, Pass(1))
        Input::TouchMove(FINGER, from + (to - from) * (double(step) / steps));
    Input::TouchEnd(FINGER, to);
}

} // namespace Drive
