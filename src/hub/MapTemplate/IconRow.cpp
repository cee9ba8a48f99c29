/*
 * Keeps ten slots moving together as one endless line of icons. Init gives the accepted icons
 * consecutive ids, which IconAfter uses to step around the list. A scroll shifts all slots by the
 * same step, and ManageSlots then brings a slot over from the far end if one end has come too
 * close to the screen. The searches share NearestSlot and differ only in their test.
 */
#include "hub/MapTemplate/IconRow.h"

#include "core/Storage/Data.h"

#include <algorithm>
#include <cmath>

namespace Velm::Bumbleglen
{

using namespace Runtime;

void IconRow::Init(const Value& entries, Container& layer)
{
    for (const Value& entry : entries.Items()) {
        const auto icon = Make<PlayIcon>(entry);
        if (!icon->IsValid())
            continue;
        // Skipped entries leave no gap in the ids, so IconAfter can use them as indices.
        icon->id = int(icon_list.size());
        icon_list.push_back(icon);
    }
    if (icon_list.empty())
        return;
    for (int i = 0; i < SLOT_COUNT; i++) {
        const Slot slot = slot_list.emplace_back(Make<PlayIconSlot>(i));
        layer.Add(slot);
        // Slot 0 starts at 582 + 475 = 1057 and slot 9 at 5332, all to the right of the snap
        // point.
        slot->MoveTo(SLOT_SNAP_POINT + (i + 1) * SLOT_DISTANCE);
        slot->SetIcon(icon_list[i % icon_list.size()]);
    }
    // One call moves at most one slot. The first puts slot 9 with the last icon at 582, then slots
    // 8, 7 and 6 go to 107, -368 and -843, which is far enough out on the left.
    for (int i = 0; i < SLOT_COUNT; i++)
        ManageSlots();
}

void IconRow::Scroll(double step)
{
    for (const Slot& slot : slot_list)
        slot->UpdatePosition(step);
    ManageSlots();
}

void IconRow::ManageSlots()
{
    // Without slots, minmax_element returns end iterators, which must not be dereferenced.
    if (slot_list.empty())
        return;
    const auto [leftmost, rightmost] = std::minmax_element(
        slot_list.begin(), slot_list.end(), [](const Slot& a, const Slot& b) { return a->X() < b->X(); });
    // The ring is much longer than the screen is wide, so it never falls short at both ends.
    if ((*leftmost)->X() > -SLOT_DISTANCE)
        Recycle(**leftmost, -1);
    else if ((*rightmost)->X() < Data::default_width + SLOT_DISTANCE)
        Recycle(**rightmost, 1);
}

void IconRow::Recycle(const PlayIconSlot& end, int direction)
{
    // Ids follow the order on the screen, so the slot before the leftmost one is the rightmost: (0
    // - 1 + 10) % 10 = 9.
    const Slot& slot = slot_list[(end.id + direction + SLOT_COUNT) % SLOT_COUNT];
    slot->MoveTo(end.X() + direction * SLOT_DISTANCE);
    slot->SetIcon(IconAfter(*end.icon, direction));
}

template <class Test>
IconRow::Slot IconRow::NearestSlot(Test&& counts) const
{
    Slot nearest;
    for (const Slot& slot : slot_list)
        if (counts(slot) && (!nearest || std::abs(Offset(slot)) < std::abs(Offset(nearest))))
            nearest = slot;
    return nearest;
}

IconRow::Slot IconRow::GetNearBySlot() const
{
    return NearestSlot([](const Slot& slot) { return std::abs(Offset(slot)) < SNAPPING_MIN_DISTANCE; });
}

IconRow::Slot IconRow::NearestSlotFromLeft() const
{
    // A positive offset means that the slot must move right, so it is left of the snap point.
    return NearestSlot([](const Slot& slot) { return Offset(slot) > 0; });
}

IconRow::Slot IconRow::NearestSlotFromRight() const
{
    return NearestSlot([](const Slot& slot) { return Offset(slot) < 0; });
}

IconRow::Slot IconRow::NearestSlotOf(const std::string& keyword) const
{
    return NearestSlot([&](const Slot& slot) { return slot->icon->keyword == keyword; });
}

Ref<PlayIcon> IconRow::FindIcon(const std::string& keyword) const
{
    for (const Ref<PlayIcon>& icon : icon_list)
        if (icon->keyword == keyword)
            return icon;
    return nullptr;
}

Ref<PlayIcon> IconRow::IconAfter(const PlayIcon& icon, int steps) const
{
    // Adding the count keeps a step back from going negative: with five icons, (0 - 1 + 5) % 5 =
    // 4. The list must not be empty, and steps must not be below minus the count.
    const int count = int(icon_list.size());
    return icon_list[(icon.id + steps + count) % count];
}

} // namespace Velm::Bumbleglen
