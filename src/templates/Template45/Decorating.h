#pragma once

#include "templates/Template45/PlacedItems.h"
#include "templates/Template45/TrashBinPlay.h"

namespace Velm::Kivoro::Template45
{

/// The decorate mode of the wardrobe scene: it adds copies of items, throws away those that are dropped into
/// the bin, and pushes out those that lie under the panel.
class Decorating
{
public:
    explicit Decorating(PlacedItems& placed);

    /// In bring-to-top mode, raises the topmost item under the touch.
    void RaiseItemUnder(const Runtime::Ref<InputPoint>& touch);
    /// Carries out the panel's request and follows the finger. Call it after the panel's `Update`.
    void Update(PlayCategories& panel);

    Runtime::Ref<TrashBinPlay> trash; // may be null
    const Runtime::Ref<PlaySound> trash_sound;
    Runtime::Ref<InputPoint> input_pos; // the scene's last touch, until it is released

private:
    void AddCopy(PlayCategories& panel);
    void NudgeOffOtherCopies(PlayItem& copy) const;
    void FollowDrag();
    void Drop();
    void KeepOrBin(const Runtime::Ref<PlayItem>& item);
    void HideBinWhenFree();
    void PushItemsOutOf(const PlayCategories& panel);

    PlacedItems& placed;
    Runtime::Ref<PlayItem> dragged;    // the copy that is being pulled out of the panel
    Runtime::Ref<InputPoint> dragging; // the finger that pulls it
    bool bin_is_needed = false;        // a finger holds a thing
    /// While it is true, items are pushed out of the panel. It starts true because a restored item may lie
    /// there: the scene was left while it was held, or the screen has another shape now.
    bool is_waiting_for_static = true;
};

} // namespace Velm::Kivoro::Template45
