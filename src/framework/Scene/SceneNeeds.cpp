#include "framework/Scene/SceneNeeds.h"

#include "core/Storage/Data.h"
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
    return scene.HasPostedRewards() || (scene.gui_coins && !scene.gui_coins->CoinsAnimationFinished()) ||
           !GuiStatusBar::status_icons.empty();
}

template <class Condition>
bool AnyTappable(const TemplatePlay& scene, Condition&& condition)
{
    const auto fits = [&](const auto& other) {
        return !other->click_through && other->hand.IsShown() && condition(*other);
    };
    return std::ranges::any_of(scene.objects, fits) || std::ranges::any_of(scene.buttons->buttons, fits);
}

/// Returns true if an animation that has ended keeps the object out of sight.
bool HasVanished(const PlayObj& object)
{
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
    return std::ranges::any_of(from.hand.objects_links,
                               [&](const Weak<PlayObj>& link) { return link.Peek() == &to; });
}

Rect Screen()
{
    return {-Data::border_x, -Data::border_y, double(Data::final_width), double(Data::final_height)};
}

bool IsLockedForNow(const TemplatePlay& scene, const PlayObj& object)
{
    const Ref<LockController>& lock = object.lock_controller;
    return lock && lock->IsLocked() && !lock->CanBeOpened() && !IsPaying(scene);
}

} // namespace

bool IsOnScreen(Point place)
{
    return Screen().Contains(place);
}

bool IsOnScreen(const PlayObj& object)
{
    const Rect bounds = object.BoundsIn(nullptr);
    return bounds.IsEmpty() || bounds.Intersects(Screen()) ||
           std::ranges::any_of(object.animator->animation_list, [](const AnimationController::Field& field) {
               return field.animation && field.animation->IsPlaying() &&
                      field.animation->affect & ObjectAnimation::POSITION;
           });
}

bool CanBeSeen(const TemplatePlay& scene, const PlayObj& object, Reach reach)
{
    if (!object.IsVisible())
        return (IsPaying(scene) && object.rules.FollowsCounters()) ||
               AnyTappable(scene, [&](const PlayObj& other) { return object.rules.IsShownByTapOn(other); });
    const bool has_size = object.transf->scale_x != 0 && object.transf->scale_y != 0;
    if (!has_size || (reach == ON_SCREEN && !IsOnScreen(object)))
        return false;
    return !HasVanished(object) ||
           AnyTappable(scene, [&](const PlayObj& other) { return ShowsOnTap(other, object); });
}

bool CanBeTouched(const TemplatePlay& scene, const PlayObj& object, Reach reach)
{
    if (object.touch || object.state == PlayObj::STAT_CLICKED)
        return true;
    return CanBeSeen(scene, object, reach) && !IsLockedForNow(scene, object) &&
           (!object.click_through ||
            AnyTappable(scene, [&](const PlayObj& other) { return PassesTouchesTo(other, object); }));
}

bool IsPartMissing(const TemplatePlay& scene, const Ref<PlayObj>& part, const Ref<PlayObj>& picked)
{
    return part && !picked && CanBeSeen(scene, *part);
}

} // namespace Velm::Kivoro::SceneNeeds
