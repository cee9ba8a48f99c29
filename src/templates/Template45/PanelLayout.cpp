/*
 * Computes where the wardrobe panel's columns and scroll arrows stand and which rectangle they
 * cover together. PlaceColumns needs the columns to exist. ActivateScrollButtons takes the arrows,
 * places them and then has CalculateContainerSizes measure the area. The two box queries at the
 * end read that stored area, so it must be calculated before they are asked.
 */
#include "templates/Template45/PanelLayout.h"

#include "core/Storage/Data.h"
#include "templates/Template45/PlayCategories.h"

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{
constexpr double ARROW_GAP = 1.1; // from a column to the far edge of its arrow, in lengths of the arrow
}

PanelLayout::PanelLayout(PlayCategories& panel, int side, double column_offset)
    : panel(panel)
    , side(side == 0 ? CONTAINER_LEFT : side)
    , column_offset(column_offset)
{
}

void PanelLayout::PlaceColumns()
{
    if (panel.one_category_mode || side < CONTAINER_LEFT || side > CONTAINER_BOTTOM)
        return;
    // The other column stays at the panel's origin. With the categories on the left, a width of
    // 200 and an offset of 20 put the items at x = 220. The shift uses the moved column's own
    // size, so it relies on equally large columns.
    ContainerPlay& second = side <= CONTAINER_TOP ? *panel.items_holder : *panel.categories_holder;
    const Point size = second.GetTotalSize();
    second.SetPosition(IsStacked() ? Point{0, size.y + column_offset} : Point{size.x + column_offset, 0});
}

void PanelLayout::ActivateScrollButtons(const ScrollArrows& buttons)
{
    arrows = buttons;
    const ContainerPlay& items = *panel.items_holder;
    const Ref<ContainerPlay> categories = panel.categories_holder;
    for (const auto& arrow : {buttons.category_up, buttons.category_down, buttons.item_up, buttons.item_down})
        arrow->transf->SetScale(items.ScaleX(), items.ScaleY());
    for (const auto& arrow : {buttons.item_up, buttons.item_down})
        arrow->SetVisible(items.IsScrollableSize());
    for (const auto& arrow : {buttons.category_up, buttons.category_down})
        arrow->SetVisible(categories && categories->IsScrollableSize());

    if (side >= CONTAINER_LEFT && side <= CONTAINER_BOTTOM) {
        PlaceArrows(*buttons.item_up, *buttons.item_down, panel.Position() + items.Position());
        if (categories)
            PlaceArrows(*buttons.category_up, *buttons.category_down,
                        panel.Position() + categories->Position());
    }
    CalculateContainerSizes();
}

/// An arrow turns about its top left corner, and the scene's clip has turned the down arrows upside down.
void PanelLayout::PlaceArrows(PlayButton& up, PlayButton& down, Point column) const
{
    const Point size = panel.items_holder->GetTotalSize();
    if (IsStacked()) {
        up.transf->SetRotation(-90);
        down.transf->SetRotation(90);
        // Turned by -90 degrees, the arrow reaches upwards from this point: a column 200 high at y
        // = 0 and a square arrow of 100 give 150, and the arrow spans 50 to 150.
        const double bottom = column.y + (size.y + up.Height()) / 2;
        up.transf->SetPos(column.x - ARROW_GAP * up.Width(), bottom);
        down.transf->SetPos(column.x + size.x + ARROW_GAP * up.Width(), bottom - up.Height());
    } else {
        const double left = column.x + (size.x - up.Width()) / 2;
        up.transf->SetPos(left, column.y - ARROW_GAP * up.Height());
        // The position of an upside-down arrow is its lower right corner, hence the added width
        // and the full gap below the column.
        down.transf->SetPos(left + up.Width(), column.y + size.y + ARROW_GAP * down.Height());
    }
}

void PanelLayout::AnimateItemArrows()
{
    if (!arrows)
        return;
    const bool can_scroll = panel.items_holder->IsScrollableSize();
    for (const Ref<PlayButton>& arrow : {arrows->item_up, arrows->item_down}) {
        // ActivateScrollButtons may have hidden them, and then the animation would not be seen.
        if (can_scroll)
            arrow->SetVisible(true);
        arrow->GoToAndPlay(can_scroll ? "appear" : "disappear");
    }
}

void PanelLayout::CalculateContainerSizes()
{
    const auto along = panel.horizontal_mode ? &Point::x : &Point::y;
    const auto across = panel.horizontal_mode ? &Point::y : &Point::x;
    container_offset = {};
    total_size = panel.items_holder->GetTotalSize();
    if (arrows) {
        // The member pointer binds before the product. A column 600 high with arrows 50 high gets
        // a margin of 55, so the area starts at -55 and is 710 long.
        const double margin = ARROW_GAP * Point{arrows->item_up->Width(), arrows->item_up->Height()}.*along;
        container_offset.*along = -margin;
        total_size.*along += 2 * margin;
    }
    if (!panel.one_category_mode)
        total_size.*across += panel.categories_holder->GetTotalSize().*across + column_offset;
}

bool PanelLayout::IsWithinContainerAABB(Point centre, Point size) const
{
    const Point from = panel.Position() + container_offset, to = from + total_size;
    const Point low = centre - size * 0.5, high = centre + size * 0.5;
    // The comparisons are strict, so a box that just touches an edge, as
    // FindClosestPointTowardsCenter places it, is outside.
    return low.x < to.x && high.x > from.x && low.y < to.y && high.y > from.y;
}

Point PanelLayout::FindClosestPointTowardsCenter(Point centre, Point size) const
{
    const auto across = panel.horizontal_mode ? &Point::y : &Point::x;
    const Point screen = {double(Data::default_width + Data::border_x),
                          double(Data::default_height + Data::border_y)};
    const double start = panel.Position().*across, extent = total_size.*across;
    const bool is_past_middle = start + extent / 2 > screen.*across / 2;
    // On a screen 1000 wide, a panel at 700 with an extent of 200 has its middle at 800, so a box
    // 100 wide is centred at 650, before the panel. The other coordinate is kept.
    centre.*across = is_past_middle ? start - size.*across / 2 : start + extent + size.*across / 2;
    return centre;
}

} // namespace Velm::Kivoro::Template45
