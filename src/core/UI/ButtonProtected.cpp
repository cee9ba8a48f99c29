/*
 * A button whose lock demands a long press. Touched clicks at once when unlocked; otherwise it
 * restarts `click_time`, which Update adds to while the touch lasts, until SetClicked ends the
 * hold by clearing `touch`.
 */
#include "core/UI/ButtonProtected.h"

#include "core/Configuration/Translations.h"
#include "core/UI/GlobalMessage.h"

namespace Velm
{

using namespace Runtime;

namespace
{
const ClipClass<ButtonProtected> REGISTERED("Velm.ButtonProtected");
}

ButtonProtected::ButtonProtected(const Symbol& art)
    : ButtonBase(art)
{
}

void ButtonProtected::ShowFrame(int frame)
{
    if (animation)
        GoToAndStop(frame);
}

void ButtonProtected::Reset()
{
    ButtonBase::Reset();
    // Must precede ShowFrame, which does nothing while `animation` is off.
    animation = true;
    ShowFrame(frame_out);
}

void ButtonProtected::MouseAction(Mouse event)
{
    if (event == Mouse::PRESS)
        ShowFrame(frame_click);
    else
        ShowFrame(event == Mouse::OUT ? frame_out : frame_over);
    // Without a press the base class ignores the release, so a pointer click can't bypass the
    // hold.
    if (event == Mouse::RELEASE && locked)
        down = false;
    ButtonBase::MouseAction(event);
}

void ButtonProtected::Touched()
{
    if (!locked) {
        SetClicked();
        return;
    }
    click_time = 0;
    GlobalMessage::Show(Translations::Get("gameplay_hold_button"));
}

void ButtonProtected::SetClicked()
{
    if (!AcceptClick())
        return;
    clicked = true;
    callback_click(*this);
    PlaySound(sound_click);
}

void ButtonProtected::Update(double dt)
{
    FrameEnded();
    if (!touch)
        return;
    if (locked) {
        click_time += dt;
        if (click_time >= LOCKED_TIME)
            SetClicked();
    }
    // Tested again because SetClicked may have cleared the touch above.
    if (touch && touch->deleted)
        touch = nullptr;
}

} // namespace Velm
