#pragma once

namespace Velm::Kivoro
{

class PlayObj;

/// Moves each of two objects to the other's resting position. They may be the same object.
void TradePlaces(PlayObj& first, PlayObj& second);

} // namespace Velm::Kivoro
