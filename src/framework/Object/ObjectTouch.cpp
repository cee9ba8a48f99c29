/*
 * Carries one touch on an object from hit test to press, release, click and link. `SetTouch`
 * stores the touch in the object and forwards it to linked objects, which then run the same steps
 * for themselves. `Update` watches the stored touch each frame: it handles the release once, when
 * the finger goes up, and forgets the touch when it is gone. A scene link is followed only at that
 * later point, if the touch was deleted, so a click and its effects come before the scene change.
 */
#include "framework/Object/ObjectTouch.h"

#include "core/Configuration/Config.h"
#include "data/AppData/TemplateData.h"
#include "framework/Locks/LockController.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectRules.h"
#include "framework/Object/PlayObj.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

using Keyword = SettingDataList;

/// Returns the address in the first row for this platform.
OptionalText AddressIn(const SettingDataList& settings, std::string_view keyword)
{
    // Rows are tried in order and the first match wins, so an "all" row placed before a row for
    // this platform hides the latter. Without a match the result is empty, and `ReadAddress`
    // leaves the link as it was.
    for (const auto& row : settings.GetSettingDataVector(keyword))
        if (const OptionalText platform = row->GetValue("value");
            platform == Config::platform_name || platform == "all")
            return row->GetValue("text_value", "");
    return {};
}

} // namespace

ObjectTouch::ObjectTouch(PlayObj& object)
    : object(object)
{
}

// Settings

void ObjectTouch::ReadLinks(const SettingDataList& settings)
{
    // The links start without objects: until the scene has filled in the weak references, `Lock`
    // gives null and the row is skipped. The lists are cleared first so that a second read doesn't
    // double them.
    send_touch_to_objects = settings.GetValuesArray("objects_links", "value");
    objects_links.clear();
    show_or_hide_on_click_objs.clear();
    for (const auto& row : settings.GetSettingDataVector("show_or_hide_objs"))
        if (const OptionalText id = row->GetValue("second_value"))
            show_or_hide_on_click_objs.push_back({*id, row->GetValue("value") == "show", {}});
    objects_links_with_animation.clear();
    for (const auto& row : settings.GetSettingDataVector("send_touch_if_anim_is_playing"))
        if (const OptionalText id = row->GetValue("second_value"))
            objects_links_with_animation.push_back({row->GetValue("value", ""), *id, {}});
}

void ObjectTouch::ReadSceneLinks(const SettingDataList& settings)
{
    // The skeleton must exist before this call, or the rows are not read.
    if (!object.dragon_bones_obj)
        return;
    link_to_scene_if_playing_anim.clear();
    for (const auto& row : settings.GetSettingDataVector("link_to_scene_if_playing"))
        link_to_scene_if_playing_anim.push_back(
            {TemplateData::DecodeSceneID(row->GetValue("value", "")), row->GetValue("second_value", "")});
}

void ObjectTouch::ReadAddress(const SettingDataList& settings)
{
    if (const OptionalText address = AddressIn(settings, "url_link"))
        object.link = *address;
    // Read second, so the webview address wins if both settings have one.
    if (const OptionalText address = AddressIn(settings, "url_link_webview")) {
        object.link = *address;
        object.url_in_webview = true;
    }
}

void ObjectTouch::ReadBlocks(const SettingDataList& settings)
{
    blocked_touch_settings.clear();
    for (const auto& row : settings.GetSettingDataVector("block_touch_for_settings"))
        blocked_touch_settings.push_back({row->GetValue("value", ""), row->GetValue("second_value", "")});
}

// The life of a touch

int ObjectTouch::TestTouch(const Ref<InputPoint>& touch)
{
    if (object.click_through)
        return PlayObj::TOUCH_NO;
    // Noted before the visibility check and whatever the result, so a touch that misses is
    // recorded too.
    if (object.dragon_bones_obj)
        test_touch = touch;
    return IsShown() ? object.ObjectBase::TestTouch(touch) : PlayObj::TOUCH_NO;
}

bool ObjectTouch::IsShown() const
{
    // Alpha 0 alone doesn't refuse a touch: an invisible hot spot still works unless one of its
    // animations says no. A field without an animation has no say.
    const auto refuses = [](const AnimationController::Field& field) {
        return field.animation && !field.animation->AcceptsTouches();
    };
    return object.IsVisible() &&
           (object.Alpha() != 0 || std::ranges::none_of(object.animator->animation_list, refuses));
}

int ObjectTouch::TestLock(const Ref<InputPoint>& touch) const
{
    const Ref<LockController>& lock = object.lock_controller;
    const bool covers = lock && lock->IsLocked() && lock->Parent(); // an open padlock is still there, unseen
    // `covers` is tested before the lock is used, because it also stands for "there is a lock". A
    // touch inside the box but outside the shape counts as partial.
    if (!touch || !covers || !IsShown() || !lock->HitsBox(touch->Position()))
        return PlayObj::TOUCH_NO;
    return lock->HitsShape(touch->Position()) ? PlayObj::TOUCH_FULL : PlayObj::TOUCH_PARTIAL;
}

void ObjectTouch::SetTouch(const Ref<InputPoint>& touch)
{
    // The click comes at the press here. `Release` still runs later but skips its own click for
    // such objects, so one tap gives one click.
    if (object.click_on_touch_start) {
        object.touch = touch;
        Click();
    } else {
        object.PlayObjectAnimation(Keyword::ON_HOLD_ANI);
        object.PlayDragonBonesAnimationForOtherObject(Keyword::ON_HOLD_ANI);
        object.touch = touch;
        is_holding = true;
        PlayTouchStartAnim();
        object.PlayTouchStartEffect();
        PlayTouchStartSound();
        if (object.animator->HasField(Keyword::ON_HOLD_ANI)) {
            object.animator->StopByKeyword(Keyword::IDLE_ANI);
            object.animator->StartByKeyword(Keyword::ON_HOLD_ANI);
        }
    }
    PassOn(touch);
}

/// A cycle of links ends at an object that already holds the touch.
void ObjectTouch::PassOn(const Ref<InputPoint>& touch)
{
    for (const Weak<PlayObj>& link : objects_links) {
        // If A links to B and B to A, A has stored the touch before passing it on, so B finds it
        // there and stops.
        if (const Ref<PlayObj> other = link.Lock(); other && other->touch != touch) {
            // Set before the press, because the touch-start animation already checks this flag for
            // blocked settings.
            other->hand.simulated_touch = true;
            other->SetTouch(touch);
        }
    }
    for (const WhilePlaying& row : objects_links_with_animation) {
        const Ref<PlayObj> other = row.object.Lock();
        if (other && other->touch != touch && object.dragon_bones_obj &&
            object.dragon_bones_obj->AnimationIsPlaying(row.animation))
            other->SetTouch(touch);
    }
}

void ObjectTouch::Update()
{
    const Ref<InputPoint> touch = object.touch;
    if (touch && touch->IsGone()) {
        // `GoToLink` reads the distance from the object's touch, so it must run before `DropTouch`
        // clears it.
        if (touch->IsDeleted())
            object.GoToLink();
        DropTouch();
    } else if (touch && touch->GetState() == InputPoint::STATE_UP && released != touch.Get()) {
        released = touch; // a status bar is updated twice in a frame, but a tap buys once
        Release(touch);
    }
}

/// A button starts its hold only at the release, and a paused scene never sees the release.
void ObjectTouch::DropTouch()
{
    // After a normal release this is already false, so the touch-end animation isn't played twice.
    if (is_holding) {
        PlayTouchEndAnim(); // first, because it may stop the idle animation, which is started again here
        EndHold();
    }
    // Cleared after the touch-end animation, which needs to know the kind of touch.
    simulated_touch = false;
    object.touch = nullptr;
}

void ObjectTouch::Release(const Ref<InputPoint>& touch)
{
    EndHold();
    PlayTouchEndSound();
    PlayTouchEndAnim();
    object.PlayTouchEndEffect();
    // A travel of 44 clicks and one of 45 doesn't. A forwarded touch skips the position test,
    // since the finger is on another object.
    if (touch->distance < CLICK_DISTANCE && !object.click_on_touch_start &&
        (simulated_touch || IsOnObject(touch)))
        Click();
}

bool ObjectTouch::IsOnObject(const Ref<InputPoint>& touch) const
{
    return object.HitsShape(*touch) ||
           (object.clickable_transparent_part && object.ObjectBase::TestTouch(touch) == PlayObj::TOUCH_FULL);
}

void ObjectTouch::EndHold()
{
    is_holding = false;
    if (object.animator->HasField(Keyword::ON_HOLD_ANI)) {
        object.animator->StartByKeyword(Keyword::IDLE_ANI);
        object.animator->StopByKeyword(Keyword::ON_HOLD_ANI);
    }
    object.motion.StopDragonBonesAnimationForOtherObject(Keyword::ON_HOLD_ANI);
    // Other skeleton animations are left running.
    if (object.dragon_bones_obj && object.dragon_bones_obj->on_hold_anim_is_playing)
        object.dragon_bones_obj->StopAnimation();
}

void ObjectTouch::Click()
{
    object.voice.PlayClickSound();
    object.PlayClickEffect();
    object.PlayClickAnim();
    object.rules.GiveStatusForCoins();
    object.SetStatusToSpecificValue();
    ShowOrHideObjects();
    object.state = PlayObj::STAT_CLICKED;
}

void ObjectTouch::ShowOrHideObjects()
{
    if (object.scene_link && object.animator->FieldIsCompleted(Keyword::SHOW_ANI))
        return;
    for (const ShowOrHide& row : show_or_hide_on_click_objs) {
        const Ref<PlayObj> other = row.object.Lock();
        if (!other)
            continue;
        const char* const keyword = row.show ? Keyword::SHOW_ANI : Keyword::HIDE_ANI;
        // The opposite animation is stopped even if the wanted one is already playing or
        // completed. In that case nothing is restarted, so repeated taps don't replay the
        // animation or its sounds.
        other->animator->StopByKeyword(row.show ? Keyword::HIDE_ANI : Keyword::SHOW_ANI);
        if (other->animator->FieldIsCompleted(keyword) || other->animator->FieldIsPlaying(keyword))
            continue;
        if (row.show)
            other->voice.PlayStartAndIdleSound();
        other->StartMovements(keyword);
    }
}

bool ObjectTouch::CanGoToLink()
{
    const AnimationController& animator = *object.animator;
    const bool is_shut = object.lock_controller && object.lock_controller->ShutsLink();
    // `StatusAllows` can play its "not enough" feedback, so it is asked only when the lock doesn't
    // shut the link.
    return !is_shut && object.rules.StatusAllows() &&
           !(animator.HasField(Keyword::HIDE_ANI) && animator.FieldIsCompleted(Keyword::HIDE_ANI));
}

void ObjectTouch::GoToLink()
{
    // Checked from left to right: a drag of 60 ends here before `CanGoToLink` is asked.
    if (!object.IsVisible() || !object.touch || object.touch->distance >= CLICK_DISTANCE ||
        !object.CanGoToLink())
        return;
    // The first row whose animation is playing replaces the scene link. If none is playing, the
    // existing link stays.
    for (const LinkWhilePlaying& row : link_to_scene_if_playing_anim) {
        if (object.dragon_bones_obj && object.dragon_bones_obj->AnimationIsPlaying(row.animation)) {
            object.scene_link = row.scene_id;
            break;
        }
    }
    if (!object.scene_link)
        return;
    object.goto_link = true;
    // `Update` drops the touch again afterwards, which does nothing more, as the hold has ended
    // and the touch is cleared.
    DropTouch();
    object.can_set_touch = false;
}

// Animations and sounds of a touch

void ObjectTouch::PlayTouchStartAnim()
{
    PlayTouchAnim(Keyword::TOUCH_START_ANI);
}

void ObjectTouch::PlayTouchEndAnim()
{
    PlayTouchAnim(Keyword::TOUCH_END_ANI);
}

void ObjectTouch::PlayTouchAnim(const char* keyword)
{
    if (TouchIsBlockedForSetting(keyword))
        return;
    // Only an object with both animations has its movements stopped first. With just one of them,
    // it starts on top of whatever is running.
    if (object.animator->HasField(Keyword::TOUCH_START_ANI) &&
        object.animator->HasField(Keyword::TOUCH_END_ANI))
        object.motion.StopMovements();
    object.StartMovements(keyword);
}

void ObjectTouch::PlayClickAnim()
{
    if (!TouchIsBlockedForSetting(Keyword::CLICK_ANI))
        object.StartMovements(Keyword::CLICK_ANI);
}

void ObjectTouch::PlayTouchStartSound()
{
    if (object.touch_start_sound)
        object.touch_start_sound->Play();
}

void ObjectTouch::PlayTouchEndSound()
{
    if (object.touch_end_sound)
        object.touch_end_sound->Play();
}

bool ObjectTouch::TouchIsBlockedForSetting(const std::string& keyword) const
{
    // Keyword and kind must both match: a row for "simulated_touch" silences the setting for
    // forwarded touches, while a direct tap still plays it.
    const std::string_view kind = simulated_touch ? "simulated_touch" : "original_touch";
    return std::any_of(blocked_touch_settings.begin(), blocked_touch_settings.end(),
                       [&](const Block& row) { return row.keyword == keyword && row.touch_kind == kind; });
}

} // namespace Velm::Kivoro
