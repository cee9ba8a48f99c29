#pragma once

#include <string>
#include <vector>

namespace Velm::Kivoro::Template45
{

/// The items of one wardrobe scene that the player has bought. They are saved as JSON text:
///
///     {"bought_items":[{"category":1,"item_index":4}]}
class PurchaseList
{
public:
    /// Reads the scene's record. A record that can't be parsed counts as empty.
    explicit PurchaseList(int scene_id);

    bool Contains(int category, int item_index) const;
    void Add(int category, int item_index) { entries.push_back({category, item_index}); }
    /// Writes the record into the saved data, without flushing it to the device.
    void SavePurchases() const;

private:
    struct Entry
    {
        int category;
        int item_index; // the item's position number
        bool operator==(const Entry&) const = default;
    };

    const std::string key;
    std::vector<Entry> entries;
};

} // namespace Velm::Kivoro::Template45
