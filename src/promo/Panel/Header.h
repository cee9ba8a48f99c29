#pragma once

#include "core/Storage/Data.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro::MoreApps
{

/// Moves the two logos and the close button of a page's header to the edges of the screen.
inline void ArrangeHeader(const Runtime::Clip& page)
{
    constexpr double LOGO1_X = 12, LOGO2_X = 48, CLOSE_X = 990;
    page.RequiredChild("logo1")->SetX(LOGO1_X - Data::border_x);
    page.RequiredChild("logo2")->SetX(LOGO2_X - Data::border_x);
    page.RequiredChild("btn_close")->SetX(CLOSE_X + Data::border_x);
}

} // namespace Velm::Kivoro::MoreApps
