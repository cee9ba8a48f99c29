/*
 * Prepares a layer with its own scroll rate and, when it is aligned, moves it out to where the end
 * of the map will be.
 */
#include "framework/BranchMap/Template25PlayForeground.h"

#include "core/Storage/Data.h"
#include "data/ObjectAlign.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

namespace Velm::Kivoro
{

Template25PlayForeground::Template25PlayForeground(double bg_width)
    : bg_width(bg_width)
{
    type = ObjectTypes::TYPE_FOREGROUND;
    subtype = ObjectSubType::TYPE_FOREGROUND;
}

void Template25PlayForeground::Init(const Runtime::Xml& xml)
{
    PlayObj::Init(xml);
    // Read after PlayObj::Init, so a shift made during that call is included.
    startPos_x = transf->pos_x;
    ReadScrollRate();
}

void Template25PlayForeground::SetAlignment(int value)
{
    alignment = value;
    // Read here as well, so that the shift does not depend on Init having got that far.
    ReadScrollRate();
    const double half_width = (bg_width - Data::default_width - 2 * Data::border_x) / 2; // to scroll
    if (half_width <= 0)
        return;
    // A background of 1600 on a screen of 1000 with borders of 100 scrolls 200 either way. At rate
    // 1.5 the layer travels 300 meanwhile, so it starts 400 further out. The shift is relative, so
    // a second call would add to it.
    const double shift = half_width * scrollRate + Data::border_x;
    if (alignment == ObjectAlign::ALIGN_LEFT)
        transf->SetPos(transf->pos_x - shift, transf->pos_y);
    else if (alignment == ObjectAlign::ALIGN_RIGHT)
        transf->SetPos(transf->pos_x + shift, transf->pos_y);
}

void Template25PlayForeground::ReadScrollRate()
{
    scrollRate = settings->GetReal("scrollRate", "value", 150) / 100;
}

} // namespace Velm::Kivoro
