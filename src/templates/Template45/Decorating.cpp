/*
 * Runs the decorate mode frame by frame: it turns a request from the panel into a new copy, keeps
 * a pulled copy under its finger, and settles items that were let go. A released item is either
 * binned or kept, and kept ones that overlap the panel fly out of it. Dropping, releasing or the
 * end of the scene's touch sets `is_waiting_for_static`, which starts that last check. The list of
 * items is shared with the owner through `placed`.
 */
#include "templates/Template45/Decorating.h"

#include "templates/Template45/PlayCategories.h"

#include "runtime/base/Random.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{

constexpr double SAME_PLACE = 5; // copies that are closer than this hide each other
constexpr double NUDGE = 20;
constexpr double PUSH_SECONDS = 0.1;
constexpr double ROUNDING = 0.001; // by which an item that was pushed out may still overlap the panel

} // namespace

Decorating::Decorating(PlacedItems& placed)
    : trash_sound(Make<PlaySound>(Sound::Named("SoundTrash"), 1, true))
    , placed(placed)
{
}

void Decorating::RaiseItemUnder(const Ref<InputPoint>& touch)
{
    if (!placed.brings_to_top)
        return;
    // Goes from the back because the last item lies on top, and stops at the first hit.
    for (size_t i = placed.items.size(); i-- > 0;)
        if (const Ref<PlayItem> item = placed.items[i]; item->TestTouch(touch) != PlayObj::TOUCH_NO)
            return placed.BringToTop(item);
}

void Decorating::Update(PlayCategories& panel)
{
    // The second flag is read and cleared only if the first was set.
    if (std::exchange(panel.need_updating, false) && std::exchange(panel.should_init_playobj, false))
        AddCopy(panel);
    if (dragged)
        FollowDrag();
    if (input_pos && input_pos->HasEnded()) {
        input_pos = nullptr;
        is_waiting_for_static = true;
    }
    // `KeepOrBin` may remove the item from the list. Going backwards keeps the remaining indices
    // right, and the new `Ref` keeps the item alive meanwhile.
    for (size_t i = placed.items.size(); i-- > 0;)
        if (placed.items[i]->item_state == PlayItem::STAT_RELEASED)
            KeepOrBin(Ref(placed.items[i]));
    HideBinWhenFree();
    if (is_waiting_for_static)
        PushItemsOutOf(panel);
    placed.KeepWithinReach();
}

void Decorating::AddCopy(PlayCategories& panel)
{
    const Ref<InputPoint>& finger = panel.Finger();
    // If the finger has already gone, the copy is added as if the card had been tapped.
    const bool is_dragged = std::exchange(panel.item_dragged, false) && finger && !finger->IsGone();
    const PlayCategory& category = *panel.m_active_category;
    const Ref<PlayCategoryItem> entry = category.GetItemById(panel.GetSelectedCardIndex());
    if (!entry || !entry->m_data || placed.items.size() >= PlacedItems::MOST_ITEMS)
        return;
    const Ref<PlayItem> copy = placed.NewItem(category.m_id, *entry);
    copy->is_dragged = is_dragged;
    copy->Init(entry->m_data);
    if (is_dragged) {
        if (dragged)
            Drop(); // a second finger has pulled out another one
        dragged = copy;
        dragging = finger;
    } else {
        NudgeOffOtherCopies(*copy);
    }
    // The copy joins the list only now; earlier, `NudgeOffOtherCopies` would have compared it with
    // itself.
    placed.Add(copy);
}

void Decorating::NudgeOffOtherCopies(PlayItem& copy) const
{
    for (const Ref<PlayItem>& other : placed.items) {
        if (other->img_res != copy.img_res || (other->Place() - copy.Place()).Length() >= SAME_PLACE)
            continue;
        const double angle = Random::Next() * 2 * PI;
        // The place is changed within the loop, so later items are compared with the nudged one. A
        // step of 20 clears the limit of 5 around the copy that caused it.
        copy.MoveTo(copy.Place() + Point{std::cos(angle), std::sin(angle)} * NUDGE);
    }
}

void Decorating::FollowDrag()
{
    dragged->MoveTo(dragging->Position());
    if (dragging->HasEnded())
        Drop();
}

void Decorating::Drop()
{
    const Ref<PlayItem> item = std::exchange(dragged, nullptr);
    dragging = nullptr;
    is_waiting_for_static = true;
    // A copy that never got into the scene keeps its state, and makes no sound.
    if (item->item_state != PlayItem::STAT_DRAGGED_INTO_SCENE)
        return;
    item->PlayAppearSound();
    item->item_state = PlayItem::STAT_STATIC;
}

void Decorating::KeepOrBin(const Ref<PlayItem>& item)
{
    // Without this the item would be handled as released again in the next frame.
    item->item_state = PlayItem::STAT_STATIC;
    is_waiting_for_static = true;
    if (!trash)
        return;
    // Touching the bin's box isn't enough: the item must have been carried, and its own place must
    // lie below the bin's top edge.
    if (item->WasCarried() && trash->HitsBox(*item) &&
        item->Place().y > trash->BoundsIn(trash->Parent().Get()).Top()) {
        placed.Remove(item);
        trash_sound->Play();
    }
}

/// It stays until no finger holds a thing any more.
void Decorating::HideBinWhenFree()
{
    const auto is_held = [](const auto& item) { return item->touch && !item->touch->HasEnded(); };
    const bool was_needed = std::exchange(bin_is_needed, std::ranges::any_of(placed.items, is_held));
    // The bin leaves only in the frame in which the last held item is let go, not in every free
    // frame.
    if (trash && was_needed && !bin_is_needed)
        trash->AnimateOut();
}

void Decorating::PushItemsOutOf(const PlayCategories& panel)
{
    // Cleared first and set again below if an item is held or still moving, so the check is
    // repeated until all of them have been looked at while at rest.
    is_waiting_for_static = false;
    for (const Ref<PlayItem>& item : placed.items) {
        const Point size = {item->Width(), item->Height()};
        if (item->item_state != PlayItem::STAT_STATIC || item->touch) {
            is_waiting_for_static = true;
        } else if (panel.layout.IsWithinContainerAABB(item->Place(), size)) {
            const Point outside = panel.layout.FindClosestPointTowardsCenter(item->Place(), size);
            // An item already pushed to the edge may still count as inside through rounding, and
            // would otherwise be sent flying again.
            if ((outside - item->Place()).Length() > ROUNDING)
                item->FlyTo(outside, PUSH_SECONDS);
        }
    }
}

} // namespace Velm::Kivoro::Template45
