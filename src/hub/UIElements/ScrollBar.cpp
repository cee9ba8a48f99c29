/*
 * Lets a finger drag a knob along a vertical track. CheckTouch merely remembers the touch, and
 * Update applies its movement until the touch is deleted.
 */
#include "hub/UIElements/ScrollBar.h"

#include <algorithm>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

const ClipClass<ScrollBar> REGISTERED("Velm.Bumbleglen.ScrollBar");

// Taken off the background's height to get the knob's travel: a background of 300 lets its top
// move from 0 to 254.
constexpr double SLIDER_HEIGHT = 46;

} // namespace

ScrollBar::ScrollBar(const Symbol& art)
    : Clip(art)
    , slider(RequiredChild("slider"))
    , track_end(RequiredChild("bg")->Height() - SLIDER_HEIGHT)
{
}

bool ScrollBar::CheckTouch(const Ref<InputPoint>& point)
{
    if (slider->HitsBox(*point))
        touch = point;
    return false;
}

void ScrollBar::Update(double)
{
    const Ref<InputPoint> finger = touch;
    if (!finger)
        return;
    if (finger->dy != 0) {
        slider->SetY(std::clamp(slider->Y() + finger->dy, 0.0, track_end));
        position_changed_callback(ScrollPercentY());
    }
    // Tested after the movement, so that the last step of an ending touch still counts.
    if (finger->deleted)
        touch = nullptr;
}

void ScrollBar::SetPosition(double share)
{
    slider->SetY(track_end * share);
}

} // namespace Velm::Bumbleglen
