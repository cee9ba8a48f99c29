#pragma once

#include "runtime/display/DisplayObject.h"

namespace Velm
{

/// Scales a picture until it fills `share` of a box, keeping its proportions, and centres what it shows
/// there. The box begins at 0, 0 in the picture's parent. The picture's own origin may lie anywhere, as a
/// skeleton's does. An empty picture is left as it is.
void FitPicture(Runtime::DisplayObject& picture, Runtime::Point box, double share = 1);

/// Moves a picture, whose scale is set, so that what it shows lies in the middle of an area of its parent.
void CentrePicture(Runtime::DisplayObject& picture, const Runtime::Rect& area);

} // namespace Velm
