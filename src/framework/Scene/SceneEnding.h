#pragma once

#include "framework/Object/PlayObj.h"

/// Decides which animations are worth waiting for. What a scene waits for at its end is in `Farewell`.
namespace Velm::Kivoro::SceneEnding
{

/// Returns true if the scene should wait for this skeleton animation to end. It doesn't wait for standing or
/// walking.
bool IsWaitedFor(std::string_view animation);

/// Returns true for an animation that is playing and will end by itself; false for null.
bool IsWorthWaitingFor(const Runtime::Ref<ObjectAnimation>& animation);

/// Returns true if the object's animation for `keyword` has run to its end. One that is missing, stopped or
/// endless counts as over too, so a game can wait for this without getting stuck.
bool IsOver(const PlayObj& object, std::string_view keyword);

} // namespace Velm::Kivoro::SceneEnding
