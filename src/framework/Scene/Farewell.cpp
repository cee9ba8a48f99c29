/*
 * Keeps a list of clocks, one for each sound, animation or moving image that still holds up the
 * end of a scene. `Begin` fills the list once from what is playing, and `AddDisappearance` adds
 * what starts when the scene goes. `Update` has to run in each frame, as it asks the clocks for
 * the time left and strikes out what has ended or used up its limit. The scene may leave when the
 * list is empty. A clock captures a reference to its object, so it can still be asked after the
 * scene has let go of it.
 */
#include "framework/Scene/Farewell.h"

#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Scene/SceneEnding.h"
#include "framework/Scene/TemplatePlay.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Keyword = SettingDataList;

constexpr std::string_view FIELDS_NOT_WAITED_FOR[] = {Keyword::APPEAR_ANI, Keyword::IDLE_ANI,
                                                      Keyword::INTERACTIVE_ANI, Keyword::CODE_ANI};
constexpr double SECONDS_A_FRAME = 1.0 / 60; // of a clip
constexpr double PAUSED = -1;
constexpr double LONGEST_ANIMATION = 60; // seconds; what goes on for longer is no farewell
constexpr double MARGIN = 0.1;           // seconds; a sound is heard a little later than it is played

// An endless appear animation rules out waiting for the object's other animations too, even its
// disappear animation. Its sounds and its image are still looked at.
bool WaitsForAnimationsOf(const PlayObj& object)
{
    return object.animator && !object.animator->FieldIsInfinite(Keyword::APPEAR_ANI);
}

double SecondsLeft(const ObjectAnimation& animation)
{
    const AnimationData& now = animation.progress;
    const Ref<AnimatedObject> owner = animation.object.Lock();
    const bool stands_still = !owner || !owner->Parent(); // it was removed
    if (stands_still || !animation.IsPlaying() || animation.IsEndless() ||
        now.animation_mode == AnimationData::MODE_FOLLOW)
        return 0;
    const double ways = now.anim_bouncing ? 2 : 1; // in each cycle
    // On the way back of a bounce, `completed` itself is what is left. With a limit of 1, 0.25
    // completed and one repeat to come, a bouncing animation has 2 - 0.25 + 2 = 3.75 left on the
    // way out, but 0.25 + 2 = 2.25 on the way back.
    const double this_cycle = now.bounce ? now.completed : ways * now.limit - now.completed;
    // The running timeout is added once, and the animation's own once for each repeat left; `ceil`
    // makes 1.5 repeats count as two.
    return animation.CycleSeconds() * (this_cycle + ways * now.repeat) + now.timeout +
           animation.timeout * std::ceil(now.repeat);
}

// Returns 0 for a loop, because it has no end to wait for, and `PAUSED` for a sound that may go on
// later. Length and position are in milliseconds, hence the division.
double SecondsLeft(const PlaySound& sound)
{
    if (sound.loop)
        return 0;
    if (sound.state == VelmSound::STAT_PAUSED)
        return PAUSED;
    const bool is_heard = sound.state == VelmSound::STAT_PLAYING && sound.channel;
    return is_heard ? (sound.sound->Length() - sound.channel->Position()) / 1000 : 0;
}

/// Counts neither standing nor walking, nor any other idling.
double ImageSecondsLeft(const PlayObj& object)
{
    ObjectLook& look = object.look;
    if (look.playing_label.empty() || look.playing_label == Keyword::IDLE_ANI)
        return 0;
    // If there is a skeleton, it alone decides, and the frames below don't count. Without one, 30
    // frames left make half a second.
    if (const Ref<DragonBonesObject>& skeleton = object.dragon_bones_obj)
        return skeleton->armature && look.playing_keyword != Keyword::IDLE_ANI &&
                       SceneEnding::IsWaitedFor(look.playing_label)
                   ? skeleton->armature->Player().SecondsLeft()
                   : 0;
    return look.FrameIsPlaying() ? (look.total_child_frames - look.current_child_frame) * SECONDS_A_FRAME : 0;
}

/// At the end of a branch there are things to play with. They don't hold up the way out.
bool IsPlaything(const PlayObj& object, const TemplatePlay& scene)
{
    const bool is_played_with = object.animator->FieldIsPlaying(Keyword::CLICK_ANI) ||
                                (object.click_sound && SecondsLeft(*object.click_sound) > 0);
    // An object with a link is no plaything: its click animation belongs to the way out, so it is
    // waited for even in the last scene of a branch.
    return is_played_with && object.scene_link == 0 && scene.template_data && scene.template_data->IsEnd();
}

} // namespace

void Farewell::Begin(const TemplatePlay& scene)
{
    if (std::exchange(has_begun, true))
        return;
    for (const Ref<PlayObj>& object : scene.objects)
        if (!IsPlaything(*object, scene))
            AddAll(object);
    for (const Ref<PlayButtonList>& list : {scene.buttons, scene.gameplay_buttons})
        if (list)
            for (const Ref<PlayButton>& button : list->buttons)
                AddAll(button);
    for (const Ref<PlaySound>& sound : scene.sounds)
        Add(sound);
}

void Farewell::AddDisappearance(const TemplatePlay& scene)
{
    // Takes less than `AddAll`: no click animations or other sounds, since these may have been
    // started after the list was closed.
    for (const Ref<PlayObj>& object : scene.objects) {
        AddImage(object);
        Add(object->end_sound);
        if (WaitsForAnimationsOf(*object))
            Add(object->animator->GetAnim(Keyword::DISAPPEAR_ANI));
    }
    if (scene.btn_next) // the press that has led here
        AddAll(scene.btn_next);
}

void Farewell::AddAll(const Ref<PlayObj>& object)
{
    AddImage(object);
    if (WaitsForAnimationsOf(*object))
        for (const AnimationController::Field& field : object->animator->animation_list)
            if (!std::ranges::count(FIELDS_NOT_WAITED_FOR, field.name))
                Add(field.animation);
    for (const Ref<PlaySound>& sound : object->sounds)
        Add(sound);
}

/// A song or a story is heard out, however long it is.
void Farewell::Add(const Ref<PlaySound>& sound)
{
    // With its own length as the longest time, a sound is never turned down for being long, yet
    // the wait ends after about one playing.
    if (sound && sound->end_check && sound->sound)
        AddClock(sound->sound->Length() / 1000, [sound] { return SecondsLeft(*sound); });
}

void Farewell::Add(const Ref<ObjectAnimation>& animation)
{
    if (animation)
        AddClock(LONGEST_ANIMATION, [animation] { return SecondsLeft(*animation); });
}

void Farewell::AddImage(const Ref<PlayObj>& object)
{
    // `AddClock` accepts negative numbers for the sake of paused sounds, so a clip that is past
    // its last frame must be turned away here.
    if (ImageSecondsLeft(*object) <= 0)
        return;
    AddClock(LONGEST_ANIMATION, [object] {
        const double seconds = ImageSecondsLeft(*object);
        if (seconds == 0 && object->is_type_swf)
            object->look.StopFrame(); // or the clip would begin again
        return seconds;
    });
}

void Farewell::AddClock(double longest, Clock clock)
{
    // The clock is read once on entry. Zero means that there is nothing to wait for, a paused
    // sound gets in with its negative number, and an infinite time fails the second test.
    if (const double seconds = clock(); seconds != 0 && seconds <= longest)
        awaited.push_back({std::move(clock), longest + MARGIN});
}

void Farewell::Update(double dt)
{
    std::erase_if(awaited, [dt](Awaited& thing) {
        const double seconds = thing.seconds_left();
        // The limit can fall but never rise. A sound with 2 seconds left has a limit of 2.1 at
        // most; if it is restarted and reports 5 again, the limit goes on falling and the entry
        // still goes in time. During a pause the limit stands still, so a paused sound is waited
        // for until it goes on.
        if (seconds != PAUSED)
            thing.limit = std::min(thing.limit - dt, seconds + MARGIN);
        return seconds == 0 || thing.limit <= 0;
    });
}

} // namespace Velm::Kivoro
