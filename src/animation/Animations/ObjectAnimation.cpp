/*
 * Takes an animation from `Init` through `Start` and repeated calls of `Animate` to the end of its
 * run. Each step takes any timeout off the time, moves `progress`, lets the subclass compute a
 * pose, calls the listeners that are due and then ends the cycle or the run if it is complete. The
 * parameters describe the run, while `progress` holds where it is now, and a step does nothing
 * unless the state is playing or the step is forced. `Init` comes first, since the constructor
 * leaves the speed at 0 and sets no object.
 */
#include "animation/Animations/ObjectAnimation.h"

#include "animation/Animations/AnimationKind.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Input/TouchTransform.h"
#include "core/Math/XorRandom.h"
#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/picture/Drawing.h"

using namespace Runtime;

namespace Velm::Kivoro
{

ObjectAnimation::ObjectAnimation(const AnimationKind& kind)
    : kind(kind)
    , speed_modifier(kind.speed_modifier)
    , affect(kind.affect)
{
}

void ObjectAnimation::Init(const Ref<AnimatedObject>& new_object, const Ref<Clip>& child,
                           const AnimationParameters& parameters)
{
    SetObject(new_object, child);
    static_cast<AnimationParameters&>(*this) = parameters;
    position_offset = {};
    progress = {};
    CopyTiming();
    if (affect & MASK)
        ClearMask();
    // The locks are cleared before `Stop`, which returns early while `lock_active` is set.
    // Listeners are not cleared, so they outlive a second `Init`.
    lock_active = lock_playing = was_played = was_started = false;
    enabled = true;
    SetInitValues();
    Stop();
}

void ObjectAnimation::SetObject(const Ref<AnimatedObject>& new_object, const Ref<Clip>& child)
{
    object = new_object;
    object_child = child;
}

/// Copies parameters into `progress`, so that changing them doesn't affect the current run.
void ObjectAnimation::CopyTiming()
{
    progress.speed_modifier = speed_modifier;
    progress.anim_inverted = invert;
    progress.anim_bouncing = bounce;
}

void ObjectAnimation::Start(bool new_stay_active)
{
    if (!enabled)
        return;
    // Lets the intermediate listeners fire again in this run.
    last_callback = -1;
    CopyTiming();
    Stop();
    stay_active = new_stay_active;
    const bool is_part = repeat > 0 && repeat < 1;
    progress.limit = is_part ? repeat : 1;
    progress.repeat = is_part ? 0 : repeat - 1;
    progress.bounce = false;
    progress.timeout = start_timeout ? timeout : 0;
    progress.speed = speed;
    was_started = true;
    SetStartValues();
    Play();
    Animate(0, true);
}

void ObjectAnimation::Play()
{
    if (IsPlaying())
        return;
    if (progress.speed == 0 && !was_started)
        progress.speed = speed;
    // The state isn't playing yet, so if the progress is already complete, `EndRun` calls no
    // listener here and `NextCycle` sets no timeout.
    if (!IsPaused()) // if it was paused at its end, the next step ends it
        CheckProgress();
    state = STAT_PLAY;
}

void ObjectAnimation::PlayTo(double point)
{
    progress.AnimateTo(point);
    Play();
}

void ObjectAnimation::Pause()
{
    if (IsActivated() && !lock_playing)
        state = STAT_PAUSE;
}

void ObjectAnimation::Stop(bool force)
{
    if (lock_active && !force)
        return;
    state = STAT_STOP;
    progress.completed = 0;
    progress.repeat = 0;
    progress.bounce = false;
}

void ObjectAnimation::ForceFinish()
{
    progress.completed = 1;
    progress.repeat = 0;
}

void ObjectAnimation::Terminate()
{
    Stop();
    progress = {};
    SetObject(nullptr, nullptr);
    object_mask = nullptr;
}

void ObjectAnimation::Preheat()
{
    CopyTiming();
    SetStartValues();
    Animate(0, true);
}

// One step

void ObjectAnimation::Animate(double dt, bool force)
{
    if (!IsPlaying() && !force)
        return;
    dt = UpdateTimeout(dt);
    progress.Update(dt);
    PlayFrame(dt);
    CheckCallbacks(); // before the end of the run resets the progress
    CheckProgress();
}

/// Counts down the timeout and returns what is left of `dt`.
double ObjectAnimation::UpdateTimeout(double dt)
{
    // This tests the parameter, so setting `timeout` to 0 during a wait lets the progress move at
    // once. With 0.2 seconds left to wait, a step of 0.5 returns 0.3.
    if (!(timeout > 0))
        return dt;
    const double waited = std::min(dt, progress.timeout);
    progress.timeout -= waited;
    return dt - waited;
}

void ObjectAnimation::CheckProgress()
{
    // A bouncing cycle isn't over at `limit`, where `Update` has just set `bounce`; it is over
    // once the progress is back at 0.
    if (progress.bounce ? progress.completed > 0 : progress.completed < progress.limit)
        return;
    // With `repeat` at 2.5, the run starts with a `limit` of 1 and 1.5 cycles to come, goes on
    // with 1 and 0.5, then with 0.5 and 0, and ends.
    if (repeat <= 0)
        NextCycle(1, progress.repeat);
    else if (progress.repeat >= progress.limit)
        NextCycle(progress.limit, progress.repeat - progress.limit);
    else if (progress.repeat > 0)
        NextCycle(progress.repeat, 0);
    else
        EndRun();
}

void ObjectAnimation::NextCycle(double limit, double cycles_to_come)
{
    progress.limit = limit;
    progress.repeat = cycles_to_come;
    progress.completed = 0;
    progress.bounce = false;
    SetCycleEndValues();
    if (!IsPlaying())
        return;
    // With a `timeout` of 2, a random wait is drawn from 0 to 200 hundredths of a second.
    if (timeout > 0)
        progress.timeout = random_timeout ? XorRandom::Range(0, timeout * 100) / 100.0 : timeout;
    SetCycleValues();
}

void ObjectAnimation::EndRun()
{
    // Read before the state changes. The listener is called last, so that a new run it starts
    // isn't overwritten.
    const bool played = IsPlaying();
    if (stay_active || lock_active) {
        state = STAT_FINISHED;
    } else {
        Stop();
        was_played = true;
    }
    if (played)
        completed_callback(*this);
}

// Callbacks

void ObjectAnimation::AddCallback(const Listener& listener, double point)
{
    if (point >= 1)
        completed_callback = listener;
    else
        intermediate_callbacks[point] = listener;
}

void ObjectAnimation::CheckCallbacks()
{
    // Looked up anew each time, since a callback may start the animation again or add others.
    while (!intermediate_callbacks.empty()) {
        // A step that passes both 0.25 and 0.5 calls both listeners, in that order.
        const auto next = intermediate_callbacks.upper_bound(last_callback);
        if (next == intermediate_callbacks.end() || !(next->first <= Completed()))
            return;
        // This and the copy come before the call, since the listener may start a new run, which
        // resets `last_callback`, or replace its own entry in the map.
        last_callback = next->first;
        const Listener listener = next->second;
        listener(*this);
    }
}

double ObjectAnimation::Completed() const
{
    if (repeat <= 0)
        return -1;
    if (repeat <= 1)
        return progress.completed / repeat;
    if (bounce)
        return (progress.repeat + progress.completed) / repeat;
    // `Stop` has set `progress.repeat` to 0, so with `repeat` at 3 the formula below would give
    // 2/3.
    if (state == STAT_STOP)
        return 0;
    // Halfway through the second of 3 cycles, this is (3 - 1 - 1 + 0.5) / 3 = 0.5.
    return (repeat - progress.repeat - progress.limit + progress.completed) / repeat;
}

void ObjectAnimation::SetCycleSeconds(double seconds)
{
    speed = progress.speed = speed_modifier / seconds;
}

void ObjectAnimation::SetTotalSeconds(double seconds)
{
    // `repeat` must be set first. With 3 cycles, a `speed_modifier` of 2 and 6 seconds, the speed
    // is 1, so each cycle takes 2 seconds.
    speed = progress.speed = speed_modifier / seconds * repeat;
}

// Targets

void ObjectAnimation::AnimatePositionTo(double x, double y)
{
    const Ref<AnimatedObject> owner = object.Lock();
    if (!(affect & POSITION) || !owner)
        return;
    const TouchTransform* place = owner->Transform();
    // The direction is an offset from the current place: going from 100,50 to 160,50 gives 60,0.
    direction = Point{x, y} - (place ? Point{place->pos_x, place->pos_y} : owner->ToStage({}));
    repeat = 1;
}

void ObjectAnimation::AnimateScaleTo(double x, double y)
{
    const Ref<AnimatedObject> owner = object.Lock();
    if (!(affect & SCALE) || !owner)
        return;
    const TouchTransform* place = owner->Transform();
    const auto offset = [](double target, double current) { // a mirrored object stays mirrored
        return target > 0 && current < 0 ? current - target : target - current;
    };
    scale = {offset(x, place ? place->scale_x : owner->ScaleX()),
             offset(y, place ? place->scale_y : owner->ScaleY())};
    repeat = 1;
}

void ObjectAnimation::AnimateRotationTo(double degrees)
{
    if (!(affect & ROTATION)) {
        ErrorLog::Trace("ObjectAnimation.AnimateRotateTo: <" + kind.keyword + "> is not affecting rotation.");
        return;
    }
    if (!object)
        return;
    amount = degrees / 3.6; // percent of a full turn
    repeat = 1;
}

// Queries

const std::string& ObjectAnimation::Keyword() const
{
    return kind.keyword;
}

std::string ObjectAnimation::GetDefault(std::string_view key) const
{
    return std::string(kind.GetDefault(key));
}

bool ObjectAnimation::HasType(std::string_view field) const
{
    return SettingDataList::IsAnimation(field);
}

bool ObjectAnimation::AcceptsTouches() const
{
    const bool shows_or_hides = type == SettingDataList::SHOW_ANI || type == SettingDataList::HIDE_ANI;
    return !shows_or_hides || progress.alpha != 0;
}

// Helpers for subclasses

Point ObjectAnimation::ScaleBoundSize() const
{
    const Ref<AnimatedObject> owner = object.Lock();
    if (!owner || owner->ScaleX() == 0 || owner->ScaleY() == 0)
        return {};
    const Rect own = OwnBounds(*owner);
    // With `scale` at 1,1, an object of 100 by 40 gives 200 by 80; with 0,0 it gives its own size.
    return {own.width * (scale.x + 1), own.height * (scale.y + 1)};
}

Rect ObjectAnimation::OwnBounds(AnimatedObject& owner)
{
    if (!owner.Mask())
        return owner.Bounds();
    Rect bounds = owner.HasDrawing() ? owner.GetDrawing().Bounds() : Rect();
    for (const Ref<DisplayObject>& child : owner.Children())
        if (child != owner.Mask())
            bounds = bounds.Union(child->BoundsIn(&owner));
    return bounds;
}

void ObjectAnimation::ClearMask()
{
    // An existing shape is emptied rather than replaced, so whatever already holds it as a mask
    // sees the new drawing.
    if (!object_mask)
        object_mask = Make<Shape>();
    object_mask->GetDrawing().Clear();
}

} // namespace Velm::Kivoro
