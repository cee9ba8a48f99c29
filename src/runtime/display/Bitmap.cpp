/*
 * Draws a shared picture and answers for its size and solid pixels. The picture can be freed while
 * the bitmap still refers to it, so measuring and painting check for that each time.
 */
#include "runtime/display/Bitmap.h"

#include "runtime/picture/Painter.h"

namespace Runtime
{

Bitmap::Bitmap(const Ref<Picture>& picture, bool smooth)
    : picture(picture)
    , smooth(smooth)
{
}

void Bitmap::SetPicture(const Ref<Picture>& value)
{
    if (picture == value)
        return;
    picture = value;
    SizeChanged();
}

void Bitmap::SetSmooth(bool value)
{
    if (smooth == value)
        return;
    smooth = value;
    LookChanged();
}

Rect Bitmap::ContentBounds() const
{
    return picture && !picture->IsFreed() ? picture->Bounds() : Rect{};
}

void Bitmap::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    if (picture && !picture->IsFreed())
        painter.DrawPicture(*picture, picture->Bounds(), matrix, colour, smooth);
}

bool Bitmap::ContentHits(Point point)
{
    // Coordinates are cut down to whole pixels: (3.7, 2.2) tests pixel (3, 2).
    return picture && picture->IsSolid(int(point.x), int(point.y));
}

} // namespace Runtime
