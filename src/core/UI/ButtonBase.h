#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"
#include "runtime/sound/Sound.h"

namespace Velm
{

/// The base class of buttons: it hit-tests touches and the pointer, and decides what counts as a click. The
/// pointer is tested against the child "click_obj" if there is one, otherwise against the whole button.
class ButtonBase : public Runtime::Clip
{
public:
    explicit ButtonBase(const Runtime::Symbol& art);

    /// Takes a new touch inside the button's bounds. It checks its own visibility, but not its parents'.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    bool Clicked(); // returns true once for each click
    virtual void SetClicked() = 0;
    virtual void Reset();
    void Clear(); // removes the pointer listeners

    enum class Mouse
    {
        OVER,
        OUT,
        PRESS,
        RELEASE
    };
    virtual void MouseAction(Mouse event); // called only while the button is active

    bool over = false; // the pointer is over it
    bool down = false; // the pointer is pressing it
    bool active = true;
    Runtime::Ref<InputPoint> touch; // the touch that pressed it

    static Runtime::Ref<Runtime::Sound> sound_click; // shared by all buttons
    static Runtime::Ref<Runtime::Sound> sound_over;

protected:
    static void PlaySound(const Runtime::Ref<Runtime::Sound>& sound);
    virtual void Touched() = 0; // called when a touch begins on the button
    bool AcceptClick();         // returns false if the touch has moved too far
    void FrameEnded() { released = false; }

    bool clicked = false;

private:
    void Hear(Mouse event);
    void OnOver(Runtime::PointerEvent&) { Hear(Mouse::OVER); }
    void OnOut(Runtime::PointerEvent&) { Hear(Mouse::OUT); }
    void OnPress(Runtime::PointerEvent&) { Hear(Mouse::PRESS); }
    void OnRelease(Runtime::PointerEvent&) { Hear(Mouse::RELEASE); }

    bool released = false; // a pointer release has clicked it in this frame
};

} // namespace Velm
