/*
 * Moves a runner's player by free steering or from lane to lane, as con_controls says. Update
 * counts the reloading for every part, but only the main part reads input. In lanes, keys and
 * touches leave a wish in new_move, and line_num changes only through MoveTo, which sets the
 * target. MoveToLane then slides the player there over the following steps.
 */
#include "framework/Runner/LanePlayer.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

#include "runtime/input/Input.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double MOVE_SPEED = 140; // units per second for each unit of "movement_speed"
constexpr double KEY_SPEED = 1500; // units per second in free steering

/// Returns -1 or 1 if a key for that direction on the axis has been pressed in this frame, otherwise 0.
int KeyDirection(Axis axis)
{
    // If keys for both directions are pressed in the same frame, left or up wins.
    if (axis.is_x ? Road::IsKeyPressed({Key::LEFT, Key::A}) : Road::IsKeyPressed({Key::UP, Key::W}))
        return -1;
    return axis.is_x ? Road::IsKeyPressed({Key::RIGHT, Key::D}) : Road::IsKeyPressed({Key::DOWN, Key::S});
}

} // namespace

LanePlayer::LanePlayer(const LaneRules& rules)
    : lane_rules(rules)
    , across(rules.road.Other())
{
    type = ObjectTypes::TYPE_PLAYER;
    subtype = ObjectSubType::TYPE_PLAYER;
}

void LanePlayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    lane_rules.road.Of(*transf) -= lane_rules.road.Border(); // it keeps its distance from the screen's edge
    driver.ReadSettings();
}

void LanePlayer::SetTouch(const Ref<InputPoint>& point)
{
    const bool must_be_grabbed = driver.con_controls && lane_rules.is_dragged;
    // A touch that misses a player that must be grabbed is not even offered to the driver, so it
    // cannot become the steering finger.
    if ((must_be_grabbed && TestTouch(point) != TOUCH_FULL) || !driver.Accepts(point))
        return;
    PlayObj::SetTouch(point);
    driver.touch_pos = point->Position();
    leads_to_lane = !driver.shooting_mode; // otherwise a tap is a shot
}

void LanePlayer::MoveTo(int lane, double target)
{
    // The sound comes before the test, so it is heard even when the lane stays the same.
    driver.PlaySwipeSound();
    if (lane == line_num)
        return;
    localState = STAT_MOVING;
    line_num = lane;
    new_pos = target;
}

void LanePlayer::Update(double dt)
{
    PlayObj::Update(dt);
    driver.reload_time += dt;
    if (!main_player_part)
        return;
    if (driver.con_controls) {
        SteerByKeys(dt);
        driver.Steer(dt);
    } else {
        ReadLaneKeys();
        // Read after the keys, so a touch that leads to a lane overrides a key pressed in the same
        // step. The move comes last and can start at once.
        ReadLaneTouch();
        MoveToLane(dt);
    }
    if (Road::IsKeyHeld({Key::SPACE}))
        driver.Fire();
}

void LanePlayer::SteerByKeys(double dt)
{
    // One axis at a time, the horizontal one first. Without a key the distance is 0, and Push does
    // nothing.
    const Axis axis = KeyDirection(AXIS_X) != 0 ? AXIS_X : AXIS_Y;
    driver.Push(axis, KeyDirection(axis) * KEY_SPEED * dt);
}

void LanePlayer::ReadLaneKeys()
{
    // No key leaves new_move alone, so a wish not yet taken up is not erased.
    if (const int direction = KeyDirection(across))
        new_move = direction;
}

void LanePlayer::ReadLaneTouch()
{
    if (!touch)
        return;
    // A swipe chooses a lane only if it goes further across the road than along it: 40 across and
    // 10 along does, the reverse does not. Lifting the finger without a new swipe asks for a shot
    // and then follows the last choice. A finger that rests changes nothing.
    if (const std::optional<Point> swipe = driver.TakeSwipe(*touch))
        leads_to_lane = std::abs(across.Of(*swipe)) > std::abs(lane_rules.road.Of(*swipe));
    else if (touch->IsUp())
        driver.Fire();
    else
        return;
    if (leads_to_lane)
        LeadTo(Road::ClosestLane(across.Of(touch->Position()), across));
}

void LanePlayer::LeadTo(int lane)
{
    // The wish is relative: from lane 1 to lane 3 it is 2.
    new_move = lane - line_num;
    if (new_move != 0 || localState == STAT_MOVING)
        return;
    new_pos = Road::GetLinePos(lane, across); // until its first move, it may stand beside its lane
    localState = STAT_MOVING;
}

void LanePlayer::MoveToLane(double dt)
{
    if (localState != STAT_MOVING)
        return;
    double& place = across.Of(*transf);
    const double step = MOVE_SPEED * driver.movement_speed * dt;
    // The last piece is a jump onto the target, or the player would swing around it. With a
    // setting of 5 and a dt of 0.02, a step is 14 units, so 10 units left are covered at once.
    if (std::abs(new_pos - place) < step) {
        place = new_pos;
        localState = STAT_NOT_MOVING;
    } else {
        place += new_pos > place ? step : -step;
    }
}

} // namespace Velm::Kivoro
