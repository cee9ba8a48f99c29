#pragma once

#include "framework/ObjectKinds/PlaySmartObj.h"

namespace Velm::Kivoro
{

/// Draws a scene's objects into its smart objects, and keeps the pictures on the device. What fails is
/// logged; the scene ends as it would have.
class SmartObjectGenerator
{
public:
    static constexpr int MAX_SIZE = 4096; // pixels; what is larger is drawn smaller

    /// Each smart object among them takes those that name it, and the only one also those that are flagged.
    static void GenerateN(const std::vector<Runtime::Ref<PlayObj>>& objects);
    /// In this order, as they stand around the smart object in their common container.
    static void GenerateFromSorted(PlaySmartObj& smart, const std::vector<Runtime::Ref<PlayObj>>& objects);
    /// A picture's centre is saved only with its file, so that the two always belong together.
    static void SaveToFile(const std::vector<Runtime::Ref<PlaySmartObj>>& smart_objects);
};

} // namespace Velm::Kivoro
