#pragma once

#include "hub/MapTemplate/PlayIcon.h"
#include "hub/MapTemplate/PlayIconSlot.h"

#include <vector>

namespace Velm::Bumbleglen
{

/// The endless row of a map's icons. Its ten slots form a ring: a slot that isn't needed at one end moves to
/// the other and shows the next icon there. If there are fewer icons than slots, icons repeat.
class IconRow
{
public:
    using Slot = Runtime::Ref<PlayIconSlot>;

    static constexpr int SLOT_COUNT = 10;
    static constexpr double SLOT_DISTANCE = 475;
    static constexpr double SLOT_SNAP_POINT = 582; // where an icon comes to rest, beside the character
    static constexpr double SNAPPING_MIN_DISTANCE = 100;

    /// Adds the valid icons to a layer, with the last one at the snap point. Without icons there are no
    /// slots.
    void Init(const Runtime::Value& entries, Runtime::Container& layer);
    void Scroll(double step);

    /// How far the row has to move to bring a slot to the snap point.
    static double Offset(const Slot& slot) { return SLOT_SNAP_POINT - slot->X(); }
    // These return null if no slot matches. A slot exactly at the snap point is neither left nor right of it.
    Slot GetNearBySlot() const;
    Slot NearestSlotFromLeft() const;
    Slot NearestSlotFromRight() const;
    Slot NearestSlotOf(const std::string& keyword) const;
    Runtime::Ref<PlayIcon> FindIcon(const std::string& keyword) const;
    Runtime::Ref<PlayIcon> IconAfter(const PlayIcon& icon, int steps = 1) const;

    std::vector<Runtime::Ref<PlayIcon>> icon_list;
    std::vector<Slot> slot_list; // indexed by slot id

private:
    void ManageSlots();
    void Recycle(const PlayIconSlot& end, int direction);
    template <class Test>
    Slot NearestSlot(Test&& counts) const;
};

} // namespace Velm::Bumbleglen
