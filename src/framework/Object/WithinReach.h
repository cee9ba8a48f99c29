#pragma once

namespace Velm::Kivoro
{

class PlayObj;

/// Call every frame for an object that the child has put down somewhere. If its middle is beyond the edge of
/// the screen, where no finger could take it back, it is moved onto the screen.
void BringWithinReach(PlayObj& object);

} // namespace Velm::Kivoro
