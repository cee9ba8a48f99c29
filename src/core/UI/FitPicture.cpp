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
    const double scale = share * std::min(box.x / own.width, box.y / own.height);
    picture.SetScale(scale);
    picture.SetPosition(box * 0.5 - own.Centre() * scale);
}

} // namespace Velm
