/*
 * Builds wardrobe items from their elements, works out which locks still hold them, and links
 * items that come together. The constructor only collects ids. `CalcRelations` matches them later
 * within one category, so all of that category's items must be in `items` by then.
 */
#include "templates/Template45/PlayCategory.h"

#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "framework/CategoryPanel/ItemVideoLocks.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

// The argument, not the stored flag, decides about the price: with `item_video_locks` off, an item
// marked for a video has neither a video lock nor a price.
PlayCategoryItem::PlayCategoryItem(int index, bool video_locked, int price, const Ref<Resource>& resource,
                                   const Xml& data)
    : m_id(index)
    , m_data(data)
    , m_res(resource)
    , m_img(PictureOf(resource))
    , m_video_locked(video_locked && item_video_locks)
    , m_price(video_locked ? 0 : price)
{
    for (const Xml& setting : data.Child("settings").Children("setting")) {
        const std::string keyword = setting.Attribute("keyword");
        const std::string value = setting.Child("item").Attribute("value");
        if (keyword == "lock_with_level" && data.Child("lock_level_obj"))
            initialLevelLock = Numbers::Integer(value);
        else if (keyword == "obj_id")
            object_id = value;
        else if (keyword == "auto_add_with_item" && !value.empty())
            related_items_ids.push_back(value);
    }
}

Ref<DisplayObject> PlayCategoryItem::PictureOf(const Ref<Resource>& resource)
{
    if (Ref<DisplayObject> picture = resource ? resource->GetBitmap() : nullptr)
        return picture;
    return Symbol::Named("PlayEmptyCategoryItem").New();
}

bool PlayCategoryItem::IsLevelLocked() const
{
    // With a lock of 5, level 4 is still closed and level 5 is open. Without the setting the lock
    // stays 0.
    return SavedData::level < initialLevelLock;
}

bool PlayCategoryItem::IsUnlocked() const
{
    return !m_video_locked && !IsCoinLocked() && !(Config::level_up_enabled && IsLevelLocked());
}

void PlayCategoryItem::SetBought()
{
    m_price = 0;
    m_video_locked = false;
}

void PlayCategory::CalcRelations()
{
    // The companion names its partners, but the link is stored on the partner. An item without an
    // `object_id` matches nothing.
    for (const Ref<PlayCategoryItem>& companion : items)
        for (const std::string& id : companion->related_items_ids)
            for (const Ref<PlayCategoryItem>& item : items)
                if (item->object_id == id)
                    item->related_items.emplace_back(companion);
}

Ref<PlayCategoryItem> PlayCategory::GetItemById(int id) const
{
    const auto found = std::ranges::find_if(items, [&](const auto& item) { return item->m_id == id; });
    return found == items.end() ? nullptr : *found;
}

} // namespace Velm::Kivoro::Template45
