#include "framework/Scene/SceneEnding.h"

#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"

#include <algorithm>

namespace Velm::Kivoro::SceneEnding
{

using namespace Runtime;

namespace
{

using Keyword = SettingDataList;

constexpr std::string_view FIELDS_NOT_WAITED_FOR[] = {Keyword::APPEAR_ANI, Keyword::IDLE_ANI,
                                                      Keyword::INTERACTIVE_ANI, Keyword::CODE_ANI};

bool ImageIsBusy(PlayObj& object)
{
    ObjectLook& look = object.look;
    if (look.playing_label.empty())
        return false;
    if (look.playing_label != Keyword::IDLE_ANI && look.FrameIsPlaying())
        return true;
    if (!object.dragon_bones_obj) {
        look.StopFrame();
        return false;
    }
    return object.dragon_bones_obj->IsPlaying() && look.playing_keyword != Keyword::IDLE_ANI &&
           IsWaitedFor(look.playing_label);
}

bool IsMoving(const Ref<AnimationController>& animator)
{
    const auto holds_the_end = [](const AnimationController::Field& field) {
        return !std::ranges::count(FIELDS_NOT_WAITED_FOR, field.name) && IsWorthWaitingFor(field.animation);
    };
    return animator && !animator->FieldIsInfinite(Keyword::APPEAR_ANI) &&
           std::ranges::any_of(animator->animation_list, holds_the_end);
}

bool IsHeardOut(const Ref<PlaySound>& sound)
{
    return sound && sound->end_check && sound->state == VelmSound::STAT_PLAYING;
}

} // namespace

bool IsBusy(PlayObj& object)
{
    return ImageIsBusy(object) || IsMoving(object.animator) || std::ranges::any_of(object.sounds, IsHeardOut);
}

bool IsWorthWaitingFor(const Ref<ObjectAnimation>& animation)
{
    return animation && animation->IsPlaying() && !animation->IsEndless();
}

bool IsOver(const PlayObj& object, std::string_view keyword)
{
    return object.animator->FieldIsCompleted(keyword) ||
           !IsWorthWaitingFor(object.animator->GetAnim(keyword));
}

bool IsWaitedFor(std::string_view animation)
{
    if (animation.size() < 4 || animation.starts_with("stand"))
        return false;
    return animation.size() == 5 || !animation.starts_with("walk"); // "walk2" is a separate animation
}

} // namespace Velm::Kivoro::SceneEnding
