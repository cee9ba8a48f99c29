/*
 * Builds the picture of a maze and animates the player in it. The grid never changes, so it is
 * flattened into one bitmap, while the items and the player stay separate objects that can be
 * turned, removed or moved. They are added after the bitmap and so lie above it, with the player
 * on top.
 */
#include "templates/Template36/Template36LevelPlay.h"

#include "runtime/display/Bitmap.h"

#include <map>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
using Maze = Template36Maze;
using CellView = Template36Play_CellType;
} // namespace

Template36LevelPlay::Template36LevelPlay(const Maze& maze)
    : player(Make<Container>())
    , player_sprite(Make<CellView>(maze.player.kind))
{
    DrawCells(maze);
    for (const Maze::Item& item : maze.items) {
        const auto view = Make<CellView>(item.kind);
        view->SetPosition(item.cell.Corner());
        Add(view);
        items.push_back({item.cell, view});
    }
    if (const auto clip = player_sprite->img.As<Clip>(); clip && !clip->Labels().empty())
        clip->GoToAndStop(1);
    player->Add(player_sprite);
    player->SetPosition(maze.player.cell.Corner());
    Add(player);
}

void Template36LevelPlay::DrawCells(const Maze& maze)
{
    // One view for each grid value is enough, as it is only drawn and never added. Value 0 leaves
    // its cell transparent. Index 37 is column 7, row 3, and is drawn at 490, 210.
    const auto picture = Make<Picture>(Maze::SIDE * Maze::CELL_SIZE, Maze::SIDE * Maze::CELL_SIZE);
    std::map<int, Ref<CellView>> views; // by grid value
    for (int i = 0; i < Maze::SIDE * Maze::SIDE; i++) {
        const int value = maze.grid_data[i];
        if (value == 0)
            continue;
        Ref<CellView>& view = views[value];
        if (!view)
            view = Make<CellView>(maze.cell_data[value]);
        const Point corner = Maze::Cell{i % Maze::SIDE, i / Maze::SIDE}.Corner();
        picture->Draw(*view, Matrix().Translate(corner.x, corner.y));
    }
    Add(Make<Bitmap>(picture, false));
}

void Template36LevelPlay::KeepUpright(double rotation)
{
    player_sprite->img_cont->SetRotation(-rotation);
    for (const Item& item : items)
        item.view->img_cont->SetRotation(-rotation);
}

void Template36LevelPlay::InvertPlayer(bool sideways)
{
    // A negative scale mirrors about the container's origin, the cell's corner, which would put
    // the sprite into the neighbouring cell. Moving it by -70 first makes up for that: x from -70
    // to 0 becomes 70 to 0. On its side, the maze's vertical axis is the screen's horizontal one.
    player->SetScale(sideways ? 1 : -1, sideways ? -1 : 1);
    player_sprite->SetPosition(sideways ? Point{0, -Maze::CELL_SIZE} : Point{-Maze::CELL_SIZE, 0});
}

void Template36LevelPlay::ResetInvert()
{
    player->SetScale(1);
    player_sprite->SetPosition(0, 0);
}

void Template36LevelPlay::PlayFrameByLabel(const std::string& label)
{
    const auto clip = player_sprite->img.As<Clip>();
    // Leaving early for the current label lets callers ask for it in every frame without
    // restarting it.
    if (!clip || !clip->HasLabel(label) || clip->CurrentLabel() == label)
        return;
    clip->GoToAndStop(label);
    // The animation is looked up after the jump because it belongs to the new frame.
    if (const Ref<Clip> animation = Animation())
        animation->GoToAndPlay(1);
}

bool Template36LevelPlay::FrameIsPlaying() const
{
    const Ref<Clip> animation = Animation();
    return animation && !animation->IsOnLastFrame();
}

Ref<Clip> Template36LevelPlay::Animation() const
{
    const auto clip = player_sprite->img.As<Clip>();
    return clip ? clip->First().As<Clip>() : nullptr;
}

} // namespace Velm::Kivoro
