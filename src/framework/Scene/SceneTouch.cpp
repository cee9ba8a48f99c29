#include "framework/Scene/SceneTouch.h"

#include "data/ObjectTypes.h"
#include "framework/Locks/LockController.h"
#include "framework/ObjectKinds/PlayTool.h"
#include "framework/Scene/SceneLinks.h"
#include "framework/Scene/TemplatePlay.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double ADDRESS_DISTANCE = 10; // a tap on a web link must move less than this

/// Returns true for a card or tool that a tap would buy.
bool IsForSale(const PlayObj& object)
{
    const Ref<LockController>& lock = object.lock_controller;
    return lock && lock->IsLocked() && lock->GetLockType() == LockBase::TYPE_ITEM_LOCK;
}

/// Returns true while a finger moves the object. A finger that slides over a picture moves nothing, and one
/// that steers a runner's player may go on when the game is over.
bool IsDragged(const Ref<PlayObj>& object)
{
    const auto is = [&](const char* type) { return object->type == type; };
    return object->touch && !object->touch->HasEnded() && !object->touch->IsResting() &&
           !is(ObjectTypes::TYPE_IMAGE) && !is(ObjectTypes::TYPE_SMART_OBJECT) &&
           !is(ObjectTypes::TYPE_PLAYER);
}

} // namespace

bool SceneTouch::HasToolToPick() const
{
    Ref<PlayTool> only;
    for (const Ref<PlayObj>& object : scene.objects)
        if (const auto tool = object.As<PlayTool>(); tool && std::exchange(only, tool))
            return false;
    return only && only->auto_pick;
}

Ref<PlayObj> SceneTouch::Route(const Ref<InputPoint>& touch)
{
    Ref<PlayObj> hit = BestHit(touch);
    if (!hit)
        return PickTool(touch);
    if (!hit->can_set_touch || (scene.HasEnded() && IsForSale(*hit))) // nobody could use it any more
        return nullptr;
    hit->SetTouch(touch);
    return hit;
}

/// Tests every object, even after a full hit, because a skeleton that is a brush records the touch.
Ref<PlayObj> SceneTouch::BestHit(const Ref<InputPoint>& touch) const
{
    Ref<PlayObj> best;
    int best_score = PlayObj::TOUCH_NO;
    const auto ask = [&](const Ref<PlayObj>& object) {
        if (const int score = object->TestTouch(touch); score > best_score) {
            best_score = score;
            best = object;
        }
    };
    if (scene.state != TemplatePlay::STAT_DISAPPEARING && std::ranges::none_of(scene.objects, IsDragged))
        std::ranges::for_each(scene.buttons->buttons, ask);
    std::for_each(scene.objects.rbegin(), scene.objects.rend(), ask);
    return best;
}

/// Only a tool that has had a lock is picked.
Ref<PlayObj> SceneTouch::PickTool(const Ref<InputPoint>& touch) const
{
    if (!scene.tools_auto_picked || scene.state == TemplatePlay::STAT_DISAPPEARING)
        return nullptr;
    for (const Ref<PlayObj>& object : scene.objects) {
        const auto tool = object.As<PlayTool>();
        if (tool && !tool->touch && tool->lock_controller && !tool->lock_controller->IsLocked()) {
            tool->SnapToTouchPos(touch);
            return tool;
        }
    }
    return nullptr;
}

void SceneTouch::OpenAddressOnTap(const PlayObj& object)
{
    const Ref<InputPoint>& touch = object.touch;
    const bool is_released = touch && touch->GetState() == InputPoint::STATE_UP; // `IsUp` is true twice
    if (!object.link.empty() && is_released && touch->distance < ADDRESS_DISTANCE)
        scene.scene_links.OpenLink(object.link, object.url_in_webview);
}

} // namespace Velm::Kivoro
