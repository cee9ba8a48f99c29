/*
 * Answers the questions a scene asks when it counts what is left to do, and changes nothing in
 * doing so. CanBeTouched builds on CanBeSeen, which looks at the object itself and, if that is
 * hidden or has vanished, searches the scene's objects and buttons through AnyOther for one whose
 * tap would bring it into sight. CanBeWon works separately, from what is done and what locks or
 * rules hold back. The answers follow the current touches, animations and counters, so they can
 * change from frame to frame and shouldn't be stored.
 */
#include "framework/Scene/SceneNeeds.h"

#include "core/Storage/Data.h"
#include "data/ObjectTypes.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Locks/LockController.h"
#include "framework/Object/ObjectRules.h"
#include "framework/Scene/TemplatePlay.h"

#include <algorithm>

namespace Velm::Kivoro::SceneNeeds
{

using namespace Runtime;

namespace
{

/// Returns true while the counters that show and hide objects have yet to receive something.
bool IsPaying(const TemplatePlay& scene)
{
    // `gui_coins` may be null, and such a scene counts as having no coins in flight.
    return scene.HasPostedRewards() || (scene.gui_coins && !scene.gui_coins->CoinsAnimationFinished()) ||
           !GuiStatusBar::status_icons.empty();
}

/// Returns true if an animation that has ended keeps the object out of sight.
bool HasVanished(const PlayObj& object)
{
    // An animation of another name counts too if it ended at alpha 0, as a fade-out does.
    return std::ranges::any_of(object.animator->animation_list, [](const AnimationController::Field& field) {
        return field.animation && field.animation->IsFinished() &&
               (field.name == SettingDataList::HIDE_ANI || field.animation->progress.alpha == 0);
    });
}

/// Returns true if a tap on `from` plays the other object's show animation.
bool ShowsOnTap(const PlayObj& from, const PlayObj& other)
{
    return std::ranges::any_of(from.hand.show_or_hide_on_click_objs, [&](const ObjectTouch::ShowOrHide& row) {
        return row.show && row.object.Peek() == &other;
    });
}

bool PassesTouchesTo(const PlayObj& from, const PlayObj& to)
{
    const auto leads_there = [&](const Weak<PlayObj>& link) { return link.Peek() == &to; };
    // Links with an animation need a skeleton on `from`. Whether that animation is playing isn't
    // tested, so the link counts even before it starts.
    return std::ranges::any_of(from.hand.objects_links, leads_there) ||
           (from.dragon_bones_obj && std::ranges::any_of(from.hand.objects_links_with_animation, leads_there,
                                                         &ObjectTouch::WhilePlaying::object));
}

Rect Screen()
{
    // The stage's origin lies inside the screen by the width of the border. With `border_x` 100
    // and `final_width` 1200, the screen spans x from -100 to 1100.
    return {-Data::border_x, -Data::border_y, double(Data::final_width), double(Data::final_height)};
}

// A lock the child can't open is disregarded while a payment is under way, because the coins or
// points that arrive may be enough to open it.
bool IsLockedForNow(const TemplatePlay& scene, const PlayObj& object)
{
    const Ref<LockController>& lock = object.lock_controller;
    return lock && lock->IsLocked() && !lock->CanBeOpened() && !IsPaying(scene);
}

/// Returns true if the game is done with the object and no tap has an effect on it any more.
bool IsUsedUp(const PlayObj& object)
{
    return object.used && (!object.IsVisible() || object.Alpha() == 0 || !object.CanBeTapped());
}

/// Returns true if one of the scene's other objects meets the condition. Those that are used up or stand
/// beside the screen don't count.
template <class Condition>
bool AnyOther(const TemplatePlay& scene, const PlayObj& object, Reach reach, Condition&& condition)
{
    const auto fits = [&](const auto& other) {
        return other.Get() != &object && condition(*other) && !IsUsedUp(*other) &&
               (reach == BY_SCROLLING || IsOnScreen(*other));
    };
    return std::ranges::any_of(scene.objects, fits) || std::ranges::any_of(scene.buttons->buttons, fits);
}

} // namespace

bool IsOnScreen(Point place)
{
    return Screen().Contains(place);
}

bool IsOnScreen(const PlayObj& object)
{
    const Rect bounds = object.BoundsIn(nullptr);
    // Empty bounds pass, so an object without a size isn't rejected here. CanBeSeen tests for a
    // picture itself.
    return bounds.IsEmpty() || bounds.Intersects(Screen()) ||
           std::ranges::any_of(object.animator->animation_list, [](const AnimationController::Field& field) {
               return field.animation && field.animation->IsPlaying() &&
                      field.animation->affect & ObjectAnimation::POSITION;
           });
}

bool CanBeSeen(const TemplatePlay& scene, const PlayObj& object, Reach reach)
{
    if (object.touch)
        return true;
    const auto shows_it = [&](const PlayObj& other) { return object.rules.IsShownByTapOn(other); };
    const auto brings_it_back = [&](const PlayObj& other) { return ShowsOnTap(other, object); };
    // A hidden object is decided here alone. Its own size, picture and place aren't looked at, but
    // the object that would show it must be within `reach`.
    if (!object.IsVisible())
        return (IsPaying(scene) && object.rules.FollowsCounters()) ||
               AnyOther(scene, object, reach, shows_it);
    const bool has_size = object.transf->scale_x != 0 && object.transf->scale_y != 0;
    const bool has_picture = object.img_res || !object.Bounds().IsEmpty();
    if (!has_size || !has_picture || (reach == ON_SCREEN && !IsOnScreen(object)))
        return false;
    return !HasVanished(object) || AnyOther(scene, object, reach, brings_it_back);
}

bool CanBeTouched(const TemplatePlay& scene, const PlayObj& object, Reach reach)
{
    // This comes before the tests for sight and locks, so a clicked card that is hidden at once
    // still counts until the scene has dealt with it.
    if (object.touch || (object.state == PlayObj::STAT_CLICKED && IsPlayedWith(object)))
        return true;
    const auto passes_on = [&](const PlayObj& other) { return PassesTouchesTo(other, object); };
    return CanBeSeen(scene, object, reach) && !IsLockedForNow(scene, object) &&
           (!object.click_through || AnyOther(scene, object, reach, passes_on));
}

bool IsPlayedWith(const PlayObj& object)
{
    return object.type == ObjectTypes::TYPE_GAMEPLAY_OBJECT || object.type == ObjectTypes::TYPE_LAYER;
}

bool CanBeWon(const TemplatePlay& scene)
{
    const auto is_done = [](const Ref<PlayObj>& object) { return object->IsDone(); };
    const auto is_kept_back = [&](const Ref<PlayObj>& object) {
        const bool is_hidden = !object->IsVisible() && object->rules.FollowsCounters();
        return IsLockedForNow(scene, *object) || (is_hidden && IsPlayedWith(*object));
    };
    // One finished object settles it, whatever else is locked. With three cards, none done and one
    // locked for now, the answer is false. Once a card is done, it is true.
    return std::ranges::any_of(scene.objects, is_done) ||
           (!scene.hides_things && std::ranges::none_of(scene.objects, is_kept_back));
}

bool IsPartMissing(const TemplatePlay& scene, const Ref<PlayObj>& part, const Ref<PlayObj>& picked)
{
    // A part that can't be seen isn't reported as missing, or the tool would wait for something
    // the child can't pick up.
    return part && !picked && CanBeSeen(scene, *part);
}

} // namespace Velm::Kivoro::SceneNeeds
