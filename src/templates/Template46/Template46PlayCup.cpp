/*
 * Moves a cup in two ways: along half a circle that the caller steps with GoToWithCircle after
 * SetVariables, and up and down by itself once Lift is called. Both write the transform and share
 * anim_end and state, so a cup can make one kind of move at a time. Touches and landings are just
 * recorded here, for the caller to read.
 */
#include "templates/Template46/Template46PlayCup.h"

#include "runtime/base/Numbers.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double HALF_CIRCLE = 180;
// At speed 10 a cup turns 100 degrees a second and needs 1.8 seconds for half a circle.
constexpr double DEGREES_PER_SPEED = 10; // in a second
constexpr double UNITS_PER_SPEED = 5;    // in a second
} // namespace

void Template46PlayCup::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    correct_cup = settings->IsOn("correct_cup");
    correct_sound = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
    wrong_sound = AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
    click_cup = AddSound("click_cup", SettingData::DEFAULT_SND_EMPTY);
    correct_effect = settings->Get("correct_effect");
    wrong_effect = settings->Get("wrong_effect");
}

void Template46PlayCup::SetTouch(const Ref<InputPoint>& touch)
{
    if (TestTouch(touch) != TOUCH_FULL)
        return;
    cup_touched = true;
    used = used || correct_cup;
    if (click_sound)
        click_sound->Play();
}

void Template46PlayCup::Update(double dt)
{
    PlayObj::Update(dt);
    UpdateSnapping(dt);
    UpdateLift();
}

// Swapping

void Template46PlayCup::SetVariables(Point end, Point arc_centre, double arc_radius, int speed, double start)
{
    anim_end = end;
    centre = arc_centre;
    radius = arc_radius;
    cup_speed = speed;
    angle = angle_completed = start;
}

void Template46PlayCup::GoToWithCircle(int direction, double dt)
{
    // The place comes from the angle before this step, so the arc begins at its start. The last
    // step sets anim_end itself, because HasArrived compares the places exactly.
    Point place = centre + Point{std::cos(ToRadians(angle)), std::sin(ToRadians(angle))} * radius;
    angle += cup_speed * DEGREES_PER_SPEED * dt * direction;
    if ((angle - angle_completed) * direction >= HALF_CIRCLE) {
        place = anim_end;
        state = STAT_SNAPPED;
    }
    transf->SetPos(place.x, place.y);
}

// Lifting

void Template46PlayCup::Lift(int height, int speed)
{
    start_y = Numbers::ToInt(transf->pos_y);
    lift_height = height;
    lift_speed = speed;
    lift_state = LIFT_UP;
    state = STAT_CUP_IDLE; // an earlier landing no longer counts
}

/// A new move starts in every frame, from the place reached. That is what eases the cup into the end.
void Template46PlayCup::UpdateLift()
{
    const Point place = Place();
    if (lift_state == LIFT_UP) {
        if (const double top = double(start_y) - lift_height; place.y > top)
            GoTo({place.x, top}, lift_speed);
        else
            lift_state = LIFT_DOWN;
    } else if (lift_state == LIFT_DOWN) {
        if (place.y != start_y)
            return GoTo({place.x, double(start_y)}, lift_speed);
        // Set after UpdateSnapping has run, so the landing is not turned into idle and lasts until
        // a lift, a swap or the scene changes it.
        state = STAT_CUP_SHUFFLE;
        lift_state = LIFT_NONE;
    }
}

void Template46PlayCup::GoTo(Point end, int speed)
{
    anim_start = Place();
    anim_end = end;
    anim_timeout = 0;
    anim_speed = std::hypot(end.x - anim_start.x, end.y - anim_start.y) / speed / UNITS_PER_SPEED;
    state = STAT_SNAPPING;
}

void Template46PlayCup::UpdateSnapping(double dt)
{
    if (state == STAT_SNAPPED)
        state = STAT_CUP_IDLE;
    if (state != STAT_SNAPPING)
        return;
    // A lift begins a new move each frame, so just the first step counts. With 100 units left at
    // speed 2 the move would take 10 seconds; a frame of 0.016 is 0.0016 of that, its root is
    // 0.04, and the cup goes 4 units. With 25 left it goes 2. Once a frame covers the whole
    // duration, the cup lands exactly on the end.
    anim_timeout = std::min(anim_timeout + dt / anim_speed, 1.0);
    Point place = anim_start + (anim_end - anim_start) * std::sqrt(anim_timeout);
    if (anim_timeout == 1) {
        place = anim_end;
        state = STAT_SNAPPED;
    }
    transf->SetPos(place.x, place.y);
}

void Template46PlayCup::PlayCupLiftUpSound()
{
    if (click_cup)
        click_cup->Play();
}

// Being chosen

void Template46PlayCup::CorrectAction()
{
    PlayClickAnim();
    PlayClickEffect();
    PlayFeedback(correct_effect, correct_sound);
}

void Template46PlayCup::WrongAction()
{
    cup_touched = false;
    PlayClickEffect();
    PlayClickAnim();
    PlayFeedback(wrong_effect, wrong_sound);
}

void Template46PlayCup::PlayFeedback(const Ref<SettingData>& effect, const Ref<PlaySound>& sound)
{
    PlayEffect(effect);
    if (sound)
        sound->Play();
}

bool Template46PlayCup::HasGoToLink()
{
    // An assignment, not a comparison: goto_link is also cleared when scene_link is 0.
    return goto_link = scene_link != 0;
}

} // namespace Velm::Kivoro
