/*
 * Records edits of a number through UndoManager's static functions and checks what its list,
 * position and flags hold after steps back and forth. The fixture sets up a manager for each test
 * and clears the active one afterwards, since that pointer is static and would outlive the test.
 */
#include "builder/UndoManager/UndoManager.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm::Builder;

namespace
{

/// Remembers the value that it was last told.
struct Number : UndoTarget
{
    // The first parameter is the value before the edit, the second the one after it.
    void Undo(const UndoAction& action) override { value = std::get<double>(action.params[0]); }
    void Redo(const UndoAction& action) override { value = std::get<double>(action.params[1]); }
    double value = 0;
};

class UndoManagerTest : public testing::Test
{
protected:
    UndoManagerTest() { manager->Init(); }
    ~UndoManagerTest() override { UndoManager::active_manager = nullptr; }

    // This only records the edit. The number itself changes when Undo or Redo is called on it.
    void Change(double from, double to) { UndoManager::AddAction({number, 0, {from, to}}); }

    const Ref<UndoManager> manager = Make<UndoManager>();
    const Ref<Number> number = Make<Number>();
};

} // namespace

TEST_F(UndoManagerTest, StepsBackAndForthAndDropsWhatWasUndone)
{
    Change(0, 1);
    Change(1, 2);
    Change(2, 3);
    UndoManager::Undo();
    UndoManager::Undo();
    EXPECT_EQ(number->value, 1);
    UndoManager::Redo();
    EXPECT_EQ(number->value, 2);
    UndoManager::Undo();
    Change(1, 9);
    // The two undone edits, 1 to 2 and 2 to 3, gave way to the new one, which leaves 0 to 1 and 1
    // to 9.
    EXPECT_EQ(manager->action_list.size(), 2u);
    EXPECT_EQ(manager->undo_state, 2);
    EXPECT_TRUE(UndoManager::can_undo);
    EXPECT_FALSE(UndoManager::can_redo);
}

TEST_F(UndoManagerTest, RecordsNoEditThatChangesNothing)
{
    Change(5, 5);
    EXPECT_FALSE(UndoManager::can_undo);
    // Of three parameters, equal last two mean no change, while an equal first and last still
    // count as an edit.
    UndoManager::AddAction({number, 0, {1.0, 2.0, 2.0}});
    EXPECT_TRUE(manager->action_list.empty());
    UndoManager::AddAction({number, 0, {1.0, 2.0, 1.0}});
    EXPECT_EQ(manager->action_list.size(), 1u);
}

TEST_F(UndoManagerTest, DoesNothingWithoutAnActionOrAManager)
{
    Change(0, 1);
    const auto other = Make<UndoManager>();
    other->Activate(); // its list is empty, while there was something to undo
    UndoManager::Undo();
    // Set by hand, so that the flag promises a redo that the empty list can't supply.
    UndoManager::can_redo = true;
    UndoManager::Redo();
    EXPECT_EQ(number->value, 0);

    UndoManager::active_manager = nullptr;
    UndoManager::Undo();
    UndoManager::Redo();
    Change(0, 1);
    EXPECT_EQ(number->value, 0);
}
