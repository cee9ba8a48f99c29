/*
 * Measures, paints and hit-tests by asking the shared art; a view without art has empty bounds,
 * paints nothing and is never hit.
 */
#include "runtime/display/ArtView.h"

#include "runtime/picture/Painter.h"

namespace Runtime
{

ArtView::ArtView(const Ref<VectorArt>& art)
    : art(art)
{
}

Rect ArtView::ContentBounds() const
{
    return art ? art->Bounds() : Rect{};
}

void ArtView::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    if (art)
        painter.DrawArt(*art, matrix, colour);
}

bool ArtView::ContentHits(Point point)
{
    return art && art->Covers(point);
}

} // namespace Runtime
