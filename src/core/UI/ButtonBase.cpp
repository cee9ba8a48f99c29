/*
 * Turns pointer events and touches into clicks for the button classes. Pointer events pass through
 * Hear to MouseAction, where a release after a press calls SetClicked; touches enter through
 * CheckTouch, which stores the touch and calls Touched. Both ways are meant to pass AcceptClick,
 * which rejects a finger that has moved too far. `released` keeps a tap that arrives both ways in
 * one frame from clicking twice, so subclasses must see that FrameEnded is called.
 */
#include "core/UI/ButtonBase.h"

#include "core/Debugging/CrashReporter.h"

namespace Velm
{

using namespace Runtime;

Ref<Sound> ButtonBase::sound_click;
Ref<Sound> ButtonBase::sound_over;

namespace
{
constexpr double MOST_DISTANCE = 27; // a finger that moves further doesn't click
}

ButtonBase::ButtonBase(const Symbol& art)
    : Clip(art)
{
    Stop();
    SetHitArea(Child("click_obj"));
    SetChildrenTouchable(false);
    SetHandCursor(true);
    Pointer().over.Add(this, &ButtonBase::OnOver);
    Pointer().out.Add(this, &ButtonBase::OnOut);
    Pointer().press.Add(this, &ButtonBase::OnPress);
    Pointer().release.Add(this, &ButtonBase::OnRelease);
}

void ButtonBase::Clear()
{
    Pointer().over.Remove(this, &ButtonBase::OnOver);
    Pointer().out.Remove(this, &ButtonBase::OnOut);
    Pointer().press.Remove(this, &ButtonBase::OnPress);
    Pointer().release.Remove(this, &ButtonBase::OnRelease);
}

void ButtonBase::Reset()
{
    over = down = clicked = false;
    active = true;
}

void ButtonBase::Hear(Mouse event)
{
    if (active)
        CrashReporter::Guard([&] { MouseAction(event); });
}

void ButtonBase::MouseAction(Mouse event)
{
    switch (event) {
    case Mouse::OVER:
        over = true;
        PlaySound(sound_over);
        break;
    case Mouse::OUT:
        // Leaving also cancels the press, so a release after coming back doesn't click.
        over = down = false;
        break;
    case Mouse::PRESS:
        down = true;
        break;
    case Mouse::RELEASE:
        if (down) {
            // Set before SetClicked, because AcceptClick clears it again when it refuses the
            // click.
            released = true;
            SetClicked();
        }
        break;
    }
}

bool ButtonBase::CheckTouch(const Ref<InputPoint>& point)
{
    if (!IsVisible() || !HitsBox(point->Position()))
        return false;
    // A tap within a single frame has already been handled as a pointer click.
    if (released && point->up_event)
        return true;
    // Stored first, since Touched may lead straight to AcceptClick, which reads it.
    touch = point;
    Touched();
    return true;
}

bool ButtonBase::AcceptClick()
{
    down = false;
    // A distance of exactly 27 still clicks.
    if (touch && touch->distance > MOST_DISTANCE)
        return released = false;
    touch = nullptr;
    return true;
}

bool ButtonBase::Clicked()
{
    return std::exchange(clicked, false);
}

void ButtonBase::PlaySound(const Ref<Sound>& sound)
{
    if (sound)
        sound->Play();
}

} // namespace Velm
