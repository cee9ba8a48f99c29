#pragma once

namespace Velm::Kivoro
{

class PlayObj;
class TemplatePlay;

/// Call every frame for an object that the child has put down somewhere in the scene. If no finger could take
/// it back there, it moves: onto the screen from beyond the edge, and out from beneath a button.
void BringWithinReach(PlayObj& object, const TemplatePlay& scene);

} // namespace Velm::Kivoro
