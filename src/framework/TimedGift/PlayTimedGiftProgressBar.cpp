/*
 * Shows a wait as a bar that a sliding mask uncovers, together with the hours and minutes left.
 * The share arrives through the Fill override, while the time is set separately by the owner.
 */
#include "framework/TimedGift/PlayTimedGiftProgressBar.h"

#include "runtime/base/Numbers.h"
#include "runtime/picture/Drawing.h"

#include <cmath>

namespace Velm::Kivoro::TemplateBase::TimedGift
{

using namespace Runtime;

namespace
{

const ClipClass<PlayTimedGiftProgressBar>
    REGISTERED("Velm.Kivoro.TemplateBase.TimedGift.PlayTimedGiftProgressBar");

constexpr double MOST_MINUTES = 99 * 60 + 59;

std::string TwoDigits(int number)
{
    return (number < 10 ? "0" : "") + Numbers::ToText(number);
}

} // namespace

PlayTimedGiftProgressBar::PlayTimedGiftProgressBar(const Symbol& art)
    : WaitingBar(art)
    , progress_bar(RequiredChild("progress_bar"))
    , time_field(RequiredChild<Container>("time_counter")->Child<TextField>("time_field"))
    , bg_object(RequiredChild("bg_object"))
    , bar_mask(Make<Shape>())
{
    GoToAndStop(1);
    ShowBackground(false);
    const Rect bar = progress_bar->BoundsIn(this);
    Drawing& drawing = bar_mask->GetDrawing();
    drawing.BeginFill(0);
    // The mask starts one bar width to the left, where it uncovers nothing. Moved right by its own
    // width, it uncovers the whole bar.
    drawing.Rectangle(bar.x - bar.width, bar.y, bar.width, bar.height);
    drawing.EndFill();
    Add(bar_mask);
    progress_bar->SetMask(bar_mask);
}

void PlayTimedGiftProgressBar::Fill(double share)
{
    constexpr double STEP = 0.25; // finer moves can't be seen, and would have the screen drawn in every frame
    progress = share;
    // A mask 200 wide at a share of 0.3333 would go to 66.66, and is placed at 66.75.
    bar_mask->SetX(std::round(share * bar_mask->Width() / STEP) * STEP);
}

void PlayTimedGiftProgressBar::SetTime(double hours)
{
    // Minutes are rounded up, so "00:00" appears only when no time is left: 5.49 hours is 300 + 30
    // minutes, shown as "05:30".
    const double whole = std::floor(hours);
    const int minutes =
        hours > 0 ? int(std::min(MOST_MINUTES, whole * 60 + std::ceil((hours - whole) * 60))) : 0;
    time_field->SetText(TwoDigits(minutes / 60) + ":" + TwoDigits(minutes % 60));
}

} // namespace Velm::Kivoro::TemplateBase::TimedGift
