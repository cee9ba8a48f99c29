/*
 * Turns a maze by keys or by dragging and follows the player, who falls to whichever side is now
 * below. Play() builds the level from Grid() and Piece(); cells are counted in the maze's own
 * columns and rows, so a quarter turn to the right makes the player move towards higher columns. A
 * turn is refused while the player falls, which is why tests call Settle() or Turn() between
 * moves. Items count where the player comes to rest, not where it passes.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template36/Template36Play.h"

#include "runtime/display/ClipPacker.h"

#include <cmath>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;
using Cell = Template36Maze::Cell;

constexpr Point CENTRE = {512, 384};
constexpr int GROUND = 1, WALL = 2, PLAYER = 3, GOAL = 4, WRONG = 5; // cell types, and what they are

struct Template36Test : PlayedBranch<Template36Play>
{
    // The player's picture is a clip with a labelled frame for each animation, so that Label() can
    // tell which one is on. The name 5.swf fits the image 5 that Play() gives to the fourth cell
    // type, PLAYER.
    Template36Test()
    {
        std::string frames;
        for (const std::string label : {"idle_ani", "fall_ani", "correct_ani", "wrong_ani"})
            frames += "<frame label='" + label +
                      "'><clip frames='20'><rect width='40' height='40'/></clip></frame>";
        AddFile("5.swf",
                PackClips({{"player", "<clips><clip name='Player'>" + frames + "</clip></clips>"}}, {}));
    }
    static std::string Piece(int type, Cell cell)
    {
        return Tag("item", Tag("pos_x", cell.column) + Tag("pos_y", cell.row) + Tag("type", type));
    }
    /// Open ground but for the given cells.
    static std::string Grid(const std::map<int, int>& cells = {}, int count = 100,
                            const std::string& columns = "10")
    {
        std::string text = "\n";
        // The index is row * 10 + column, so 70 is column 0 of row 7 and 66 is column 6 of row 6.
        for (int i = 0; i < count; i++)
            text += std::to_string(cells.contains(i) ? cells.at(i) : GROUND) + (i % 10 == 9 ? ";\n" : ", ");
        return "<grid size_x='" + columns + "' size_y='10'>" + text + "</grid>";
    }
    void Play(const std::string& level, const std::string& settings = "")
    {
        std::string types;
        // The type counts up along with the images, from 0 to 5, so the order of this list has to
        // match the constants for the cell types.
        for (int type = 0; const int image : {0, GREEN, BLUE, 5, RED, RED})
            types +=
                Tag("cell_type", Tag("img_id", "res" + std::to_string(image)) + Tag("object_type", type++));
        PlayedBranch::Play(36, settings, "", Tag("labyrinth_data", types + level));
    }
    void PlayOpenMaze()
    {
        Play(Grid() + Piece(PLAYER, {0, 0}) + Piece(GOAL, {9, 0}));
        Settle();
    }

    // A failed ASSERT leaves this function but not the test that called it.
    void Settle()
    {
        ASSERT_TRUE(Await([&] { return scene->IsSettled(); }));
    }
    // The frames between press and release let the scene see the key while it is down.
    void PressKey(int code)
    {
        Runtime::Input::KeyPress(code, 0);
        Frames();
        Runtime::Input::KeyRelease(code);
        Frames();
    }
    void Turn(int code)
    {
        PressKey(code);
        Settle();
    }
    // Degrees run clockwise from the top, so 90 is to the right of the centre and 180 below it.
    static Point At(double degrees)
    {
        return CENTRE + Point{std::sin(ToRadians(degrees)), -std::cos(ToRadians(degrees))} * 300;
    }
    std::string Label() const { return scene->zaid->player_sprite->img.As<Clip>()->CurrentLabel(); }
};

TEST_F(Template36Test, ThePlayerCollectsOnlyWhereItLandsAndThePopUpLeadsOnOrBack)
{
    LockALink();
    for (const bool again : {true, false}) {
        SavedData::coins = 0;
        // The wall in row 7 stops the first fall at row 6, on the wrong item. To the right the
        // empty cell at column 6 stops the player at 5, on the first goal; back to the left it
        // falls to row 9, on the second. The piece of type WALL there does not keep it out.
        Play(Grid({{70, WALL}, {66, 0}}) + Piece(PLAYER, {0, 0}) + Piece(WRONG, {0, 6}) +
             Piece(GOAL, {5, 6}) + Piece(GOAL, {5, 9}) + Piece(WALL, {5, 9}));
        Settle();
        EXPECT_EQ(scene->PlayerCell(), (Cell{0, 6}));
        EXPECT_EQ(Label(), "wrong_ani");
        Turn(Key::RIGHT);
        EXPECT_EQ(scene->PlayerCell(), (Cell{5, 6})) << "an empty cell blocks";
        EXPECT_EQ(Label(), "correct_ani");
        EXPECT_EQ(SavedData::coins, 10);
        Wait(0.5);
        EXPECT_EQ(Label(), "idle_ani");
        Turn(Key::LEFT);
        Wait(1);
        EXPECT_EQ(SavedData::coins, 20);
        EXPECT_TRUE(OpensTheLink());
        Tap(again ? scene->popup->restart_btn : scene->popup->next_btn);
        // Restarting leads to the same scene number, so the objects are compared. Holding the old
        // one also keeps its address from being used again for the new one.
        const Ref<Template36Play> played = scene;
        EXPECT_EQ(SceneAfter(), again ? PLAYED : NEXT);
        EXPECT_NE(scene, played);
    }
}

TEST_F(Template36Test, NothingTurnsItWhileThePlayerFallsPastAnItem)
{
    Play(Grid() + Piece(PLAYER, {0, 9}) + Piece(GOAL, {5, 9}) + Piece(GOAL, {9, 0}));
    Settle();
    PressKey(Key::RIGHT);
    Wait(0.5);
    EXPECT_EQ(Label(), "fall_ani");
    // The player is still falling, so neither this key nor the drag of 40 degrees may add a
    // quarter to the one already made.
    PressKey(Key::RIGHT);
    Drag(At(90), At(130));
    Wait(2);
    EXPECT_EQ(scene->ketvirtis, 1);
    EXPECT_EQ(scene->PlayerCell(), (Cell{9, 9}));
    EXPECT_EQ(scene->zaid->items.size(), 2u);
    // In a maze that has made a quarter turn, b would be 1 or -1 for a picture that turned with
    // it.
    EXPECT_NEAR(scene->zaid->items[0].view->img->MatrixToStage().b, 0, 1e-9) << "it stays upright";
}

TEST_F(Template36Test, AShortDragEasesBackAndALongerOneTurns)
{
    PlayOpenMaze();
    Hold(At(175));
    // 191 - 175 = 16 degrees are too few for a turn, while the 19 from 90 back to 71 are enough
    // and go on to a full quarter.
    Slide(At(191));
    EXPECT_NEAR(scene->zaid_cont->Rotation(), 16, 0.3);
    Slide(CENTRE);
    EXPECT_NEAR(scene->zaid_cont->Rotation(), 16, 0.3) << "the centre has no angle";
    LetGo(CENTRE);
    Wait(1);
    EXPECT_NEAR(scene->zaid_cont->Rotation(), 0, 0.01);

    Drag(At(90), At(71));
    Settle();
    EXPECT_EQ(scene->zaid_cont->Rotation(), -90);
}

TEST_F(Template36Test, AnotherFingerOfTheSameHandDoesNotStopATurn)
{
    PlayOpenMaze();
    Hold(At(90), 1);
    Slide(At(95), 1);
    Hold(At(60), 2);
    // The drag is 22 degrees in all, but 10 before the other finger lifts and 12 after. Neither
    // would turn the maze alone, so the lift must not end or restart it.
    Slide(At(100), 1);
    LetGo(At(60), 2);
    Slide(At(112), 1);
    LetGo(At(112), 1);
    Settle();
    EXPECT_EQ(scene->ketvirtis, 1);
}

TEST_F(Template36Test, ThePlayerLooksAwayFromAWallOnItsRightAndStaysInItsCell)
{
    // The player falls to column 3 of row 9, with the wall 94 to its right, and looks left. After
    // the turn that wall is below it and holds it there, and the open cell at row 8 is to its
    // right, so it looks right.
    Play(Grid({{94, WALL}, {89, WALL}}) + Piece(PLAYER, {3, 5}) + Piece(GOAL, {0, 0}));
    const auto facing = [&] {
        return scene->zaid->player_sprite->img->MatrixToStage().a > 0 ? "right" : "left";
    };
    // Measured in the maze's own coordinates, so a turn does not matter. A picture mirrored about
    // its edge would show up one cell off.
    const auto corner = [&] {
        const Rect box = scene->zaid->player_sprite->img->BoundsIn(scene->zaid.Get());
        return Point{std::round(box.x), std::round(box.y)};
    };
    Settle();
    EXPECT_STREQ(facing(), "left");
    EXPECT_EQ(corner(), (Cell{3, 9}.Corner()));
    Turn(Key::RIGHT);
    EXPECT_STREQ(facing(), "right");

    // Without the wall 94 the player falls on to column 9, where the wall 89, at column 9 of row
    // 8, is to its right after the turn.
    Play(Grid({{89, WALL}}) + Piece(PLAYER, {3, 9}) + Piece(GOAL, {0, 0}));
    Settle();
    Turn(Key::RIGHT);
    EXPECT_STREQ(facing(), "left");
    EXPECT_EQ(corner(), (Cell{9, 9}.Corner()));
}

TEST_F(Template36Test, ALongFrameMovesThePlayerOneCellAndNeverThroughAWall)
{
    Play(Grid({{95, WALL}}) + Piece(PLAYER, {0, 9}) + Piece(GOAL, {9, 0}));
    Settle();
    PressKey(Key::RIGHT);
    // Two frames of a whole second each make two cells, from column 0 to 2. Eight more end at 4,
    // in front of the wall in column 5, and not beyond it.
    Frames(2, 1);
    EXPECT_EQ(scene->PlayerCell(), (Cell{2, 9}));
    Frames(8, 1);
    EXPECT_EQ(scene->PlayerCell(), (Cell{4, 9}));
}

TEST_F(Template36Test, AnItemThatThePlayerCannotGetToIsNotNeeded)
{
    // In open ground the player rests only in the corners.
    for (const std::string& level :
         {Grid() + Piece(PLAYER, {0, 0}) + Piece(GOAL, {5, 5}),
          Grid() + Piece(PLAYER, {0, 0}) + Piece(GOAL, {0, 9}) + Piece(GOAL, {5, 5})}) {
        // The first level is complete without any reachable item. In the second the goal at 0, 9
        // is met by the first fall, and the one at 5, 5 is not waited for.
        Play(level);
        ASSERT_TRUE(Await([&] { return scene->state == Template36Play::STAT_ANIM_COMPLETED; }));
    }
}

TEST_F(Template36Test, ALevelBeyondTheLimitsIsSkipped)
{
    const std::string player = Piece(PLAYER, {0, 0}), goal = Piece(GOAL, {5, 5});
    // One fault each: no grid, 99 cells for 100, 9000 columns, a cell of the undefined type 6, no
    // player, two players, a goal in column 10, and pieces of type -1 and 0.
    for (const std::string& level :
         {player + goal, Grid({}, 99) + player + goal, Grid({}, 100, "9000") + player + goal,
          Grid({{7, 6}}) + player + goal, Grid() + goal, Grid() + player + player + goal,
          Grid() + player + Piece(GOAL, {10, 0}), Grid() + player + Piece(-1, {5, 5}),
          Grid() + player + Piece(0, {5, 5})}) {
        Play(level);
        EXPECT_EQ(SceneAfter(2), NEXT) << level;
    }
}

TEST_F(Template36Test, SurvivesRoughPlay)
{
    Play(Grid() + Piece(PLAYER, {0, 0}) + Piece(GOAL, {9, 0}), Setting("center_maze", "0"));
    // When it is not centred, the maze ends 20 before the right edge of a screen 1024 wide.
    EXPECT_NEAR(scene->zaid->At(0)->BoundsIn(nullptr).Right(), 1004, 0.01);
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
