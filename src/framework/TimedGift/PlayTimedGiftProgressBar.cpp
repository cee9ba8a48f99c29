#include "framework/TimedGift/PlayTimedGiftProgressBar.h"

#include "runtime/base/Numbers.h"
#include "runtime/picture/Drawing.h"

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
    : Clip(art)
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
    drawing.Rectangle(bar.x - bar.width, bar.y, bar.width, bar.height);
    drawing.EndFill();
    Add(bar_mask);
    progress_bar->SetMask(bar_mask);
}

void PlayTimedGiftProgressBar::Reset()
{
    completed = false;
    SetVisible(true);
    GoToAndStop(1);
    Fill(0);
    state = STAT_STARTING;
}

void PlayTimedGiftProgressBar::SetProgress(double share)
{
    if (state != STAT_WAITING)
        return;
    if (share >= 1)
        state = STAT_COMPLETED;
    Fill(std::clamp(share, 0.0, 1.0));
}

void PlayTimedGiftProgressBar::Fill(double share)
{
    constexpr double STEP = 0.25; // finer moves can't be seen, and would have the screen drawn in every frame
    progress = share;
    bar_mask->SetX(std::round(share * bar_mask->Width() / STEP) * STEP);
}

void PlayTimedGiftProgressBar::SetTime(double hours)
{
    const double whole = std::floor(hours);
    const int minutes =
        hours > 0 ? int(std::min(MOST_MINUTES, whole * 60 + std::ceil((hours - whole) * 60))) : 0;
    time_field->SetText(TwoDigits(minutes / 60) + ":" + TwoDigits(minutes % 60));
}

void PlayTimedGiftProgressBar::Update(double)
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

} // namespace Velm::Kivoro::TemplateBase::TimedGift
