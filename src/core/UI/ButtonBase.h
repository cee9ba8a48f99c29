#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"
#include "runtime/sound/Sound.h"

namespace Velm
{

/// What all buttons share: where they are hit, by a new touch and by the pointer, and what counts as a click.
/// A child named "click_obj" is the place that the pointer hits, else the whole button is.
class ButtonBase : public Runtime::Clip
{
public:
    explicit ButtonBase(const Runtime::Symbol& art);

    /// Takes a new touch within the button's box; only the button's own visibility counts.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    bool Clicked(); // true once for each click
    virtual void SetClicked() = 0;
    virtual void Reset();
    void Clear(); // the pointer no longer reaches it

    enum class Mouse
    {
        OVER,
        OUT,
        PRESS,
        RELEASE
    };
    virtual void MouseAction(Mouse event); // while it is active

    bool over = false; // the pointer is over it
    bool down = false; // and pressed
    bool active = true;
    Runtime::Ref<InputPoint> touch; // that pressed it

    static Runtime::Ref<Runtime::Sound> sound_click; // of all buttons
    static Runtime::Ref<Runtime::Sound> sound_over;

protected:
    static void PlaySound(const Runtime::Ref<Runtime::Sound>& sound);
    virtual void Touched() = 0; // a touch has come down on it
    bool AcceptClick();         // false for a touch that has wandered
    void FrameEnded() { released = false; }

    bool clicked = false;

private:
    void Hear(Mouse event);
    void OnOver(Runtime::PointerEvent&) { Hear(Mouse::OVER); }
    void OnOut(Runtime::PointerEvent&) { Hear(Mouse::OUT); }
    void OnPress(Runtime::PointerEvent&) { Hear(Mouse::PRESS); }
    void OnRelease(Runtime::PointerEvent&) { Hear(Mouse::RELEASE); }

    bool released = false; // the pointer's release has clicked it in this frame
};

} // namespace Velm
