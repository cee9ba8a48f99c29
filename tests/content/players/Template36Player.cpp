#include "content/Child.h"
#include "templates/Template36/Template36Play.h"

#include <algorithm>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

using Maze = Template36Maze;

/// Where the player can come to rest, and how to get there.
struct Rest
{
    Maze::Cell cell;
    int quarter;
    int first_turn; // 1 is clockwise and -1 the other way
};

/// Returns every rest that turns can lead to, the nearest first.
std::vector<Rest> Reachable(const Maze& maze, Maze::Cell cell, int quarter)
{
    std::vector<Rest> rests = {{cell, quarter, 0}};
    for (size_t i = 0; i < rests.size(); i++)
        for (const int turn : {1, -1}) {
            Rest next = {rests[i].cell, (rests[i].quarter + turn + 4) % 4,
                         i == 0 ? turn : rests[i].first_turn};
            const Maze::Cell down = Maze::FallDirection(next.quarter);
            while ((next.cell + down).IsInside() && !maze.Blocks(next.cell + down))
                next.cell = next.cell + down;
            if (std::ranges::none_of(rests, [&](const Rest& known) {
                    return known.cell == next.cell && known.quarter == next.quarter;
                }))
                rests.push_back(next);
        }
    return rests;
}

/// The scene has no restart button before its end, so a dead end would trap the child.
void ExpectNoDeadEnd(const Template36Play& scene)
{
    for (const Rest& start : Reachable(scene.maze, scene.PlayerCell(), scene.ketvirtis))
        for (const Maze::Item& item : scene.maze.items)
            EXPECT_TRUE(
                std::ranges::count(Reachable(scene.maze, start.cell, start.quarter), item.cell, &Rest::cell))
                << "from cell " << start.cell.Index() << " to cell " << item.cell.Index();
}

void Win(Child& child, Template36Play& scene)
{
    child.ExpectCoins();
    child.Until([&] { return scene.IsSettled(); });
    ExpectNoDeadEnd(scene);
    while (scene.state == Template36Play::STAT_GAME) {
        const std::vector<Rest> rests = Reachable(scene.maze, scene.PlayerCell(), scene.ketvirtis);
        const auto goal = std::ranges::find_if(rests, [&](const Rest& rest) {
            return std::ranges::count(scene.zaid->items, rest.cell, &Template36LevelPlay::Item::cell) > 0;
        });
        ASSERT_NE(goal, rests.end());
        child.Drag({{930, 384}, {930, 384 + 160.0 * goal->first_turn}}); // as the hand beside the maze shows
        if (scene.ketvirtis == 0)
            child.Look("turning");
        child.Until([&] { return scene.IsSettled(); });
    }
    child.Wait(60);
    child.Look("pop-up");
    child.ExpectLargeEnough(scene.popup->restart_btn);
    child.Tap(scene.popup->next_btn);
}

const Player<Template36Play> REGISTERED(36, Win);

} // namespace
