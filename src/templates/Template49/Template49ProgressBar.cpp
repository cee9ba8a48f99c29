#include "templates/Template49/Template49ProgressBar.h"

#include "runtime/picture/Drawing.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

Template49ProgressBar::Template49ProgressBar(const Symbol& art)
    : Clip(art)
    , progress_bar(RequiredChild("progress_bar"))
    , fill_mask(Make<Shape>())
{
    Stop();
    AddStop(TotalFrames());
    const Rect fill = progress_bar->Bounds();
    Drawing& drawing = fill_mask->GetDrawing();
    drawing.BeginFill(0);
    drawing.Rectangle(-fill.width, 0, fill.width, fill.height);
    drawing.EndFill();
    progress_bar.As<Container>()->Add(fill_mask);
    progress_bar.As<Container>()->First()->SetMask(fill_mask);
}

void Template49ProgressBar::Reset()
{
    completed = false;
    SetVisible(true);
    GoToAndStop(1);
    ShowShare(0);
    state = STAT_STARTING;
}

void Template49ProgressBar::SetProgress(double share)
{
    if (state != STAT_WAITING)
        return;
    ShowShare(std::min(share, 1.0));
    if (share >= 1)
        state = STAT_COMPLETED;
}

void Template49ProgressBar::ShowShare(double share)
{
    fill_mask->SetX(fill_mask->Width() * share);
}

void Template49ProgressBar::Update()
{
    if (state == STAT_STARTING) {
        state = STAT_WAITING;
    } else if (state == STAT_COMPLETED) {
        Play();
        state = STAT_ANIM_OUT;
    } else if (state == STAT_ANIM_OUT && IsOnLastFrame()) {
        SetVisible(false);
        completed = true;
    }
}

} // namespace Velm::Kivoro
