#pragma once

#include "framework/ObjectKinds/PlaySmartObj.h"

namespace Velm::Kivoro
{

/// Draws a scene's objects into its smart objects (see `PlaySmartObj`) and saves the pictures on the device.
/// A failure to save is logged, and the scene ends normally.
class SmartObjectGenerator
{
public:
    static constexpr int MAX_SIZE = 4096; // pixels; larger pictures are scaled down

    /// Draws and saves every smart object in `objects`. Each receives the objects that name its id. If there
    /// is only one, it also receives those with `should_draw_into_smart`.
    static void GenerateN(const std::vector<Runtime::Ref<PlayObj>>& objects);
    /// Returns true if one of the smart objects in `objects` shows a drawing, of this visit or an earlier
    /// one.
    static bool HasDrawing(const std::vector<Runtime::Ref<PlayObj>>& objects);
    /// Draws `objects` in the given order, at their positions relative to `smart`. All must have the same
    /// parent.
    static void GenerateFromSorted(PlaySmartObj& smart, const std::vector<Runtime::Ref<PlayObj>>& objects);
    /// Saves the pictures as PNG files. A picture's centre is saved only if its file was written, so the two
    /// always match.
    static void SaveToFile(const std::vector<Runtime::Ref<PlaySmartObj>>& smart_objects);
};

} // namespace Velm::Kivoro
