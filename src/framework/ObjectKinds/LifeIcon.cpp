/*
 * Fades the icon through a small state machine: Show and Hide choose the direction, and Update
 * moves `timeout` and the opacity with it until the fade ends.
 */
#include "framework/ObjectKinds/LifeIcon.h"

namespace Velm::Kivoro
{

namespace
{
constexpr double FADE_SPEED = 3; // fades per second
}

void LifeIcon::Init(const Runtime::Xml& xml)
{
    PlayObj::Init(xml);
    display_state = STAT_ENABLED;
}

void LifeIcon::Update(double dt)
{
    PlayObj::Update(dt);
    if (display_state == STAT_FADE_IN) {
        if ((timeout += FADE_SPEED * dt) >= 1)
            display_state = STAT_ENABLED;
        else
            SetAlpha(timeout);
    } else if (display_state == STAT_FADE_OUT) {
        if ((timeout -= FADE_SPEED * dt) > 0)
            return SetAlpha(timeout);
        display_state = STAT_DISABLED;
        SetVisible(false);
    }
}

void LifeIcon::Show()
{
    if (display_state == STAT_DISABLED) {
        timeout = 0;
        SetAlpha(0);
        SetVisible(true);
    }
    if (display_state != STAT_ENABLED)
        display_state = STAT_FADE_IN;
}

void LifeIcon::Hide()
{
    // A fade that is reversed keeps its progress: hidden at 0.4 while fading in, the icon fades
    // out from 0.4 and doesn't jump to 1.
    if (display_state == STAT_ENABLED)
        timeout = 1;
    if (display_state != STAT_DISABLED)
        display_state = STAT_FADE_OUT;
}

} // namespace Velm::Kivoro
