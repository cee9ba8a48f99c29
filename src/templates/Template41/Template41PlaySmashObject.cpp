/*
 * Throws an object up from below the screen at a random place and slant, and tells whether a
 * stroke cuts it. Init aims it, the caller sets STATE_LAUNCHED, and from then on Update flies it
 * until it sinks below its lower line and becomes STATE_MISSED. Speed and gravity are kept in
 * Template41Flight, which the halves of a cut object copy to fly on in the same way.
 */
#include "templates/Template41/Template41PlaySmashObject.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double GRAVITY_LINE = 700;
constexpr int MOST_RANDOM_HEIGHT = 50;
constexpr int MOST_SPIN = 3;
constexpr double AIM_FRAMES = 250; // in which it would reach the x that it is aimed at
constexpr double BASE_SPEED = 10;  // added to "speed_value"

// The scene ends only when the air is empty, so every object has to come down soon.
constexpr double LEAST_SPEED = 1;
constexpr double MOST_SPEED = 100;
constexpr double MOST_DEPTH = 1000; // below the screen

double BelowScreen(double depth)
{
    return Data::default_height + std::fmin(depth, MOST_DEPTH);
}

} // namespace

// Gravity equals the launch speed, so an object takes one second above the line to stop rising,
// however fast it is. At the default of 15 it climbs about 15 / 2 * 60 = 450 units past the line.
// Below the line its speed stays constant.
Point Template41Flight::Step(double y, double dt)
{
    if (y < GRAVITY_LINE + random_height)
        speed.y -= gravity * dt;
    return Point{speed.x, -speed.y} * (60 * dt);
}

void Template41PlaySmashObject::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Its appear animation will never advance, and may begin with nothing to see.
    animator->ForceFinishByKeyword(SettingDataList::APPEAR_ANI);
    motion.AnimateObject(0);
    correct = xml.Child("correct").Text() == "1";

    const double right_edge = Data::default_width + Data::border_x;
    const int start_x = XorRandom::Range(0, right_edge);
    // Half the diagonal clears the screen at any rotation. An object of 60 by 80 starts 40 below
    // the screen and is missed at 50, so it does not count as missed at its start.
    bottom_line = BelowScreen(std::hypot(Width(), Height()) / 2);
    hit_sound = AddSound("hit_sound", SettingData::DEFAULT_SND_CORRECT);
    transf->SetPos(start_x, BelowScreen(Height() / 2));

    flight.gravity =
        std::clamp(settings->GetReal("speed_value", "value", 5) + BASE_SPEED, LEAST_SPEED, MOST_SPEED);
    flight.speed = {(XorRandom::Range(0, right_edge) - start_x) / AIM_FRAMES, flight.gravity};
    rotation_direction = XorRandom::Range(-MOST_SPIN, MOST_SPIN);
    flight.random_height = XorRandom::Range(-MOST_RANDOM_HEIGHT, MOST_RANDOM_HEIGHT);
    state = STATE_ACTIVE;
}

void Template41PlaySmashObject::Update(double dt)
{
    if (state == STATE_LAUNCHED)
        Fly(dt);
    obj_effects->Update(dt);
    PlayIdleEffect();
}

void Template41PlaySmashObject::Fly(double dt)
{
    const Point step = flight.Step(transf->pos_y, dt);
    transf->SetRotation(transf->rotation + rotation_direction);
    transf->SetPos(transf->pos_x + step.x, transf->pos_y + step.y);
    if (transf->pos_y > bottom_line)
        state = STATE_MISSED;
}

bool Template41PlaySmashObject::IsSlicing(Point from, Point to) const
{
    if (!image_obj)
        return false;
    const Point centre = {transf->pos_x, transf->pos_y};
    const Point half = {image_obj->Width() / 2 * std::abs(transf->scale_x),
                        image_obj->Height() / 2 * std::abs(transf->scale_y)};
    const Point least = centre - half, most = centre + half;
    // This rejects strokes that stop short of the box, because the tests further down treat the
    // stroke as an endless line. For a box from 100 to 200 on both axes, a stroke from (90, 140)
    // to (210, 160) has a slope of 1/6 and meets the left side at y = 141.7, so it cuts.
    if (std::max(from.x, to.x) <= least.x || std::max(from.y, to.y) <= least.y ||
        std::min(from.x, to.x) >= most.x || std::min(from.y, to.y) >= most.y)
        return false;

    // The slope is infinite for a vertical stroke. For one of no length it is NaN, and every test fails.
    const double slope = (to.y - from.y) / (to.x - from.x);
    const auto crosses_side = [&](double x) {
        const double y = slope * (x - from.x) + from.y;
        return y > least.y && y < most.y;
    };
    const auto crosses_level = [&](double y) {
        const double x = (y - from.y) / slope + from.x;
        return x > least.x && x < most.x;
    };
    return crosses_side(least.x) || crosses_side(most.x) || crosses_level(least.y) || crosses_level(most.y);
}

void Template41PlaySmashObject::Retire()
{
    // The list is emptied first, so obj_effects no longer holds the systems that are destroyed
    // here.
    for (const Ref<ParticleSystem>& system : std::exchange(obj_effects->particle_systems, {}))
        system->Destroy();
    if (idle_sound)
        idle_sound->Stop();
    used = true;
    SetVisible(false);
    RemoveFromParent();
}

bool Template41PlaySmashObject::IsSounding() const
{
    return std::ranges::any_of(
        sounds, [](const Ref<PlaySound>& sound) { return sound && sound->state == VelmSound::STAT_PLAYING; });
}

} // namespace Velm::Kivoro
