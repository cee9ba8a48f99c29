/*
 * Keeps the bought items of one scene as pairs of category and position number, read once on
 * construction and written back only when `SavePurchases` is called.
 */
#include "templates/Template45/PurchaseList.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Json.h"

#include <algorithm>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

// Scene 7 uses the key `_Scene_id_7_Purchased_Items`. Changing this form would cut players off
// from what they have already bought.
PurchaseList::PurchaseList(int scene_id)
    : key("_Scene_id_" + std::to_string(scene_id) + "_Purchased_Items")
{
    const std::string text = SavedData::Get(key).Text();
    if (text.empty())
        return;
    try {
        const Value record = Json::Read(text);
        // Entries that aren't maps are skipped, and the rest of the list still counts.
        for (const Value& entry : record["bought_items"].Items())
            if (entry.IsMap())
                Add(Numbers::Integer(entry["category"].ToText()),
                    Numbers::Integer(entry["item_index"].ToText()));
    } catch (const Error&) {
        ErrorLog::Trace("Template45Play::Init(data!=null, but problem with JSON parsing...) " + text,
                        ErrorLog::SCREEN);
    }
}

bool PurchaseList::Contains(int category, int item_index) const
{
    // Both numbers must match, since position numbers repeat between categories.
    return std::ranges::find(entries, Entry{category, item_index}) != entries.end();
}

void PurchaseList::SavePurchases() const
{
    Value list = Value::NewList();
    // Writes the whole list each time, replacing the former record.
    for (const Entry& entry : entries) {
        Value& written = list.Items().emplace_back(Value::NewMap());
        written.Entries().Set("category", entry.category);
        written.Entries().Set("item_index", entry.item_index);
    }
    SavedData::Set(key, R"({"bought_items":)" + Json::Write(list) + "}");
}

} // namespace Velm::Kivoro::Template45
