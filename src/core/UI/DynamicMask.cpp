#include "core/UI/DynamicMask.h"

#include "core/Storage/Data.h"

namespace Velm
{

using namespace Runtime;

namespace
{
const ClipClass<DynamicMask> REGISTERED("Velm.DynamicMask");
}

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
    left_side->SetX(-Data::border_x - left_side->Width() / 2 - X());
    right_side->SetX(Data::default_width + Data::border_x + right_side->Width() / 2 - X());
    top_side->SetY(-Data::border_y - top_side->Height() / 2 - Y());
    bottom_side->SetY(Data::default_height + Data::border_y + bottom_side->Height() / 2 - Y());
}

} // namespace Velm
