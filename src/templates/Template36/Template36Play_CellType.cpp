/*
 * Scales a cell type's bitmap to fit one square maze cell and hangs it in a container that pivots
 * on the cell's centre.
 */
#include "templates/Template36/Template36Play_CellType.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

Template36Play_CellType::Template36Play_CellType(const Template36Maze::CellType& kind)
    : type(kind.type)
    , img(kind.resource ? kind.resource->GetBitmap() : nullptr)
    , img_cont(Make<Container>())
{
    constexpr Point CENTRE = {Template36Maze::CELL_SIZE / 2.0, Template36Maze::CELL_SIZE / 2.0};
    img_cont->SetPosition(CENTRE);
    Add(img_cont);
    if (!img)
        return;
    const Rect bounds = img->Bounds();
    const double scale =
        bounds.IsEmpty() ? 1 : Template36Maze::CELL_SIZE / std::max(bounds.width, bounds.height);
    img->SetScale(scale);
    // Cancels the bitmap's scaled offset, so its top left corner lands on the cell's corner once
    // img_cont adds CENTRE.
    img->SetPosition(Point{bounds.x, bounds.y} * -scale - CENTRE);
    img_cont->Add(img);
}

} // namespace Velm::Kivoro
