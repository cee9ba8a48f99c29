#pragma once

#include "framework/Object/PlayObj.h"

/// What a scene that disappears still waits for.
namespace Velm::Kivoro::SceneEnding
{

/// An animation that is no mere idling plays, or a sound with an end check. A vector clip that only idles is
/// stopped by the question.
bool IsBusy(PlayObj& object);

/// Whether the end of a skeleton's animation is worth waiting for: standing and walking are not.
bool IsWaitedFor(std::string_view animation);

/// Returns true for an animation that is playing and will end by itself; false for null.
bool IsWorthWaitingFor(const Runtime::Ref<ObjectAnimation>& animation);

} // namespace Velm::Kivoro::SceneEnding
