/*
 * Plays the maze from frame to frame. A drag or a key starts a turn, the turn ends in a new
 * resting orientation, and the player falls in that direction until something stops it. Only then
 * is an item collected and the search made for one that can still be reached; if there is none,
 * the pop-up takes over. Input can start a turn only while everything rests, so turning and
 * falling never overlap.
 */
#include "templates/Template36/Template36Play.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Input/Input.h"
#include "core/Storage/Data.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"

#include "runtime/input/Input.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template36Play> REGISTERED(36);

using Maze = Template36Maze;

constexpr double CELL = Maze::CELL_SIZE;
constexpr double MAZE_SIZE = Maze::SIDE * CELL;
constexpr double SMALL_MAZE_SIZE = 600; // when it is not centred
constexpr double SMALL_MAZE_X = 704;

constexpr double FALL_SPEED = 700;    // units per second
// A whole turn is a phase of pi and so takes about 0.35 seconds.
constexpr double TURN_SPEED = 9;      // radians of phase per second
constexpr double HALF_TURN = 45;      // degrees, reached at half the phase
constexpr double DRAG_THRESHOLD = 17; // degrees; a longer drag starts a turn
constexpr double EASE_BACK = 0.85;    // of a shorter drag, each frame

constexpr const char* FALL_ANI = "fall_ani";

} // namespace

Template36Play::Template36Play(const Symbol& art)
    : TemplatePlay(art)
{
}

void Template36Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    try {
        maze = Maze::Read(data->GetData().Child("labyrinth_data"));
    } catch (const Error& error) {
        ErrorLog::Report(std::string("Template36Play: ") + error.what());
        // Ends the scene at once. The view and the pop-up are still null here, and this state
        // keeps Update away from them.
        state = STAT_COMPLETED;
        return;
    }
    BuildView();
    poz = maze.player.cell.Corner();
    state = STAT_GAME;
}

void Template36Play::BuildView()
{
    zaid = Make<Template36LevelPlay>(maze);
    // Puts the centre of the maze on the container's origin, about which it is turned.
    zaid->SetPosition(-MAZE_SIZE / 2, -MAZE_SIZE / 2);
    zaid_cont = Make<Container>();
    zaid_cont->Add(zaid);
    zaid_cont->SetPosition(Data::default_width / 2.0, Data::default_height / 2.0);
    if (settings->GetValue("center_maze", "value", "1") == "0") {
        zaid_cont->SetScale(SMALL_MAZE_SIZE / MAZE_SIZE);
        zaid_cont->SetX(SMALL_MAZE_X);
    }
    Add(zaid_cont);
    Add(popup = Make<Template36Play_popup>());
}

void Template36Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (state == STAT_GAME) {
        // Input comes first, so a turn started by a drag already moves in this frame. The keys
        // come last and check the state again, because the game may just have ended.
        UpdateInput();
        UpdateGame(dt);
        UpdateKeys();
    } else if (state == STAT_ANIM_COMPLETED) {
        UpdatePopUp();
    }
}

// Input

Ref<PlayObj> Template36Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (!TemplatePlay::CheckTouch(touch) && zaid) {
        // The finger may keep an earlier touch, so a drag starts only if this one was accepted.
        finger.Offer(touch);
        if (finger.touch == touch)
            StartDrag();
    }
    return nullptr;
}

double Template36Play::GetAngle(Point point, double otherwise) const
{
    const Point offset = point - zaid_cont->Position();
    // The arguments are swapped and y is negated to count clockwise from the top: an offset of 0,
    // -100 gives 0 degrees and 100, 0 gives 90.
    return offset == Point{} ? otherwise : ToDegrees(std::atan2(offset.x, -offset.y));
}

void Template36Play::StartDrag()
{
    input_start = input_angle = GetAngle(*finger.touch, 0);
}

void Template36Play::UpdateInput()
{
    const Ref<InputPoint> dragging = finger.touch;
    if (dragging && !dragging->IsGone()) // it may have been lifted while a pop-up covered the scene
        Drag(*dragging);
    else if (IsSettled())
        pas *= EASE_BACK;
    // This can change the finger's touch, which is why the old one was kept above. A new touch
    // starts from its own angle, so the maze doesn't jump by the distance between the two.
    finger.EndsStroke();
    if (finger.touch && finger.touch != dragging)
        StartDrag();
}

void Template36Play::Drag(const InputPoint& touch)
{
    input_angle = GetAngle(touch, input_angle);
    if (!IsSettled()) {
        // While the maze turns or the player falls, the start follows the finger, so only movement
        // after that counts. Once settled, the remainder takes the short way round: from 170 to
        // -170 degrees is 20, not -340.
        input_start = input_angle;
    } else if (pas = std::remainder(input_angle - input_start, 360); std::abs(pas) > DRAG_THRESHOLD) {
        // The turn takes over at the phase at which it shows the dragged angle.
        const double dragged = std::min(std::abs(pas), HALF_TURN);
        // Solves the formula in UpdateTurn for the phase. A drag of 20 degrees gives asin(20 / 45
        // - 1) + pi / 2, about 0.98, and 45 x (1 - cos 0.98) is 20 again. The limit of 45 degrees
        // lets a turn start at its middle at the latest.
        StartTurn(pas > 0 ? RIGHT : LEFT, std::asin(dragged / HALF_TURN - 1) + PI / 2);
    }
}

void Template36Play::UpdateKeys()
{
    if (state != STAT_GAME || !IsSettled())
        return;
    if (Velm::Input::GetKey(Key::LEFT) == Velm::Input::STAT_CLICKING)
        StartTurn(LEFT, 0);
    else if (Velm::Input::GetKey(Key::RIGHT) == Velm::Input::STAT_CLICKING)
        StartTurn(RIGHT, 0);
}

void Template36Play::StartTurn(Turn turn, double phase)
{
    kryptis = turn;
    rot_time = phase;
}

// Turning and falling

void Template36Play::UpdateGame(double dt)
{
    UpdateTurn(dt);
    // Noted before the fall is updated, so that AnimatePlayer can recognise the frame of the
    // landing.
    const bool was_falling = krenta;
    UpdateFall(dt);
    AnimatePlayer(was_falling);
    if (krenta)
        return;
    // Comes after AnimatePlayer, so the item's animation replaces the idle one that a landing
    // starts. Items that the player falls past are not reached here.
    CollectItem();
    if (!IsItemLeft()) {
        state = STAT_ANIM_COMPLETED;
        RecordCompletion();
        popup->Show();
    }
}

void Template36Play::UpdateTurn(double dt)
{
    if (kryptis != NO_TURN) {
        rot_time += TURN_SPEED * dt;
        // The cosine starts and ends the turn gently: 0 degrees at phase 0, 45 at pi / 2 and 90 at
        // pi.
        pas = int(kryptis) * HALF_TURN * (1 - std::cos(rot_time));
        if (rot_time > PI) {
            // Adding 4 keeps the result from 0 to 3: a left turn from 0 gives 3. The maze goes
            // from -90 to 270 degrees, which looks the same.
            ketvirtis = (ketvirtis + kryptis + 4) % 4;
            kryptis = NO_TURN;
            pas = 0;
        }
    }
    zaid_cont->SetRotation(90 * ketvirtis + pas);
    zaid->KeepUpright(zaid_cont->Rotation());
}

/// The player lands only by running into something, so it counts as falling for the whole of a turn.
void Template36Play::UpdateFall(double dt)
{
    const Maze::Cell direction = Maze::FallDirection(ketvirtis);
    const Point down = {double(direction.column), double(direction.row)};
    // A step is at most one cell, however long the frame was, so the player can't skip a wall. At
    // 0.016 seconds it is 11.2 units.
    const Point tried = poz + down * (kryptis == NO_TURN ? std::min(FALL_SPEED * dt, CELL) : 0);
    // Both cells are taken from the position before the step. The cell after it could already be
    // the wall.
    const Maze::Cell cell = PlayerCell(), next = cell + direction;

    poz = {std::clamp(tried.x, 0.0, MAZE_SIZE - CELL), std::clamp(tried.y, 0.0, MAZE_SIZE - CELL)};
    // A step cut short by the edge of the maze is a landing.
    krenta = poz == tried;
    const Point gap = next.Corner() - poz;
    // Less than one cell between the corners means that the player has entered the blocked cell.
    // Falling from y 65 to 76.2 above a wall at 140 leaves 63.8, so it is put back to 70.
    if (maze.Blocks(next) && std::abs(gap.x * down.x + gap.y * down.y) < CELL) {
        poz = cell.Corner();
        krenta = false;
    }
    zaid->player->SetPosition(poz);
}

Maze::Cell Template36Play::PlayerCell() const
{
    // Rounds to the nearest cell: y 40 is already row 1, as 40 / 70 + 0.5 is 1.07.
    return {int(poz.x / CELL + 0.5), int(poz.y / CELL + 0.5)};
}

void Template36Play::AnimatePlayer(bool was_falling)
{
    if (krenta) {
        zaid->PlayFrameByLabel(FALL_ANI);
        // Only the first frame of a fall removes the mirroring. It also sets `invert`, which
        // allows one mirroring after the landing.
        if (!std::exchange(invert, true))
            zaid->ResetInvert();
    } else if (was_falling || !zaid->FrameIsPlaying()) {
        // Reached on landing or when an animation has ended, so that of a collected item is played
        // to its end.
        zaid->PlayFrameByLabel(SettingDataList::IDLE_ANI);
        if (invert && maze.HasWallOnlyOnTheRight(PlayerCell(), Maze::FallDirection(ketvirtis))) {
            zaid->InvertPlayer(ketvirtis % 2 == 1);
            invert = false;
        }
    }
}

void Template36Play::CollectItem()
{
    const auto item = std::ranges::find(zaid->items, PlayerCell(), &Template36LevelPlay::Item::cell);
    if (item == zaid->items.end())
        return;
    if (item->view->type == Maze::TYPE_GOAL) {
        zaid->PlayFrameByLabel(SettingDataList::CORRECT_ANI);
        // The coins need the item's place on the stage, which is read before the view is removed.
        if (gui_coins)
            gui_coins->AddCoins(setting_coin_value, item->view->img_cont->ToStage({}));
    } else if (item->view->type == Maze::TYPE_WRONG) {
        zaid->PlayFrameByLabel(SettingDataList::WRONG_ANI);
    }
    item->view->RemoveFromParent();
    zaid->items.erase(item);
}

bool Template36Play::IsItemLeft() const
{
    std::vector<Maze::Cell> cells;
    for (const Template36LevelPlay::Item& item : zaid->items)
        cells.push_back(item.cell);
    // Items of each type count, but those that no series of turns can reach don't keep the game
    // going.
    return maze.CanLandOnAny(cells, PlayerCell(), ketvirtis);
}

void Template36Play::UpdatePopUp()
{
    if (popup->next_btn->Clicked())
        state = STAT_COMPLETED;
    if (popup->restart_btn->Clicked()) {
        // Naming this same scene as the next one plays it again.
        next_scene = template_data->scene_id;
        state = STAT_COMPLETED;
    }
}

} // namespace Velm::Kivoro
