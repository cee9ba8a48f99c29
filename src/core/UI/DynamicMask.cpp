#include "core/UI/DynamicMask.h"

#include "core/Storage/Data.h"

#include "runtime/loop/Application.h"
#include "runtime/screen/Screen.h"

#include <algorithm>
#include <cmath>

namespace Velm
{

using namespace Runtime;

namespace
{
const ClipClass<DynamicMask> REGISTERED("Velm.DynamicMask");

/// Where the window is wider than the picture, the clouds lie a little over the picture, so that its straight
/// edge doesn't show between them.
double CloudOverlap()
{
    constexpr double WIDEST = 28;
    const Screen& screen = Application::Current()->GetScreen();
    const double beside = (screen.Width() / screen.Scale() - Data::default_width) / 2 - Data::border_x;
    return std::clamp(beside, 0.0, WIDEST);
}
} // namespace

DynamicMask::DynamicMask(const Symbol& art)
    : Clip(art)
    , left_side(RequiredChild("left_side"))
    , right_side(RequiredChild("right_side"))
    , top_side(RequiredChild("top_side"))
    , bottom_side(RequiredChild("bottom_side"))
{
}

void DynamicMask::Resize()
{
    top_side->SetWidth(Data::max_width);
    bottom_side->SetWidth(Data::max_width);
    const double edge = Data::border_x - CloudOverlap();
    left_side->SetX(-edge - left_side->Width() / 2 - X());
    // The screen shows the stage up to a pixel too far to the left.
    const Screen& screen = Application::Current()->GetScreen();
    const double right = std::ceil(screen.ToDevice({Data::default_width + edge, 0}).x);
    right_side->SetX(screen.FromDevice({right, 0}).x + right_side->Width() / 2 - X());
    top_side->SetY(-Data::border_y - top_side->Height() / 2 - Y());
    bottom_side->SetY(Data::default_height + Data::border_y + bottom_side->Height() / 2 - Y());
}

} // namespace Velm
