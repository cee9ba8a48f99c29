#pragma once

#include "templates/Template36/Template36Play_CellType.h"

namespace Velm::Kivoro
{

/// Shows a maze: its cells, its items and the player. Its origin is the maze's top left corner.
class Template36LevelPlay : public Runtime::Container
{
public:
    struct Item
    {
        Template36Maze::Cell cell;
        Runtime::Ref<Template36Play_CellType> view;
    };

    explicit Template36LevelPlay(const Template36Maze& maze);

    /// Turns the items and the player back by the maze's rotation, in degrees, so that they stay upright.
    void KeepUpright(double rotation);
    /// Mirrors the player left to right on the screen. Pass true while the maze lies on its side.
    void InvertPlayer(bool sideways);
    void ResetInvert();

    /// Starts the player's animation with that label, unless it is the current one. This needs a clip with a
    /// frame of that label, whose first child is the animation.
    void PlayFrameByLabel(const std::string& label);
    bool FrameIsPlaying() const;

    std::vector<Item> items;                       // those that are left, without the player
    const Runtime::Ref<Runtime::Container> player; // placed by its cell's top left corner
    const Runtime::Ref<Template36Play_CellType> player_sprite;

private:
    void DrawCells(const Template36Maze& maze);
    Runtime::Ref<Runtime::Clip> Animation() const;
};

} // namespace Velm::Kivoro
