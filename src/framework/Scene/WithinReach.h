#pragma once

namespace Velm::Kivoro
{

class PlayObj;
class TemplatePlay;

/// Call every frame for an object that the child has put down somewhere. If it lies so far beyond the edge of
/// the screen that no finger could take it back, its middle is moved onto the screen.
void BringWithinReach(PlayObj& object);
/// Call every frame for such an object. If its middle lies beneath a button, it slides out.
void SlideOutOfButtons(PlayObj& object, const TemplatePlay& scene);

} // namespace Velm::Kivoro
