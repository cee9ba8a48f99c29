/*
 * These animations pick a target, then move toward it from where the last move ended. The first
 * two choose a random target at the start of a cycle and interpolate up to it, while the last one
 * computes its target from the finger on each frame. Offsets are relative to the base position, so
 * targets don't drift away over time.
 */
#include "animation/Animations/Wanderings.h"

#include "core/Input/Input.h"
#include "core/Math/XorRandom.h"

#include "runtime/base/Random.h"

#include <cmath>

using namespace Runtime;

namespace Velm::Kivoro
{

// random_fly

void Animation_random_fly::SetStartValues()
{
    const Ref<AnimatedObject> owner = object.Lock();
    old_angle = owner && has_hopped ? owner->Rotation() : 0;
    from = {};
    to = direction;
    // With a zero `direction` there is no way to go in the first cycle, so it hops at once.
    if (direction.x + direction.y == 0)
        PlanHop();
}

void Animation_random_fly::PlanHop()
{
    const Ref<AnimatedObject> owner = object.Lock();
    if (!owner)
        return;
    constexpr double TURN = 3.6; // degrees to each side for each unit of the amount
    const double angle = XorRandom::Range(-amount * TURN, amount * TURN);
    // Half the scaled size limits the hop: a width of 100 and a scale of 1 allow 10 to 50 units
    // across.
    const Point margin = {owner->Width() * std::abs(scale.x) / 2, owner->Height() * std::abs(scale.y) / 2};
    const double across = XorRandom::Range(margin.x / 5, margin.x);
    const double down = XorRandom::Range(margin.y / 5, margin.y);

    // Starting from the old target and the current rotation avoids a jump between hops.
    from = to;
    to = direction + Point{std::cos(ToRadians(angle)) * across, std::sin(ToRadians(angle)) * down};
    old_angle = progress.rotation;
    turn = angle - old_angle;
    has_hopped = true;
    // Long hops take longer.
    const double greatest = 2 * margin.Length();
    // With a margin of (30, 40), `greatest` is 100, and a hop of 25 units runs at 0.75 of the
    // speed. An object without size gets 0 instead of a division by zero.
    progress.speed = greatest > 0 ? speed * (1 - (to - from).Length() / greatest) : 0;
}

void Animation_random_fly::PlayFrame(double)
{
    const double r = progress.Real();
    progress.position = from + (to - from) * r;
    progress.rotation = old_angle + turn * r;
}

// random_eyes

void Animation_random_eyes::SetInitValues()
{
    repeat = 0;
    base = way = {};
}

void Animation_random_eyes::SetCycleValues()
{
    constexpr double BACK_HOME = 0.3; // the probability of looking straight ahead
    // The last frame may fall short of the end of the cycle, so this completes the old move first.
    base = progress.position = base + way;
    Point target;
    if (Random::Next() > BACK_HOME) {
        const double length = Random::Next() * direction.Length();
        target.x = std::cos(2 * PI * Random::Next()) * length;
        target.y = std::sin(2 * PI * Random::Next()) * length;
    }
    way = target - base;
}

void Animation_random_eyes::PlayFrame(double)
{
    progress.position = base + way * progress.Real();
}

// interact_eyes

void Animation_interact_eyes::SetInitValues()
{
    repeat = 0;
    distance = distance_left = 0;
}

/// Returns the offset from the eye's base position toward the finger, limited in length by `amount`.
Point Animation_interact_eyes::Target(AnimatedObject& eye) const
{
    const Ref<Container> parent = eye.Parent();
    const Point finger = parent ? parent->FromStage(Input::mouse_pos) : Input::mouse_pos;
    // Adding the current offset makes the result relative to the base position, not to where the
    // eye is now.
    const Point local = eye.GetMatrix().Inverted().Apply(finger + progress.position);
    const Point target = {local.x * eye.ScaleX(), local.y * eye.ScaleY()};
    const double reach = amount * 0.08;
    const double length = target.Length();
    // With a reach of 4, (6, 8) becomes (2.4, 3.2).
    return length > reach ? target * (reach / length) : target;
}

void Animation_interact_eyes::PlayFrame(double dt)
{
    const Ref<AnimatedObject> eye = object.Lock();
    if (!eye)
        return;
    const Point target = Target(*eye);
    if (Input::mouse_moved) {
        distance = distance_left = (target - progress.position).Length();
        start = progress.position;
    }
    if (distance_left == 0)
        return;
    // The step is a share of the whole way, so a move to a fixed target takes 1 / `speed` seconds
    // at any distance.
    distance_left -= (target - start).Length() * speed * dt;
    if (distance_left < 0) {
        distance_left = 0;
        progress.position = target;
    } else {
        // `distance` can't be 0 here, because it is set together with `distance_left`.
        progress.position = start + (target - start) * (1 - distance_left / distance);
    }
}

} // namespace Velm::Kivoro
