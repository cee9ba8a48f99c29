/*
 * Scales a picture into a box, then centres it by its visible bounds, since the position depends
 * on the scale.
 */
#include "core/UI/FitPicture.h"

#include <algorithm>

namespace Velm
{

using namespace Runtime;

void FitPicture(DisplayObject& picture, Point box, double share)
{
    const Rect own = picture.Bounds();
    if (own.IsEmpty())
        return;
    // The smaller ratio decides: 200 by 100 in a 100 by 100 box gives 0.5.
    picture.SetScale(share * std::min(box.x / own.width, box.y / own.height));
    CentrePicture(picture, {0, 0, box.x, box.y});
}

void CentrePicture(DisplayObject& picture, const Rect& area)
{
    const Point middle = picture.Bounds().Centre();
    picture.SetPosition(area.Centre() - Point{middle.x * picture.ScaleX(), middle.y * picture.ScaleY()});
}

} // namespace Velm
