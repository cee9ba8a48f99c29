#pragma once

#include "data/Resources/Resource.h"

#include "runtime/data/Xml.h"

#include <vector>

namespace Velm::Kivoro
{

/// The level of a gravity maze, read from a scene's `labyrinth_data` and checked.
struct Template36Maze
{
    static constexpr int SIDE = 10;      // cells in a row or column
    static constexpr int CELL_SIZE = 70; // units

    enum // `CellType::type`. In the grid only `TYPE_GROUND` lets the player through; items never block.
    {
        TYPE_EMPTY,
        TYPE_GROUND,
        TYPE_WALL,
        TYPE_PLAYER,
        TYPE_GOAL,
        TYPE_WRONG,
        TYPE_ITEM1
    };
    struct CellType
    {
        int type;
        Runtime::Ref<Resource> resource; // null if it has no image
    };
    struct Cell
    {
        int column = 0;
        int row = 0;

        friend Cell operator+(Cell a, Cell b) { return {a.column + b.column, a.row + b.row}; }
        friend bool operator==(Cell, Cell) = default;
        bool IsInside() const { return column >= 0 && column < SIDE && row >= 0 && row < SIDE; }
        int Index() const { return row * SIDE + column; }
        Runtime::Point Corner() const { return Runtime::Point{double(column), double(row)} * CELL_SIZE; }
    };
    struct Item
    {
        Cell cell;
        CellType kind;
    };

    /// Throws `Runtime::Error` unless the grid is 10 x 10, every index names a cell type, every item has an
    /// image and lies in the grid, and exactly one item is the player.
    static Template36Maze Read(const Runtime::Xml& labyrinth_data);
    /// Returns the step towards the bottom of the screen after that many clockwise quarter turns, 0 to 3.
    static Cell FallDirection(int quarter);

    /// Returns true for a cell of the grid that is not open ground.
    bool Blocks(Cell cell) const;
    /// Returns true if a player who rests at `from` after that many quarter turns can come to rest on one of
    /// the `goals` by turning the maze. It doesn't count that a fall leads past one.
    bool CanLandOnAny(const std::vector<Cell>& goals, Cell from, int quarter) const;
    /// Returns true if a player who has landed there has a wall on the screen's right and none on its left.
    bool HasWallOnlyOnTheRight(Cell cell, Cell direction) const;

    std::vector<CellType> cell_data;
    std::vector<int> grid_data; // indexes into `cell_data`, row by row
    std::vector<Item> items;    // in document order, without the player
    Item player;
};

} // namespace Velm::Kivoro
