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
    /// Draws and saves them unless the child has made nothing in this visit (`has_work` is false) and an
    /// earlier visit has drawn something, which an empty page must not replace.
    static void GenerateIfWorked(const std::vector<Runtime::Ref<PlayObj>>& objects, bool has_work);
    /// Draws `objects` in the given order, at their positions relative to `smart`. All must have the same
    /// parent.
    static void GenerateFromSorted(PlaySmartObj& smart, const std::vector<Runtime::Ref<PlayObj>>& objects);
    /// Saves the pictures as PNG files. A picture's centre is saved only if its file was written, so the two
    /// always match.
    static void SaveToFile(const std::vector<Runtime::Ref<PlaySmartObj>>& smart_objects);
};

} // namespace Velm::Kivoro
