/*
 * Keeps the registry of status bars and rebuilds the two choice lists from it. Adding, removing
 * and resetting go through `RefreshID`, which refills both lists; the setters change a bar without
 * doing so. All state is in the static `registry`, so an instance must be made before the lists
 * can be filled.
 */
#include "builder/Editor/EditorGuiStatusBars.h"

#include "builder/Editor/SettingChoices.h"
#include "core/Configuration/Translations.h"
#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Builder
{

using namespace Runtime;

namespace
{

Value Titles()
{
    Value titles = Value::NewList({"None"});
    for (const EditorGuiStatusBars::StatusBar& bar : EditorGuiStatusBars::registry.status_bars)
        titles.Items().push_back(bar.id);
    return titles;
}

void Refill(Value& list, Value::List items)
{
    // Before an instance has been made the value is none, and the items are dropped.
    if (list.IsList())
        list.Items() = std::move(items);
}

} // namespace

EditorGuiStatusBars::Registry EditorGuiStatusBars::registry;

EditorGuiStatusBars::EditorGuiStatusBars()
{
    // The lists must exist before `Reset`, because `Refill` skips a value that isn't a list.
    registry.list_data = Value::NewList();
    registry.list_and_number_data = Value::NewList();
    Reset();
}

void EditorGuiStatusBars::Reset()
{
    registry.status_bars.clear();
    RefreshID();
}

void EditorGuiStatusBars::RefreshID()
{
    GenerateListData();
    GenerateListAndNumberData();
}

void EditorGuiStatusBars::GenerateListData()
{
    Refill(registry.list_data, {Titles(), Titles()});
}

void EditorGuiStatusBars::GenerateListAndNumberData()
{
    Refill(registry.list_and_number_data, {Titles(), Titles(), SettingChoices::RangeList(0, 100)});
}

void EditorGuiStatusBars::AddStatusBar(const std::string& id)
{
    if (HasID(id))
        return GlobalMessage::Show(Translations::GetDynamic({"editor_status_bar_name", id}));
    registry.status_bars.push_back({id});
    RefreshID();
}

void EditorGuiStatusBars::RemoveStatusBar(const std::string& id)
{
    // `id` is captured by value, since the caller may pass the id of a bar in this vector, which
    // erasing would overwrite.
    std::erase_if(registry.status_bars, [id](const StatusBar& bar) { return bar.id == id; });
    RefreshID();
}

EditorGuiStatusBars::StatusBar* EditorGuiStatusBars::GetStatusBarByID(const std::string& id)
{
    const auto found = std::ranges::find(registry.status_bars, id, &StatusBar::id);
    return found == registry.status_bars.end() ? nullptr : &*found;
}

void EditorGuiStatusBars::SetStatusID(const std::string& id, const std::string& new_id)
{
    if (StatusBar* bar = GetStatusBarByID(id))
        bar->id = new_id;
}

void EditorGuiStatusBars::SetStatusSceneID(const std::string& id, int scene_id)
{
    if (StatusBar* bar = GetStatusBarByID(id))
        bar->scene_id = scene_id;
    else
        ErrorLog::Trace(":::WARNING:::EditorGuiStatusBars.SetStatusSceneID() status with id " + id +
                        " is null");
}

int EditorGuiStatusBars::GetUseCountForScene(int scene_id)
{
    int largest = 0;
    // Ids "bar_2_" and "bar_7_" in the scene give 7.
    for (const StatusBar& bar : registry.status_bars)
        if (bar.scene_id == scene_id)
            largest = std::max(largest, ParseInt(bar.id));
    return largest;
}

int EditorGuiStatusBars::ParseInt(const std::string& id)
{
    // In "bar_3_" the positions are 3 and 5, and "3_" is parsed. With one "_" or none, both
    // searches agree and the result is 0.
    const size_t first = id.find('_'), last = id.rfind('_');
    return first == last ? 0 : Numbers::Integer(std::string_view(id).substr(first + 1, last - first));
}

} // namespace Velm::Builder
