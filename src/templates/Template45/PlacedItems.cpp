/*
 * Keeps the list of items that stand in a wardrobe scene in step with the scene's own object list,
 * and converts it to and from a saved JSON record. Additions pass through Insert, which layers the
 * item and applies the exclusions, and are followed by ResolveLinks; removals pass through Remove.
 * Save writes the items in list order, and Restore inserts them in that same order, so the
 * stacking survives.
 */
#include "templates/Template45/PlacedItems.h"

#include "core/Debugging/CrashReporter.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/WithinReach.h"
#include "templates/Template45/PlayCategories.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Json.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{

/// Throws if the record has no finite number of that name.
double NumberIn(const Value& record, const char* name)
{
    // A number that was stored as text is still accepted, through the number that the text begins
    // with.
    const double number = record[name].Real(Numbers::LeadingReal(record[name].Text()));
    if (!std::isfinite(number))
        throw Error(std::string("no number in \"") + name + "\"");
    return number;
}

int ClampToValidDataRange(double index, size_t count)
{
    // The clamping is done in double, before the cast, because casting a double beyond the range
    // of int is undefined. With a count of 5, an index of 9 gives 4 and -3 gives 0. A count of 0
    // also gives 0, so the caller must still check what it finds there.
    return int(std::max(0.0, std::min(index, double(count) - 1)));
}

} // namespace

// Adding and removing

Ref<PlayItem> PlacedItems::NewItem(int category, const PlayCategoryItem& entry) const
{
    auto item = Make<PlayItem>(category, entry.m_id, is_decorating);
    item->can_be_swiped_off_screen = can_be_swiped_off_screen;
    return item;
}

void PlacedItems::Add(const Ref<PlayItem>& item)
{
    Insert(item);
    ResolveLinks();
}

void PlacedItems::Insert(const Ref<PlayItem>& item)
{
    if (brings_to_top) {
        scene.Append(item);
    } else {
        scene.AddNewChild(item);
        // Exclusions count categories from 1, the item from 0. With the pair (2, 5), an item of
        // index 1 removes the items of index 4. The new item joins the list after this loop, so it
        // can't remove itself.
        const int own = item->m_categ_index + 1;
        for (const auto& [first, second] : exclusions)
            if (own == first || own == second)
                RemoveIf([excluded = own == first ? second : first](const PlayItem& other) {
                    return other.m_categ_index + 1 == excluded;
                });
    }
    items.push_back(item);
}

void PlacedItems::ResolveLinks()
{
    // Kept apart from Insert so that Restore can link once, after the last item is in.
    if (!brings_to_top)
        scene.SetObjectsLinks(scene.objects);
}

Ref<PlayItem> PlacedItems::PutOn(int category, const PlayCategoryItem& entry, bool is_loading)
{
    const auto put_on = [&](const PlayCategoryItem& part, bool is_there_at_once) {
        Ref<PlayItem> item = NewItem(category, part);
        item->is_loading = is_there_at_once;
        // An item that belongs to a set must not leave it alone, so the whole set loses the
        // permission that NewItem gave.
        item->can_be_swiped_off_screen &= entry.related_items.empty();
        item->Init(part.m_data);
        Add(item);
        return item;
    };
    Ref<PlayItem> item = put_on(entry, is_loading);
    for (const Weak<PlayCategoryItem>& related : entry.related_items)
        put_on(*related.Lock(), false);
    return item;
}

void PlacedItems::BringToTop(const Ref<PlayItem>& item)
{
    std::erase(scene.objects, Ref<PlayObj>(item));
    scene.Append(item);
    std::erase(items, item); // the saved order must be the one that the child sees
    items.push_back(item);
}

// NOLINTNEXTLINE(performance-unnecessary-value-param): the caller's pointer may lie in the list
void PlacedItems::Remove(Ref<PlayItem> item)
{
    item->WillBeRemoved();
    item->RemoveFromParent();
    std::erase(scene.objects, Ref<PlayObj>(item));
    std::erase(items, item);
}

void PlacedItems::RemoveIf(const std::function<bool(const PlayItem&)>& condition)
{
    // Runs backwards because Remove erases from this list: just the items behind the current one
    // move up, and they have been checked already.
    for (size_t i = items.size(); i-- > 0;)
        if (condition(*items[i]))
            Remove(items[i]);
}

void PlacedItems::RemoveAll()
{
    RemoveIf([](const PlayItem&) { return true; });
}

void PlacedItems::KeepWithinReach()
{
    // An item that is held by a finger or is not static is left alone, or it would be pulled away
    // in the middle of its movement.
    for (const Ref<PlayItem>& item : items)
        if (item->item_state == PlayItem::STAT_STATIC && !item->touch)
            BringWithinReach(*item, scene);
}

void PlacedItems::BringToRest()
{
    RemoveIf([](const PlayItem& item) { return item.IsSwipedOff(); });
    for (const Ref<PlayItem>& item : items)
        item->ComeToRest();
}

// The saved record

std::string PlacedItems::Key() const
{
    return "_Scene_id_" + std::to_string(scene.template_data->scene_id) + "_Used_Items";
}

void PlacedItems::Restore(const PlayCategories& panel)
{
    const std::string text = SavedData::Get(Key()).Text();
    if (text.empty())
        return;
    // Done before the text is parsed, so an unreadable record leaves the scene without items.
    RemoveAll();
    const std::string mode = is_decorating ? " mode: decorate" : " mode: dress-up";
    Value saved;
    try {
        saved = Json::Read(text);
    } catch (const Error& error) {
        ErrorLog::Trace("Template45Play::InitSettings() error initialising JSON data. " + error.Message() +
                        mode + " save_progress: 1 key: " + Key() + " data: " + text);
        return CrashReporter::Report(error);
    }

    const Value::List& records = std::as_const(saved)["items"].Items();
    for (size_t i = 0; i < std::min(records.size(), MOST_ITEMS); i++) {
        // Caught for each record, so that one broken entry doesn't cost the child the others.
        try {
            RestoreItem(records[i], panel);
        } catch (const Error& error) {
            ErrorLog::Trace("Template45 saved data: " + text);
            ErrorLog::Trace("Template45Play::InitSettings() error loading item information from saved data." +
                            error.Message() + mode + " record: " + Json::Write(records[i]));
            CrashReporter::Report(error);
        }
    }
    ResolveLinks();
}

void PlacedItems::RestoreItem(const Value& record, const PlayCategories& panel)
{
    const Ref<PlayCategory> category =
        panel.GetCategory(ClampToValidDataRange(NumberIn(record, "category"), panel.m_categories.size()));
    if (!category)
        throw Error("the scene has no category");
    // All required numbers are read before the item is made, so a record that throws leaves
    // nothing half-built in the scene.
    const double number = NumberIn(record, "item_index");
    const Point place = {NumberIn(record, "pos_x"), NumberIn(record, "pos_y")};
    Ref<PlayCategoryItem> entry = category->GetItemById(Numbers::ToInt(number));
    // An id that is unknown or has no data falls back to the nearest valid number: with 12 items,
    // 40 becomes 11, which is again looked up as an id.
    if (!entry || !entry->m_data)
        entry = category->GetItemById(ClampToValidDataRange(number, category->items.size()));
    if (!entry)
        return;

    const Ref<PlayItem> item = NewItem(category->m_id, *entry);
    item->is_loading = true;
    item->Init(entry->m_data);
    item->MoveTo(place);
    if (brings_to_top)
        item->depth_index = Numbers::ToInt(record["depth_index"].Real(item->depth_index));
    Insert(item);
}

void PlacedItems::Save()
{
    Value records = Value::NewList();
    for (size_t i = 0; i < items.size(); i++) {
        if (brings_to_top)
            items[i]->depth_index = int(i);
        const Value record = items[i]->GetRecord();
        // JSON has no notation for NaN or infinity, so such an item is logged and left out instead
        // of spoiling the whole record.
        if (!std::isfinite(record["pos_x"].Real()) || !std::isfinite(record["pos_y"].Real()))
            ErrorLog::Trace(
                "Template45Play::SavePlayerData() JSON Validate ERROR. Couldn't parse value before "
                "saving into SavedData. msg:the position is no number<value>" +
                Json::Write(record) + "</value>");
        else if (!items[i]->IsSwipedOff())
            records.Items().push_back(record);
    }
    SavedData::Set(Key(), R"({"items":)" + Json::Write(records) + "}");
}

} // namespace Velm::Kivoro::Template45
