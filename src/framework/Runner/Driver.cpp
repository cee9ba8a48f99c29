/*
 * Turns touches into movement and shots for a runner's player. In free steering, Accepts picks the
 * finger and Steer runs at each step: it pushes the player towards the touch within Bounds, or
 * lets it glide on the last speed. In lanes, the player calls TakeSwipe instead and moves itself.
 * Fire only raises `shoot`, and it depends on the player adding to reload_time.
 */
#include "framework/Runner/Driver.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double STEERING_SPEED = 300;  // units per second for each unit of "movement_speed"
constexpr double BRAKING_DISTANCE = 50; // from the finger, on each axis
constexpr double GLIDE_BRAKE = 0.1;     // of the last speed
constexpr double SWIPE_DISTANCE = 32;
constexpr double INSTANT_FIRE_RATE = 11; // the setting at which reloading takes no time
constexpr double RELOAD_UNIT = 0.1;      // seconds

// Full speed from 50 units away, falling with the square of the distance: at 25 it is 0.25.
// Squaring drops the sign, so the direction has to come from the angle.
double Braking(double distance)
{
    return std::min(1.0, std::pow(distance / BRAKING_DISTANCE, 2));
}

} // namespace

Extents Extents::OfBox(Point centre, Point size)
{
    // A box 40 wide whose centre lies 5 to the right reaches 15 to the left and 25 to the right.
    return {size.x / 2 - centre.x, size.x / 2 + centre.x, size.y / 2 - centre.y, size.y / 2 + centre.y};
}

void Extents::Include(const Extents& other)
{
    for (const auto side : {&Extents::min_x, &Extents::max_x, &Extents::min_y, &Extents::max_y})
        this->*side = std::max(this->*side, other.*side);
}

Driver::Driver(PlayObj& player)
    : player(player)
{
}

void Driver::ReadSettings()
{
    movement_speed = Road::ReadRate(player, "movement_speed", 5);
    // A higher setting shoots faster: 5 gives 6 tenths of a second between shots, and 11 gives
    // none.
    fire_rate = INSTANT_FIRE_RATE - Road::ReadRate(player, "fire_rate", 5);
    swipe_sound = player.AddSound("swipe_sound", SettingData::DEFAULT_SND_SWIPE);
}

bool Driver::Accepts(const Ref<InputPoint>& touch)
{
    if (!con_controls)
        return true;
    finger.Offer(touch);
    return finger.touch == touch;
}

void Driver::Steer(double dt)
{
    finger.EndsStroke();
    // The hand takes over a new finger before the player's touch is read below.
    if (finger.touch && finger.touch != player.touch)
        player.hand.SetTouch(finger.touch);
    const Ref<InputPoint>& touch = player.touch;
    player.used = touch && !touch->IsUp() && !touch->IsResting(); // a hint may show how to steer
    if (!touch) {
        Glide(AXIS_X, speed.x);
        Glide(AXIS_Y, speed.y);
        return;
    }
    const Point way = touch->Position() - Road::RestingPlace(player);
    const double angle = std::atan2(way.y, way.x);
    const double step = STEERING_SPEED * movement_speed * dt;
    // With a setting of 5 and a dt of 0.02, a full step is 30 units. A finger 100 to the right
    // moves the player by 30, and one 25 to the right by 7.5.
    speed = {std::cos(angle) * step * Braking(way.x), std::sin(angle) * step * Braking(way.y)};
    delta = speed * GLIDE_BRAKE; // at every step, since a finger may be lifted while the scene is paused
    Push(AXIS_X, speed.x);
    Push(AXIS_Y, speed.y);
    Fire();
}

void Driver::Push(Axis axis, double distance)
{
    double& place = axis.Of(*player.transf);
    // Only the bound ahead is applied, so a player standing beyond the other one can walk back in
    // without a jump.
    if (distance > 0)
        place = std::min(place + distance, Bounds(axis).high);
    else if (distance < 0)
        place = std::max(place + distance, Bounds(axis).low);
}

void Driver::Glide(Axis axis, double& axis_speed)
{
    constexpr double ROUNDING = 1e-9; // so that every glide has the same number of steps
    const double brake = axis.Of(delta);
    // The glide ends at twice the brake. From a speed of 30 with a brake of 3, it moves by 27, 24
    // and so on down to 6, which makes 8 steps.
    if (!(std::abs(axis_speed) > std::abs(2 * brake) + ROUNDING))
        return;
    axis_speed -= brake;
    double& place = axis.Of(*player.transf);
    const double next = place + axis_speed;
    // A step that would reach the bound is left out, but the speed still falls.
    if (axis_speed > 0 ? next < Bounds(axis).high : next > Bounds(axis).low)
        place = next;
}

/// On a tall screen the border above the design area stays free.
Driver::Range Driver::Bounds(Axis axis) const
{
    const Rect screen = {-AXIS_X.Border(), 0, AXIS_X.Length() + 2 * AXIS_X.Border(),
                         AXIS_Y.Length() + AXIS_Y.Border()};
    const Rect area = moving_area.value_or(screen);
    // The bounds apply to the player's position, so its reach is taken off: in an area from 0 to
    // 640, reaches of 15 and 25 leave 15 to 615.
    return axis.is_x ? Range{area.Left() + extents.min_x, area.Right() - extents.max_x}
                     : Range{area.Top() + extents.min_y, area.Bottom() - extents.max_y};
}

std::optional<Point> Driver::TakeSwipe(const InputPoint& touch)
{
    const Point swipe = touch.Position() - touch_pos;
    // One axis is enough, and the axes are not added up: 33 across is a swipe, 20 on both is not.
    if (std::abs(swipe.x) <= SWIPE_DISTANCE && std::abs(swipe.y) <= SWIPE_DISTANCE)
        return std::nullopt;
    touch_pos = touch.Position();
    return swipe;
}

void Driver::PlaySwipeSound() const
{
    if (swipe_sound)
        swipe_sound->Play();
}

void Driver::Fire()
{
    // A request that comes too early is dropped, not kept for later.
    if (shooting_mode && reload_time > RELOAD_UNIT * fire_rate) {
        shoot = true;
        reload_time = 0;
    }
}

} // namespace Velm::Kivoro
