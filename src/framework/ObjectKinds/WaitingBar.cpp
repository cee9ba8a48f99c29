/*
 * Steps a progress bar through its states, from empty to full to hidden. `SetProgress` only marks
 * a full bar; the next `Update` starts the timeline, and a later one hides the bar at the last
 * frame. `Reset` makes it usable again.
 */
#include "framework/ObjectKinds/WaitingBar.h"

#include <algorithm>

namespace Velm::Kivoro
{

WaitingBar::WaitingBar(const Runtime::Symbol& art)
    : Clip(art)
{
}

void WaitingBar::Reset()
{
    completed = false;
    SetVisible(true);
    GoToAndStop(1);
    Fill(0);
    state = STAT_STARTING;
}

void WaitingBar::SetProgress(double share)
{
    if (state != STAT_WAITING)
        return;
    if (share >= 1)
        state = STAT_COMPLETED;
    Fill(std::clamp(share, 0.0, 1.0));
}

void WaitingBar::Update()
{
    if (state == STAT_STARTING) {
        GoToAndStop(1);
        state = STAT_WAITING;
    } else if (state == STAT_COMPLETED) {
        Play();
        state = STAT_ANIM_OUT;
    } else if (state == STAT_ANIM_OUT && IsOnLastFrame()) {
        Stop();
        SetVisible(false);
        completed = true;
    }
}

} // namespace Velm::Kivoro
