#pragma once

#include "templates/Template45/PlayCategory.h"
#include "templates/Template45/PlayItem.h"

#include <functional>

namespace Velm::Kivoro
{
class TemplatePlay;
}

namespace Velm::Kivoro::Template45
{

class PlayCategories;

/// The items that stand in a wardrobe scene: how they are layered, which exclude each other, and their saved
/// record. That is JSON text with one `PlayItem::GetRecord` for each:
///
///     {"items":[{"category":2,"item_index":4,"pos_x":512.5,"pos_y":300,"depth_index":7}]}
class PlacedItems
{
public:
    static constexpr size_t MOST_ITEMS = 5000; // a limit for the memory, which no child reaches

    explicit PlacedItems(TemplatePlay& scene)
        : scene(scene)
    {
    }

    /// Returns an item that is ready for `Init` and then `Add`.
    Runtime::Ref<PlayItem> NewItem(int category, const PlayCategoryItem& entry) const;
    /// Puts the item on top or at its depth, and takes off the items that its category excludes.
    void Add(const Runtime::Ref<PlayItem>& item);
    /// Puts on an entry with the items that come with it; none of these can be swiped off. With `is_loading`
    /// the entry's own item is there at once.
    Runtime::Ref<PlayItem> PutOn(int category, const PlayCategoryItem& entry, bool is_loading);
    void BringToTop(const Runtime::Ref<PlayItem>& item);
    /// Removes an item at once, without a disappear animation.
    void Remove(Runtime::Ref<PlayItem> item);
    void RemoveIf(const std::function<bool(const PlayItem&)>& condition);
    void RemoveAll();
    /// Call every frame. Moves items that lie where no finger could take them.
    void KeepWithinReach();
    /// Shows the items as they will be saved, for a photo or a smart object.
    void BringToRest();

    /// Replaces the items by the saved ones, if the scene has a record. A broken entry is skipped.
    void Restore(const PlayCategories& panel);
    /// Writes the record into the saved data, without flushing it to the device.
    void Save();

    std::vector<Runtime::Ref<PlayItem>> items; // in the order in which they were added or brought to the top
    bool is_decorating = false;
    bool brings_to_top = false; // items are stacked in this order, not by depth, and exclude nothing
    bool can_be_swiped_off_screen = false;
    /// Pairs of categories that exclude each other, counted from 1.
    std::vector<std::pair<int, int>> exclusions;

private:
    void Insert(const Runtime::Ref<PlayItem>& item);
    void ResolveLinks();
    void RestoreItem(const Runtime::Value& record, const PlayCategories& panel);
    std::string Key() const;

    TemplatePlay& scene;
};

} // namespace Velm::Kivoro::Template45
