#include "framework/Scene/SceneNeeds.h"

#include "core/Storage/Data.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GuiCoins/GuiCoins.h"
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

} // namespace

bool CanBeSeen(const TemplatePlay& scene, const PlayObj& object)
{
    if (!object.IsVisible())
        return (IsPaying(scene) && object.rules.FollowsCounters()) ||
               AnyTappable(scene, [&](const PlayObj& other) { return object.rules.IsShownByTapOn(other); });
    return !HasVanished(object) ||
           AnyTappable(scene, [&](const PlayObj& other) { return ShowsOnTap(other, object); });
}

bool CanBeTouched(const TemplatePlay& scene, const PlayObj& object)
{
    if (object.touch || object.state == PlayObj::STAT_CLICKED)
        return true;
    return CanBeSeen(scene, object) &&
           (!object.click_through ||
            AnyTappable(scene, [&](const PlayObj& other) { return PassesTouchesTo(other, object); }));
}

bool IsPartMissing(const TemplatePlay& scene, const Ref<PlayObj>& part, const Ref<PlayObj>& picked)
{
    return part && !picked && CanBeSeen(scene, *part);
}

bool IsBeyondScreen(const PlayObj& object)
{
    const Ref<ObjectAnimation> idle = object.animator->GetAnim(SettingDataList::IDLE_ANI);
    if (idle && (idle->affect & ObjectAnimation::POSITION))
        return false;
    const TouchTransform& rest = *object.transf; // an appear animation may have shrunk it to nothing
    const Rect box = Matrix()
                         .Scale(rest.scale_x, rest.scale_y)
                         .Rotate(ToRadians(rest.rotation))
                         .Translate(rest.pos_x, rest.pos_y)
                         .Apply(object.Bounds());
    return box.Right() <= Data::min_x_border || box.Left() >= Data::max_x_border ||
           box.Bottom() <= Data::min_y_border || box.Top() >= Data::max_y_border;
}

} // namespace Velm::Kivoro::SceneNeeds
