/*
 * Places an object on screen by combining its resting transform with the offsets of its running
 * animations. Settings enter through InitMovements, or through TransferAnimations for an object
 * that is carried over; both end with AnimateObject(0), so the pose is right before any time
 * passes. AnimateObject then advances the shared animator, writes the result to the object and
 * looks for brush strokes. StartMovements plays one keyword and relies on ArmDisappear having left
 * the disappear animation paused. Partner objects' skeletons follow the same keywords, and a flag
 * in the partner's own motion records that a brush drives it.
 */
#include "framework/Object/ObjectMotion.h"

#include "framework/Locks/LockController.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/PlayObj.h"

#include "runtime/loop/Timer.h"

#include <cmath>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

using Keyword = SettingDataList;

// Distances that a brush moves in one frame, along both axes together
constexpr double BRUSH_START = 20;
// Lower than the starting distance, so a stroke may slow down: 15 in one frame cannot start
// brushing, but it keeps the rest time at zero.
constexpr double BRUSH_GO_ON = 10;
constexpr double BRUSH_REST_SECONDS = 0.25;
constexpr double MAP_STROKE_SLANT = 1.5; // flatter strokes scroll the map

// Ties a keyword to the two PlayObj fields that hold its setting, through member pointers, so that
// one loop can read every kind of effect.
struct Effect
{
    const char* keyword;
    Ref<SettingData> PlayObj::*setting;
    std::string PlayObj::*name;

    void Read(PlayObj& object, const SettingDataList& settings) const
    {
        // The condition assigns: settings without the keyword reset the pointer to null. The name
        // then keeps its old value, so the pointer tells whether there is an effect, not the name.
        if ((object.*setting = settings.Get(keyword)))
            object.*name = (object.*setting)->GetValue("keyword", "");
    }
};
constexpr Effect ON_CLICK = {Keyword::EFF_ON_CLICK, &PlayObj::click_effect, &PlayObj::effect_keyword};
constexpr Effect ON_HOLD = {Keyword::EFF_ON_HOLD, &PlayObj::on_hold_effect, &PlayObj::on_hold_effect_keyword};
constexpr Effect ON_IDLE = {Keyword::EFF_ON_IDLE, &PlayObj::idle_effect, &PlayObj::idle_effect_keyword};
constexpr Effect ON_TOUCH_START = {Keyword::EFF_ON_TOUCH_START, &PlayObj::touch_start_effect,
                                   &PlayObj::touch_start_effect_keyword};
constexpr Effect ON_TOUCH_END = {Keyword::EFF_ON_TOUCH_END, &PlayObj::touch_end_effect,
                                 &PlayObj::touch_end_effect_keyword};

/// How an animation is carried over to the next scene.
struct Transfer
{
    const char* keyword;
    /// If the next scene has the same kind of animation there, the old one continues from its current
    /// position, at the new speed.
    bool go_on = false;
    // Passed on when an animation is replaced; it has no effect on one that goes on.
    bool autoplay = false;
};
// Appear and disappear are missing here because TransferAnimations treats them apart: disappear
// must be armed again, and appear follows the new resting transform.
constexpr Transfer TRANSFERS[] = {
    {Keyword::CLICK_ANI},        {Keyword::TOUCH_START_ANI}, {Keyword::TOUCH_END_ANI},
    {Keyword::ON_HOLD_ANI},      {Keyword::HIDE_ANI},        {Keyword::SHOW_ANI},
    {Keyword::CORRECT_ANI},      {Keyword::WRONG_ANI},       {Keyword::IDLE_ANI, true, true},
    {Keyword::RESTART_ANI, true}};

} // namespace

ObjectMotion::ObjectMotion(PlayObj& object)
    : object(object)
{
}

void ObjectMotion::ReadEffects(const SettingDataList& settings)
{
    for (const Effect& effect : {ON_CLICK, ON_HOLD, ON_IDLE, ON_TOUCH_START, ON_TOUCH_END})
        effect.Read(object, settings);
}

void ObjectMotion::InitMovements()
{
    AnimationController& animator = *object.animator;
    animator.Init(object.settings);
    ArmDisappear();
    // The timeout is multiplied by 1000 for the timer, so 1.5 becomes 1500. The appear animation
    // is started below even if it has a delay.
    if (const auto appear = animator.GetByKeyword(Keyword::APPEAR_ANI); appear && appear->start_timeout)
        Timers::After(appear->timeout * 1000, {&object, &PlayObj::PlayDelayedAppear});
    animator.StartByKeyword(Keyword::APPEAR_ANI);
    animator.StartByKeyword(Keyword::IDLE_ANI);
    // This pose does not yet include the finished show or hide animation; the zero step at the end
    // applies that.
    PreheatAnimations();
    BeginShownOrHidden(*object.settings);
    AnimateObject(0);
}

/// An object that can be hidden begins hidden, unless its settings show it.
void ObjectMotion::BeginShownOrHidden(const SettingDataList& settings)
{
    const char* const done = settings.IsOn("play_show_ani_at_start") ? Keyword::SHOW_ANI : Keyword::HIDE_ANI;
    // Starting and finishing in one go gives the end pose without playing the animation over
    // several frames.
    object.animator->StartByKeyword(done);
    object.animator->ForceFinishByKeyword(done);
}

/// The disappear animation waits in its first pose until the scene ends.
void ObjectMotion::ArmDisappear()
{
    object.animator->LockAnimActive(Keyword::DISAPPEAR_ANI);
    // Start followed by pause is what lets StartMovements use PlayByKeyword for this animation
    // instead of starting it.
    object.animator->StartByKeyword(Keyword::DISAPPEAR_ANI);
    object.animator->PauseByKeyword(Keyword::DISAPPEAR_ANI);
}

// Carrying over to the next scene

void ObjectMotion::TransferEffects(const SettingDataList& settings)
{
    for (const Effect& effect : {ON_TOUCH_START, ON_TOUCH_END, ON_CLICK, ON_HOLD, ON_IDLE})
        effect.Read(object, settings);
    if (object.idle_effect)
        object.obj_effects->GetValuesFromSettings(object.idle_effect);
}

void ObjectMotion::TransferAnimations(const Ref<SettingDataList>& settings, const Xml& xml)
{
    AnimationController& animator = *object.animator;
    // A temporary controller reads the new settings. Its animations move one by one into the
    // object's own controller, which stays in place, so that an animation that goes on can keep
    // its position.
    const auto next = Make<AnimationController>(&object);
    next->Init(settings);
    animator.object_child = next->object_child; // the image may have changed

    for (const Transfer& row : TRANSFERS)
        TransferAnimation(next->GetByKeyword(row.keyword), row.keyword, row.go_on, row.autoplay);

    // Removed before the lookup, so that a scene without a disappear animation does not keep the
    // old one. A new one arrives without autoplay and is armed as in InitMovements.
    RemoveAnimation(Keyword::DISAPPEAR_ANI);
    if (const auto disappear = next->GetByKeyword(Keyword::DISAPPEAR_ANI)) {
        animator.TransferAnim(disappear, Keyword::DISAPPEAR_ANI, false);
        ArmDisappear();
        animator.EnableByKeyword(Keyword::DISAPPEAR_ANI);
    }

    // A missing reuse_type counts as a new transform. With another value the object keeps its old
    // resting place and alignment.
    if (settings->GetValue("reuse_type", "value", PlayObj::REUSE_TYPE_NEW_TRANSFORM) ==
        PlayObj::REUSE_TYPE_NEW_TRANSFORM) {
        object.transf->SetRotation(0); // documents leave out these two where they are 0 and 1
        object.transf->SetOpacity(100);
        object.transf->InitWithXML(xml);
        object.look.AlignAsSet();
    }
    TransferAnimation(next->GetByKeyword(Keyword::APPEAR_ANI), Keyword::APPEAR_ANI, false, true);
    BeginShownOrHidden(*settings);
    AnimateObject(0);
}

void ObjectMotion::TransferAnimation(const Ref<ObjectAnimation>& next, const std::string& keyword, bool go_on,
                                     bool autoplay)
{
    // An idle animation goes on only if the old and new ones report the same Keyword(). A click
    // animation is replaced even then, since its row has go_on off. Without a new animation the
    // old one is removed.
    const Ref<ObjectAnimation> previous = object.animator->GetByKeyword(keyword);
    if (!next)
        RemoveAnimation(keyword);
    else if (previous && go_on && previous->Keyword() == next->Keyword())
        object.animator->ContinueAnimWithNewValues(previous, next);
    else
        object.animator->TransferAnim(next, keyword, autoplay);
}

void ObjectMotion::RemoveAnimation(const std::string& keyword)
{
    object.animator->StopByKeyword(keyword, true); // takes its mask off
    object.animator->RemoveByKeyword(keyword);
}

// Every frame

void ObjectMotion::PreheatAnimations()
{
    object.animator->Preheat();
    ApplyAnimatorValues();
}

void ObjectMotion::AnimateObject(double dt)
{
    // The animator must advance before its values are copied. A skeleton that has stopped returns
    // to idle before brushing is checked, so a stroke in the same frame can still take over.
    object.animator->Update(dt);
    ApplyAnimatorValues();
    if (object.dragon_bones_obj && !object.dragon_bones_obj->IsPlaying())
        object.PlayObjectIdleAnimation();
    PlayBrushingAnimation(dt);
}

void ObjectMotion::ApplyAnimatorValues()
{
    if (!object.transf)
        return;
    // Opacity is multiplied, rotation and position are added, and scale is relative: a resting 0.8
    // with an added 0.5 gives 0.8 * 1.5 = 1.2. The resting transform is only read, so offsets do
    // not pile up from frame to frame.
    const TouchTransform& rest = *object.transf;
    const AnimationController& added = *object.animator;
    object.SetAlpha(rest.opacity * added.alpha);
    object.SetRotation(rest.rotation + added.rotation + object.rotate_to);
    object.SetPosition(rest.pos_x + added.x, rest.pos_y + added.y);
    object.SetScale(rest.scale_x * (1 + added.scaleX), rest.scale_y * (1 + added.scaleY));
}

void ObjectMotion::UpdateEffects(double dt)
{
    const bool is_displayed = object.IsVisible() && object.Alpha() != 0 && object.ScaleX() != 0 &&
                              object.ScaleY() != 0 && !object.Bounds().IsEmpty();
    object.effects_state = is_displayed ? PlayObj::EFFECTS_VISIBLE : PlayObj::EFFECTS_INVISIBLE;
    if (object.touch && object.TestTouch(object.touch) > PlayObj::TOUCH_NO)
        object.PlayOnHoldEffect();
    // Effects are updated even while the object is not displayed; only playing the idle effect
    // depends on that.
    object.obj_effects->Update(dt);
    if (is_displayed)
        object.PlayIdleEffect();
    if (object.lock_controller)
        object.lock_controller->UpdateEffects(dt);
}

// By keyword

bool ObjectMotion::StartMovements(const std::string& keyword)
{
    AnimationController& animator = *object.animator;
    // Brushing is left out because PlayBrushingAnimation tells the partners itself.
    if (keyword != Keyword::BRUSHING_ANI)
        object.PlayDragonBonesAnimationForOtherObject(keyword);

    if (keyword == Keyword::DISAPPEAR_ANI) {
        object.look.playing_label.clear();
        disappear_is_playing = true;
        if (object.end_sound)
            object.end_sound->Play();
        // If both animations change alpha, a running appear animation would work against the
        // disappearance. If either leaves alpha alone, both may run.
        if (animator.KeywordAffectsProperty(keyword, "alpha") &&
            animator.KeywordAffectsProperty(Keyword::APPEAR_ANI, "alpha"))
            animator.StopByKeyword(Keyword::APPEAR_ANI, true);
        object.PlayObjectAnimation(keyword);
        return animator.PlayByKeyword(keyword);
    }

    // A paused animation is resumed, not started anew. The result speaks for the animator only: a
    // frame or skeleton animation may begin below even if this is false.
    const bool has_started =
        animator.FieldIsPaused(keyword) ? animator.PlayByKeyword(keyword) : animator.StartByKeyword(keyword);
    object.PlayObjectAnimation(keyword);
    return has_started;
}

bool ObjectMotion::StartAnimInField(const std::string& keyword)
{
    return object.StartMovements(keyword);
}

void ObjectMotion::StopMovements()
{
    object.animator->StopAll();
}

void ObjectMotion::StopMovementsByKeyword(const std::string& keyword)
{
    object.animator->StopByKeyword(keyword);
}

void ObjectMotion::PauseMovements()
{
    object.animator->PauseAll();
}

bool ObjectMotion::IsPlaying(const std::string& keyword) const
{
    return object.animator->FieldIsPlaying(keyword);
}

bool ObjectMotion::HasAnimField(const std::string& keyword) const
{
    return object.animator->HasField(keyword);
}

void ObjectMotion::HasAnim(const std::string& keyword, const std::string& preset)
{
    // An empty preset adds nothing, and an animation that is already there is kept.
    if (!preset.empty() && !HasAnimField(keyword))
        object.animator->SetAnimByKeyword(keyword, preset);
}

void ObjectMotion::IgnorePlayObjTransform(PlayObj& child) const
{
    const TouchTransform& own = *object.transf;
    // Dividing by the object's own scale undoes it: a child at 0.8 in an object at 0.5 gets 0.8 /
    // 2 / 0.5 = 0.8. The object's scales must not be zero. Angles are subtracted: 30 in an object
    // at 10 leaves 20.
    child.SetMatrix(Matrix()
                        .Rotate(ToRadians(child.transf->rotation - own.rotation))
                        .Scale(child.ScaleX() / 2 / own.scale_x, child.ScaleY() / 2 / own.scale_y)
                        .Translate(child.transf->pos_x, child.transf->pos_y));
}

// Skeletons of other objects, and the brush

void ObjectMotion::PlayDragonBonesAnimationForOtherObject(const std::string& keyword)
{
    for (const Partner& row : play_dba_for_other_obj) {
        // Locking the weak reference keeps the partner alive during this pass. A partner that is
        // gone or has no skeleton is skipped.
        const Ref<PlayObj> partner = row.keyword == keyword ? row.object.Lock() : nullptr;
        if (!partner || !partner->dragon_bones_obj)
            continue;
        DragonBonesObject& skeleton = *partner->dragon_bones_obj;
        if (keyword == Keyword::BRUSHING_ANI) {
            // The exchange sets the flag and returns its old value, so repeated calls during one
            // stroke resume the animation once.
            if (!std::exchange(partner->motion.brushing_from_other_object, true))
                skeleton.ResumeAnimation(row.animation);
        } else if (keyword == Keyword::IDLE_ANI || keyword == Keyword::ON_HOLD_ANI) {
            skeleton.PlayAnimationByKeyword(row.animation);
        } else if (keyword != Keyword::CUSTOM_DRAGON_BONES_ANI ||
                   !skeleton.AnimationIsPlaying(row.animation)) {
            skeleton.PlayAnimationByKeyword(row.animation, AnimationPlayer::OWN_FADE, 1);
        }
    }
}

void ObjectMotion::StopDragonBonesAnimationForOtherObject(const std::string& keyword)
{
    for (const Partner& row : play_dba_for_other_obj) {
        const Ref<PlayObj> partner = row.keyword == keyword ? row.object.Lock() : nullptr;
        if (!partner || !partner->dragon_bones_obj)
            continue;
        // The end of a hold must not cut off another animation that the skeleton is playing.
        if (keyword == Keyword::ON_HOLD_ANI && !partner->dragon_bones_obj->on_hold_anim_is_playing)
            continue;
        partner->dragon_bones_obj->StopAnimation();
        // Clearing the flag lets the next stroke resume the animation. After brushing, the
        // touch-end animation has to wait until the object's own touch is over.
        if (!std::exchange(partner->motion.brushing_from_other_object, false))
            object.PlayObjectIdleAnimation();
        else if (!object.touch || object.touch->HasEnded())
            object.PlayDragonBonesAnimationForOtherObject(Keyword::TOUCH_END_ANI);
    }
}

void ObjectMotion::PlayBrushingAnimation(double dt)
{
    if (!object.dragon_bones_obj)
        return;
    // This is a reference, so the assignment below clears the object's own field.
    Ref<InputPoint>& brush = object.hand.test_touch;
    if (brush && brush->IsGone()) {
        brush = nullptr;
        object.hand.simulated_touch = false;
    }
    // Without a brush both distances are 0, so the stroke test fails and the brush's position is
    // not read through null.
    const double across = brush ? std::abs(brush->dx) : 0, down = brush ? std::abs(brush->dy) : 0;

    if (!is_brushing) {
        // On a map, 21 down and 30 across is a stroke, since 30 / 1.5 = 20 is below 21; with 33
        // across the quotient is 22 and it is not. Elsewhere 12 across and 9 down are enough, as
        // they add up to 21.
        const bool is_stroke = object.in_map ? down > BRUSH_START && across / MAP_STROKE_SLANT < down
                                             : across + down > BRUSH_START;
        if (!is_stroke || !object.HitsBox(brush->Position()))
            return;
        // If no brushing animation starts, this stays false and the next frame with a stroke tries
        // again.
        is_brushing = object.PlayObjectAnimation(Keyword::BRUSHING_ANI);
        object.PlayDragonBonesAnimationForOtherObject(Keyword::BRUSHING_ANI);
        touch_not_moving_time = 0;
        return;
    }

    // Distances above 0 and up to 10 neither reset nor advance the time. With frames of 0.1
    // seconds, brushing ends on the third still frame. Without a brush it ends at once.
    if (across + down > BRUSH_GO_ON)
        touch_not_moving_time = 0;
    else if (across + down == 0)
        touch_not_moving_time += dt;
    if (!brush || touch_not_moving_time > BRUSH_REST_SECONDS) {
        object.dragon_bones_obj->StopAnimation();
        StopDragonBonesAnimationForOtherObject(Keyword::BRUSHING_ANI);
        is_brushing = false;
    }
}

} // namespace Velm::Kivoro
