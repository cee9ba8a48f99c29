#pragma once

namespace Velm::Kivoro
{

class PlayObj;

/// Makes an object play its click sound, effect and animation when the finger lands, and not when it is
/// lifted. Call it after the object's `Init`. It is for objects that may be gone before the release.
void MapClickEffectsToTouchStart(PlayObj& object);

} // namespace Velm::Kivoro
