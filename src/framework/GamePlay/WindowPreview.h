#pragma once

#include "runtime/base/Ref.h"

namespace Velm
{
class InputPoint;
}

namespace Velm::Kivoro
{

class GamePlay;

namespace SceneTesting
{
class PreviewControl;
}

/// The game window's share in the preview of recorded touches: it hosts the tester's panel. Nothing happens
/// until the debug console turns preview mode on.
class WindowPreview
{
public:
    /// Makes the panel when it is first needed, puts it into this window and updates it.
    static void Update(GamePlay& window, double dt);
    /// Returns true when the panel takes the touch.
    static bool CheckTouch(GamePlay& window, const Runtime::Ref<InputPoint>& touch);
    /// Ends the preview. A recorded player's saved data stays in use until the window is destroyed.
    static void End(GamePlay& window);

    static Runtime::Ref<SceneTesting::PreviewControl> test_preview_control; // kept for the whole run
};

} // namespace Velm::Kivoro
