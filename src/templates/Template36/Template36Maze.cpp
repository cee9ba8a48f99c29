/*
 * Turns a level's XML into checked data and answers questions about moving through it. Read throws
 * at the first rule that is broken, so the other methods index the lists without checking again.
 * They work in the maze's own columns and rows, and a turn of the maze is expressed only as a
 * change of the direction in which the player falls.
 */
#include "templates/Template36/Template36Maze.h"

#include "data/Resources/ResourceList.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <array>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr int CELLS = Template36Maze::SIDE * Template36Maze::SIDE;
constexpr int MOST_ITEMS = 1000;
constexpr const char* DIGITS = "0123456789";

void Require(bool condition, const char* fault)
{
    if (!condition)
        throw Error(fault);
}

int Whole(const Xml& parent, const char* name)
{
    return Numbers::Integer(parent.Child(name).Text());
}

// Takes each run of digits as a number and whatever lies between as a separator, so "12,0 3" gives
// 12, 0 and 3. Numbers after the hundredth are ignored.
std::vector<int> ReadGrid(const Xml& grid, size_t cell_types)
{
    for (const char* size : {"size_x", "size_y"})
        Require(Numbers::LeadingInteger(grid.Attribute(size)) == Template36Maze::SIDE,
                "the grid is not 10 x 10");
    const std::string text = grid.Text();
    std::vector<int> values;
    for (size_t start = text.find_first_of(DIGITS); start != text.npos && values.size() < CELLS;) {
        const size_t end = text.find_first_not_of(DIGITS, start);
        const double value = Numbers::LeadingInteger(text.substr(start, end - start));
        // The test comes before the conversion to int, so a very long number is refused and not
        // converted. It also means that a valid grid has at least one cell type, so index 0
        // exists.
        Require(value < cell_types, "a cell has no cell type");
        values.push_back(int(value));
        start = text.find_first_of(DIGITS, end);
    }
    Require(values.size() == CELLS, "the grid has too few cells");
    return values;
}

} // namespace

Template36Maze Template36Maze::Read(const Xml& xml)
{
    Template36Maze maze{};
    for (const Xml& element : xml.Children("cell_type"))
        maze.cell_data.push_back(
            {Whole(element, "object_type"), ResourceList::GetResource(element.Child("img_id").Text())});
    maze.grid_data = ReadGrid(xml.Child("grid"), maze.cell_data.size());

    Require(xml.Count("item") <= MOST_ITEMS, "there are too many items");
    int players = 0;
    for (const Xml& element : xml.Children("item")) {
        // A negative type becomes a huge unsigned number and fails the next check.
        const size_t index = Whole(element, "type");
        Require(index < maze.cell_data.size(), "an item has no cell type");
        const Item item = {{Whole(element, "pos_x"), Whole(element, "pos_y")}, maze.cell_data[index]};
        Require(item.cell.IsInside(), "an item lies outside the grid");
        Require(item.kind.resource && item.kind.resource->type != Resource::TYPE_SOUND,
                "an item has no image");
        if (item.kind.type == TYPE_PLAYER) {
            maze.player = item;
            players++;
        } else {
            maze.items.push_back(item);
        }
    }
    Require(players == 1, "there is not exactly one player");
    return maze;
}

Template36Maze::Cell Template36Maze::FallDirection(int quarter)
{
    // A clockwise quarter turn brings the maze's right side to the bottom, so the player then
    // falls along the columns.
    constexpr Cell DIRECTIONS[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    return DIRECTIONS[quarter];
}

bool Template36Maze::Blocks(Cell cell) const
{
    // Cells outside the grid don't block, so callers have to stop at the edge themselves.
    return cell.IsInside() && cell_data[grid_data[cell.Index()]].type != TYPE_GROUND;
}

bool Template36Maze::CanLandOnAny(const std::vector<Cell>& goals, Cell from, int quarter) const
{
    // Searches the pairs of cell and orientation, 400 at most. Each is expanded once, which ends
    // the search even when turns lead round in a circle. Cell 37 after two quarter turns has the
    // place 2 x 100 + 37 = 237.
    std::array<bool, 4 * CELLS> seen{};
    std::vector<std::pair<Cell, int>> open = {{from, quarter}};
    while (!open.empty()) {
        const auto [cell, turned] = open.back();
        open.pop_back();
        // The starting cell counts as well, so an item that still lies under the player is found.
        if (std::ranges::count(goals, cell) > 0)
            return true;
        if (std::exchange(seen[turned * CELLS + cell.Index()], true))
            continue;
        // Adding 3 is a turn to the left without a negative remainder.
        for (const int next : {(turned + 1) % 4, (turned + 3) % 4}) {
            Cell landing = cell;
            for (const Cell step = FallDirection(next);
                 (landing + step).IsInside() && !Blocks(landing + step);)
                landing = landing + step;
            open.push_back({landing, next});
        }
    }
    return false;
}

/// Neighbours come from the flat list, so at a side edge they are in the next row. On the right, the value 0
/// counts as a wall.
bool Template36Maze::HasWallOnlyOnTheRight(Cell cell, Cell direction) const
{
    const auto value = [&](int index) { return index >= 0 && index < CELLS ? grid_data[index] : 0; };
    // Steps through the flat list to the screen's left. Unturned, the fall is 0, 1 and the step is
    // -1; after one quarter turn it is 1, 0 and the step is +10, the row below, which is then on
    // the left.
    const int to_left = direction.column * SIDE - direction.row;
    const int left = value(cell.Index() + to_left), right = value(cell.Index() - to_left);
    return cell_data[left].type != TYPE_WALL && (right == 0 || cell_data[right].type == TYPE_WALL);
}

} // namespace Velm::Kivoro
