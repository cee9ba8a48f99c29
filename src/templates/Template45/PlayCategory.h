#pragma once

#include "data/Resources/Resource.h"

#include "runtime/data/Xml.h"

namespace Velm::Kivoro::Template45
{

/// One item of a wardrobe: its card's picture, its element, its locks, and the items that come with it.
class PlayCategoryItem : public Runtime::Object
{
public:
    static constexpr int REMOVE_CARD = -2; // the position number of the card that takes items off

    /// An item that is to be locked with a video has no price.
    PlayCategoryItem(int index, bool video_locked, int price,
                     const Runtime::Ref<Resource>& resource = nullptr, const Runtime::Xml& data = {});

    /// Returns a new display of the resource, or of the empty card if there is nothing to show.
    static Runtime::Ref<Runtime::DisplayObject> PictureOf(const Runtime::Ref<Resource>& resource);

    int GetPrice() const { return m_price; }
    bool LockedWithVideo() const { return m_video_locked; }
    bool IsCoinLocked() const { return m_price != 0; }
    bool IsLevelLocked() const;
    /// Returns true if nothing locks it. A level lock counts only in a branch that has levels, since no card
    /// shows one otherwise.
    bool IsUnlocked() const;
    /// Removes the price and the video lock. A level lock stays.
    void SetBought();
    /// An item that comes with another one has no card of its own.
    bool HasCard() const { return related_items_ids.empty(); }

    const int m_id; // its position number in its category
    const Runtime::Xml m_data;
    const Runtime::Ref<Resource> m_res;
    const Runtime::Ref<Runtime::DisplayObject> m_img;
    std::optional<std::string> object_id;
    std::vector<std::string> related_items_ids;                 // of the items that it comes with
    std::vector<Runtime::Weak<PlayCategoryItem>> related_items; // the items that come with it

private:
    bool m_video_locked;
    int m_price;
    int initialLevelLock = 0; // the level from which it is open
};

/// One category of a wardrobe.
class PlayCategory : public Runtime::Object
{
public:
    /// Fills each item's `related_items`. Call it once.
    void CalcRelations();
    /// Returns the first item with this position number, or null.
    Runtime::Ref<PlayCategoryItem> GetItemById(int id) const;

    int m_id = 0;
    Runtime::Ref<Resource> m_img; // its icon
    std::vector<Runtime::Ref<PlayCategoryItem>> items;
};

} // namespace Velm::Kivoro::Template45
