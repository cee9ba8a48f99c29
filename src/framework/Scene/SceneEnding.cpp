/*
 * Tells animations that end by themselves from idling and endless ones, by their state or by their
 * name.
 */
#include "framework/Scene/SceneEnding.h"

namespace Velm::Kivoro::SceneEnding
{

using namespace Runtime;

bool IsWorthWaitingFor(const Ref<ObjectAnimation>& animation)
{
    return animation && animation->IsPlaying() && !animation->IsEndless();
}

// The object must have an animator.
bool IsOver(const PlayObj& object, std::string_view keyword)
{
    return object.animator->FieldIsCompleted(keyword) ||
           !IsWorthWaitingFor(object.animator->GetAnim(keyword));
}

bool IsWaitedFor(std::string_view animation)
{
    if (animation.size() < 4 || animation.starts_with("stand"))
        return false;
    // "jump" and "walk2" are waited for; "walk" and "walk_left" are not, nor is "run", which is
    // too short.
    return animation.size() == 5 || !animation.starts_with("walk"); // "walk2" is a separate animation
}

} // namespace Velm::Kivoro::SceneEnding
