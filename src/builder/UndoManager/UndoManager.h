#pragma once

#include "builder/UndoManager/UndoAction.h"

namespace Velm::Builder
{

/// The builder's history of edits, for undo and redo. The static methods use the active manager, and do
/// nothing if there is none.
class UndoManager : public Runtime::Object
{
public:
    void Init();     // empties the history and makes this the active manager
    void Activate(); // makes this the active manager and treats all its edits as applied

    /// Records an edit that has just been made and clears the redo history. An edit that changed nothing is
    /// ignored.
    static void AddAction(const UndoAction& action);
    static void Undo();
    static void Redo();

    static Runtime::Ref<UndoManager> active_manager;
    static inline bool can_undo = false;
    static inline bool can_redo = false;
    static inline bool z_button_clicked = false;
    static inline bool y_button_clicked = false;

    std::vector<UndoAction> action_list;
    int undo_state = 0; // the number of actions that are applied
    bool editor_modified = false;

private:
    static bool ValidateAction(const UndoAction& action);
};

} // namespace Velm::Builder
