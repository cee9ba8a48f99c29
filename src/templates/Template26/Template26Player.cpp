/*
 * Moves one part of the player by steps of speed and pull. SetTouch only records a tap, and the
 * next Update uses it up in Fly or Jump, which change `speed_y`; Move then limits that speed,
 * applies it to `pos` and handles ground and ceiling. The result is copied to the displayed
 * transform afterwards. The scene has to set the bounds and rates before play, and it places the
 * parts that are not the main one.
 */
#include "templates/Template26/Template26Player.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Runner/Road.h"

#include "runtime/base/Numbers.h"
#include "runtime/input/Input.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// In multiples of `gravity`
constexpr double MAX_SPEED = 5;
constexpr double JUMP_IMPULSE = 20;
constexpr double JUMP_PULL = 10;
constexpr double FLIGHT_ACCELERATION = 21;
constexpr double FLIGHT_TURN = 0.5;

/// A tap lifts a flying player at least so far, also with a gravity that is too small to do it in that time.
constexpr double LEAST_LIFT = 70;

constexpr int MAX_JUMPS = 2;
constexpr double FLIGHT_TILT = 30; // degrees
constexpr double JUMP_TILT = 5;
constexpr double RESTING_SPEED = 40; // below this a tilting player stays on the ground

constexpr std::initializer_list<int> KEYS = {Key::SPACE, Key::W, Key::UP};

} // namespace

Template26Player::Template26Player()
{
    type = ObjectTypes::TYPE_PLAYER;
    subtype = ObjectSubType::TYPE_PLAYER;
}

void Template26Player::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    jump_sound = AddSound("jump_sound", SettingData::DEFAULT_SND_JUMP);
    collision = settings->IsOn("collision", true);
    // A row without an animation name is skipped. One without an amount counts as 0 seconds and is
    // due as soon as play has begun.
    for (const Ref<SettingData>& row : settings->GetSettingDataVector("change_idle_after_time"))
        if (const OptionalText animation = row->GetValue("value"))
            custom_idle_animations.push_back({*animation, Numbers::Integer(row->GetValue("amount", "0"))});
    // The resting values, because an appear animation has already moved what is displayed.
    player_angle = transf->rotation;
    player_starting_pos = Road::RestingPlace(*this);
    state = STAT_READY;
}

void Template26Player::SetTouch(const Ref<InputPoint>& point)
{
    clicked = true;
    PlayObj::SetTouch(point);
}

void Template26Player::ResetPosition()
{
    pos = player_starting_pos;
    transf->SetPos(pos->x, pos->y);
    transf->rotation = 0;
    speed_y = 0;
    jump_count = 0;
    // Clearing `control_started` switches the pull off until the next input. A tap or a lift left
    // over would count as such an input and set the player moving at once.
    control_started = clicked = false;
    lift_to = NO_LIFT;
}

void Template26Player::PlayNewIdleAnimation(size_t index)
{
    if (!dragon_bones_obj || index >= custom_idle_animations.size())
        return;
    const std::string& animation = custom_idle_animations[index].animation;
    dragon_bones_obj->PlayAnimationByKeyword(animation);
    // Later returns to the idle keyword must find the new animation too, not the one from the
    // settings.
    for (ObjectLook::Mapping& row : look.dragon_bones_animations)
        if (row.keyword == SettingDataList::IDLE_ANI)
            row.animation = animation;
    // This has to come last, because `animation` refers to a string inside the erased entry.
    custom_idle_animations.erase(custom_idle_animations.begin() + index);
}

void Template26Player::Update(double dt)
{
    PlayObj::Update(dt);
    if (motion.IsPlaying(SettingDataList::APPEAR_ANI))
        return;
    if (!pos)
        pos = Position();
    if (subtype != ObjectSubType::TYPE_MAIN_PLAYER)
        return;
    continuous_control ? Fly(dt) : Jump(dt);
    Move(dt);
    // During a disappear animation `pos` moves on, but the displayed place is left to the
    // animation.
    if (!motion.disappear_is_playing) {
        transf->pos_x = pos->x;
        transf->pos_y = pos->y;
    }
}

void Template26Player::Fly(double dt)
{
    // The target is never above the ceiling. From 300 a tap aims at 230; from 40, with the ceiling
    // at 0, it aims at 0 and not at -30.
    if (std::exchange(clicked, false))
        lift_to = std::max(pos->y - LEAST_LIFT, min_y);
    // The height at which the present speed would be used up by the fall. With a gravity of 50 the
    // acceleration is 1050, so a speed of -210 still carries the player 210 * 210 / 2100 = 21
    // units up: at 251 a target of 230 needs no more lift.
    const double top = pos->y + speed_y * std::abs(speed_y) / (2 * FLIGHT_ACCELERATION * gravity);
    if (top <= lift_to) // it gets there without being lifted any further
        lift_to = NO_LIFT;
    const bool rises = touch || Road::IsKeyPressed(KEYS) || Road::IsKeyHeld(KEYS) || lift_to != NO_LIFT;
    control_started = control_started || rises;
    if (!control_started)
        return;
    const int side = rises ? -1 : 1;
    if (enable_rotation && (transf->rotation - player_angle) * side < FLIGHT_TILT)
        transf->rotation += side * FLIGHT_TURN * gravity * dt;
    speed_y += side * FLIGHT_ACCELERATION * gravity * dt;

    if (jump_sound && !rises)
        jump_sound->Stop();
    else if (jump_sound && jump_sound->state != VelmSound::STAT_PLAYING)
        jump_sound->Play(true);
}

void Template26Player::Jump(double dt)
{
    const double impulse = JUMP_IMPULSE * gravity;
    // With a gravity of 50 and a jump speed of 100 the pull is 500 * 350 / 1100, about 159, at a
    // speed of 250, and about 45 at the top. `jump_speed` must be above 0, or the pull at the top
    // would be zero and the player would hang there.
    if (control_started) // the pull grows with the speed
        speed_y += JUMP_PULL * gravity * (std::abs(speed_y) + jump_speed) / (impulse + jump_speed) * dt;
    // The tap is used up even if no jump is left, so it can't set off a jump after the landing.
    if (!std::exchange(clicked, false) && !Road::IsKeyPressed(KEYS))
        return;
    control_started = true;
    if (jump_count >= MAX_JUMPS)
        return;
    // This is more than Move allows: with a gravity of 50, 1000 is taken off and the speed is then
    // limited to -250. A second jump therefore starts as fast as the first, even out of a fall.
    speed_y -= impulse;
    // Without a ground there is no landing to give jumps back, so they aren't counted or limited.
    if (!ground_enabled)
        return Road::PlayOnTop(jump_sound);
    jump_count++;
    if (jump_sound)
        jump_sound->Play();
}

void Template26Player::Move(double dt)
{
    const double limit = MAX_SPEED * gravity;
    speed_y = std::clamp(speed_y, -limit, limit);
    pos->y += speed_y * dt;

    // The tilt is zero at rest and at full speed and greatest halfway: with a limit of 250, a
    // speed of -125 gives -5 degrees.
    if (!continuous_control && enable_rotation) {
        if (pos->y > max_y && std::abs(speed_y) < RESTING_SPEED)
            Land();
        else if (pos->y < max_y)
            transf->rotation = player_angle + JUMP_TILT * std::sin(PI * speed_y / limit);
    }
    // A jumper above a ground is held only from below; the ceiling stops flyers and jumpers
    // without a ground.
    if (ground_enabled && !continuous_control) {
        if (pos->y > max_y)
            Land();
    } else if (pos->y < min_y) {
        pos->y = min_y;
        speed_y = 0;
    }
}

void Template26Player::Land()
{
    pos->y = max_y;
    speed_y = 0;
    // This gives both jumps back, and it is also what the scene waits for when the time is up.
    jump_count = 0;
}

} // namespace Velm::Kivoro
