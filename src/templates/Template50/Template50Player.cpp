/*
 * Turns touches into movement of the main part, either by free steering or by animated lane
 * changes. `SetTouch2` stores the touch, and `Update` reads it in each step: `ReadLaneTouch`
 * chooses between firing and a lane, `MoveTo` records where the change starts and ends, and
 * `MoveOn` carries it out. Other parts only update themselves here and are positioned by the
 * scene.
 */
#include "templates/Template50/Template50Player.h"

#include "core/Storage/Data.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
// A "movement_speed" of 14 gives 5 a second, so a lane change takes 0.2 seconds of steps.
constexpr double MOVE_RATE = 50.0 / 140; // lane changes a second for each unit of "movement_speed"
}

Template50Player::Template50Player()
{
    type = ObjectTypes::TYPE_PLAYER;
    subtype = ObjectSubType::TYPE_PLAYER;
}

void Template50Player::Init(const Xml& xml)
{
    PlayObjWithCollider::Init(xml);
    transf->pos_x -= Data::border_x; // it keeps its distance from the screen's edge
    motion.ApplyAnimatorValues();
    driver.ReadSettings();
    fire_direction = settings->GetInt("fire_direction", "value", 0);
    collision = settings->IsOn("collision", true);
    across = settings->GetValue("control_type", "value", TYPE_UP_DOWN) == TYPE_UP_DOWN ? AXIS_Y : AXIS_X;
}

// The scale is applied before the centre is taken: a rectangle from 10 to 30 at scale 2 becomes 20
// to 60, with its centre at 40. The main part's own offset is zero.
Extents Template50Player::Reach() const
{
    const Point offset = driver.mouse_dist * -1;
    if (collision_area.empty())
        return Extents::OfBox(offset, Road::RestingSize(*this));
    const auto reach_of = [&](const Ref<Shape>& area) {
        const Rect box = Matrix().Scale(transf->scale_x, transf->scale_y).Apply(area->Bounds());
        return Extents::OfBox(offset + box.Centre(), {box.width, box.height});
    };
    Extents reach = reach_of(collision_area.front());
    for (const Ref<Shape>& area : collision_area)
        reach.Include(reach_of(area));
    return reach;
}

void Template50Player::SetTouch2(const Ref<InputPoint>& point, bool disable_tap)
{
    if (!driver.Accepts(point))
        return;
    SetTouch(point);
    driver.touch_pos = point->Position();
    // With the finger at 300 and the player at 200 the offset is 100, so `ReadLaneTouch` aims at
    // 200 until the finger moves.
    if (disable_tap)
        grab_offset = point->Position() - Road::RestingPlace(*this);
}

void Template50Player::Update(double dt)
{
    driver.reload_time += dt;
    if (subtype == ObjectSubType::TYPE_MAIN_PLAYER && driver.con_controls) {
        driver.Steer(dt);
    } else if (subtype == ObjectSubType::TYPE_MAIN_PLAYER) {
        ReadLaneTouch();
        MoveOn(dt);
    }
    PlayObjWithCollider::Update(dt);
}

void Template50Player::ReadLaneTouch()
{
    if (!touch)
        return;
    const double aim = across.Of(touch->Position() - grab_offset);
    if (const std::optional<Point> swipe = driver.TakeSwipe(*touch)) {
        // A swipe counts only if it goes more across the lanes than along them. Otherwise it is
        // used up without effect.
        if (std::abs(across.Of(*swipe)) > std::abs(across.Other().Of(*swipe)))
            MoveToClosestLine(aim);
    } else if (touch->IsDown()) {
        driver.shooting_mode ? driver.Fire() : MoveToClosestLine(aim);
    }
}

void Template50Player::MoveToClosestLine(double coordinate)
{
    const int closest = Road::ClosestLane(coordinate, across);
    MoveTo(closest, Road::GetLinePos(closest, across));
}

void Template50Player::MoveTo(int lane, double coordinate)
{
    // A held finger asks for its lane in every step, and this keeps it from restarting the
    // animation and the sound.
    if (lane == line_num)
        return;
    driver.PlaySwipeSound();
    localState = STAT_MOVING;
    line_num = lane;
    anim_time = 0;
    // Starting from the current place lets a new change take over smoothly from one that is still
    // under way.
    anim_start = Road::RestingPlace(*this);
    anim_end = across.At(coordinate, across.Other().Of(anim_start));
}

void Template50Player::MoveOn(double dt)
{
    if (localState != STAT_MOVING)
        return;
    // The clamp lands exactly on 1, which the test below relies on.
    anim_time = std::clamp(anim_time + dt * driver.movement_speed * MOVE_RATE, 0.0, 1.0);
    if (anim_time == 1)
        localState = STAT_NOT_MOVING;
    // The square root makes the start fast: a quarter of the time covers half of the way.
    const Point place = anim_start + (anim_end - anim_start) * std::sqrt(anim_time);
    transf->SetPos(place.x, place.y);
}

} // namespace Velm::Kivoro
