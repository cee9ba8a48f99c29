#pragma once

#include "templates/Template36/Template36Maze.h"

namespace Velm::Kivoro
{

/// The image of a cell type, fitted into one cell. Its origin is the cell's top left corner.
class Template36Play_CellType : public Runtime::Container
{
public:
    explicit Template36Play_CellType(const Template36Maze::CellType& kind);

    const int type;                                  // see `Template36Maze`
    const Runtime::Ref<Runtime::DisplayObject> img;  // null for a cell type without an image
    const Runtime::Ref<Runtime::Container> img_cont; // turns the image about the cell's centre
};

} // namespace Velm::Kivoro
