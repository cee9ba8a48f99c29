#include "builder/UndoManager/UndoManager.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <algorithm>
#include <iterator>

namespace Velm::Builder
{

using namespace Runtime;

Ref<UndoManager> UndoManager::active_manager;

namespace
{

std::string AsText(const UndoAction::Parameter& value)
{
    if (const auto* number = std::get_if<double>(&value))
        return Numbers::ToText(*number);
    if (const auto* point = std::get_if<Point>(&value))
        return "(" + Numbers::ToText(point->x) + ", " + Numbers::ToText(point->y) + ")";
    return std::get<Ref<Object>>(value) ? "object" : "none";
}

void LogParameters(const UndoAction& action)
{
    std::vector<std::string> texts;
    std::transform(action.params.begin(), action.params.end(), std::back_inserter(texts), AsText);
    Log("UndoManager.Undo(): action params " + Text::Join(texts, ","));
}

} // namespace

void UndoManager::Init()
{
    action_list.clear();
    can_undo = can_redo = false;
    z_button_clicked = y_button_clicked = false;
    Activate();
}

void UndoManager::Activate()
{
    active_manager = this;
    undo_state = int(action_list.size());
}

bool UndoManager::ValidateAction(const UndoAction& action)
{
    const size_t count = action.params.size();
    return count < 2 || action.params[count - 1] != action.params[count - 2];
}

void UndoManager::AddAction(const UndoAction& action)
{
    if (!active_manager || !ValidateAction(action))
        return;
    std::vector<UndoAction>& list = active_manager->action_list;
    list.resize(size_t(active_manager->undo_state));
    list.push_back(action);
    active_manager->undo_state = int(list.size());
    can_redo = false;
    can_undo = true;
}

void UndoManager::Undo()
{
    const Ref<UndoManager> manager = active_manager;
    if (!can_undo || !manager || manager->undo_state == 0)
        return;
    const UndoAction action = manager->action_list[size_t(--manager->undo_state)];
    LogParameters(action);
    action.target->Undo(action);
    can_redo = true;
    can_undo = manager->undo_state > 0;
}

void UndoManager::Redo()
{
    const Ref<UndoManager> manager = active_manager;
    if (!can_redo || !manager || manager->undo_state == int(manager->action_list.size()))
        return;
    const UndoAction action = manager->action_list[size_t(manager->undo_state++)];
    action.target->Redo(action);
    can_redo = manager->undo_state < int(manager->action_list.size());
    can_undo = true;
}

} // namespace Velm::Builder
