/*
 * Works out the rectangle that a map picture covers and paints the picture's pixels stretched to
 * it.
 */
#include "hub/Common/PictureView.h"

#include "runtime/picture/Painter.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

void PictureView::Show(const Ref<MapPicture>& new_picture, Point point, Point at, double scale)
{
    // A scale of zero, below zero or NaN shows nothing.
    picture = scale > 0 ? new_picture : nullptr;
    area = {};
    if (picture) {
        const double width = picture->width * scale, height = picture->height * scale;
        // A 200 by 100 picture at scale 0.5 with FOOT at (300, 400) covers 100 by 50 from (250,
        // 350).
        area = {at.x - width * point.x, at.y - height * point.y, width, height};
    }
    SizeChanged();
}

void PictureView::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    if (!picture)
        return;
    ShownPicture& pixels = *picture->pixels;
    // Uses the size of the pixels themselves, so the area is filled at any resolution.
    const Matrix to_area =
        Matrix().Scale(area.width / pixels.Width(), area.height / pixels.Height()).Translate(area.x, area.y);
    painter.DrawShown(pixels, to_area * matrix, colour);
}

} // namespace Velm::Bumbleglen
