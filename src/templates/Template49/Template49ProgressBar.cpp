/*
 * Shows a share of the bar by sliding a mask of the fill's size over it from the left.
 */
#include "templates/Template49/Template49ProgressBar.h"

#include "runtime/picture/Drawing.h"

namespace Velm::Kivoro
{

using namespace Runtime;

Template49ProgressBar::Template49ProgressBar(const Symbol& art)
    : WaitingBar(art)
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

// With a mask 80 wide, a share of 0.25 sets X to 20, so it spans -60 to 20.
void Template49ProgressBar::Fill(double share)
{
    fill_mask->SetX(fill_mask->Width() * share);
}

} // namespace Velm::Kivoro
