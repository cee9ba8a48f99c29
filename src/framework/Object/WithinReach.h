#pragma once

namespace Velm::Kivoro
{

class PlayObj;

/// Call every frame for an object that the child has put down somewhere. If it lies so far beyond the edge of
/// the screen that no finger could take it back, its middle is moved onto the screen.
void BringWithinReach(PlayObj& object);

} // namespace Velm::Kivoro
