#pragma once

#include "core/Input/PlayingFinger.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template36/Template36LevelPlay.h"
#include "templates/Template36/Template36Play_popup.h"

namespace Velm::Kivoro
{

/// Turn a maze by quarter turns, with a drag around its centre or with the arrow keys. The player falls
/// towards the bottom of the screen and collects the item of each cell on which it lands. The scene ends with
/// its own pop-up when no item is left.
///
/// Some of its names are Lithuanian: `zaid` is the game, `ketvirtis` a quarter, `kryptis` a direction,
/// `poz` a position, and `krenta` means "falls".
class Template36Play : public TemplatePlay
{
public:
    enum // `state`, in place of `STAT_ENABLED`
    {
        STAT_GAME = 101,
        STAT_ANIM_COMPLETED // the pop-up is shown
    };

    explicit Template36Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    /// Returns true while the maze stands still and the player rests. Only then can a turn start.
    bool IsSettled() const { return kryptis == NO_TURN && !krenta; }
    Template36Maze::Cell PlayerCell() const;

    Template36Maze maze{};
    Runtime::Ref<Template36LevelPlay> zaid;     // the view; null if the level is not valid
    Runtime::Ref<Runtime::Container> zaid_cont; // turns the view about its centre
    Runtime::Ref<Template36Play_popup> popup;
    int ketvirtis = 0; // the maze's resting orientation in clockwise quarter turns, 0 to 3

private:
    enum Turn
    {
        LEFT = -1,
        NO_TURN,
        RIGHT // clockwise
    };

    void BuildView();
    /// Returns the direction of a stage point from the maze's centre, in degrees clockwise from straight up.
    /// The centre itself gives `otherwise`.
    double GetAngle(Runtime::Point point, double otherwise) const;
    void StartDrag();
    void UpdateInput();
    void Drag(const InputPoint& touch);
    void UpdateKeys();
    void StartTurn(Turn turn, double phase);

    void UpdateGame(double dt);
    void UpdateTurn(double dt);
    void UpdateFall(double dt);
    void AnimatePlayer(bool was_falling);
    void CollectItem();
    /// Returns true if the player can still get to an item from where it rests.
    bool IsItemLeft() const;
    void UpdatePopUp();

    Turn kryptis = NO_TURN; // the turn in progress
    double rot_time = 0;    // its phase, 0 to pi
    double pas = 0; // degrees by which a drag or a turn has moved the maze from its resting orientation

    Runtime::Point poz;  // the top left corner of the player, in the maze
    bool krenta = true;  // the player is falling
    bool invert = false; // the player may be mirrored when it rests

    PlayingFinger finger;   // that drags
    double input_start = 0; // the angle from which the drag counts
    double input_angle = 0; // its latest angle
};

} // namespace Velm::Kivoro
