#pragma once

#include "builder/UndoManager/UndoAction.h"

namespace Velm::Builder
{

/// The edits made in the builder, to step back and forth through. Actions and steps go to the manager that is
/// active; without one they do nothing.
class UndoManager : public Runtime::Object
{
public:
    void Init();     // an empty list, and active
    void Activate(); // with all of its edits in effect

    /// Records what has just been done, and drops what had been undone. An edit that changed nothing is left
    /// out.
    static void AddAction(const UndoAction& action);
    static void Undo();
    static void Redo();

    static Runtime::Ref<UndoManager> active_manager;
    static inline bool can_undo = false;
    static inline bool can_redo = false;
    static inline bool z_button_clicked = false;
    static inline bool y_button_clicked = false;

    std::vector<UndoAction> action_list;
    int undo_state = 0; // actions in effect
    bool editor_modified = false;

private:
    static bool ValidateAction(const UndoAction& action);
};

} // namespace Velm::Builder
