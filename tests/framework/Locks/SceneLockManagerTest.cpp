/*
 * Completes scenes of a small branch and checks which records SceneLockManager leaves in the saved
 * data. Open() must come first, since it tells the manager which scenes matter to locks, redirects
 * and actions, and Complete() then looks a scene up in the app just read. The keys join the branch
 * id and the scene id without a separator, so scene 345 of branch 12 becomes 12345. The tests
 * share static saved data within one run, and Restart() stands for the next start of the hub.
 */
#include "framework/Locks/SceneLockManager.h"

#include "data/AppData/SavedBranch.h"

#include <gtest/gtest.h>

using namespace Markup;
using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

class SceneLockManagerTest : public testing::Test, public SavedBranch
{
protected:
    /// A branch of the scenes 5, 7, 345 and its copy 346, and these.
    static void Open(const std::string& scenes, const std::string& id = "12")
    {
        SceneLockManager::Init(Read(Tag("id", id) + Scene(20, 5) + Scene(20, 7) + Scene(20, 345) +
                                    Scene(20, 346, 0, Tag("original_scene_id", "345")) + scenes));
    }
    static void Complete(int scene_id)
    {
        SceneLockManager::CheckScene(Data::current_app->GetTemplateById(scene_id));
    }

    static std::string Pair(const std::string& keyword, const std::string& scenes, const std::string& second)
    {
        return Items(keyword, {{"value", scenes}, {"second_value", second}});
    }
    // The same two items as in Pair(), but with the second value first. The tests mix both forms,
    // so that reading can't depend on their order.
    static std::string Reversed(const std::string& keyword, const std::string& scenes,
                                const std::string& second)
    {
        return Items(keyword, {{"second_value", second}, {"value", scenes}});
    }

    const std::string locked_link = Objects({SettingsOf(Setting("level_lock", "[scene_id:345]"))});
};

} // namespace

TEST_F(SceneLockManagerTest, MarksWhatAMapWaitsForOnce)
{
    Open(Scene(20, 1, 0, locked_link)); // no map
    Complete(345);
    EXPECT_TRUE(SavedData::Get("completed_scene_id_12345").IsNone());

    // The same link counts in a scene of type 25, a map, while in type 20 above it left no record.
    Open(Scene(25, 1, 0, locked_link));
    // 346 is a copy, so its completion is recorded under its original, 345.
    Complete(346);
    EXPECT_EQ(SavedData::Get("completed_scene_id_12345"), "true");
    // A lock that has already opened must not be set back to "true" when the scene is completed
    // again.
    SavedData::Set("completed_scene_id_12345", "unlocked");
    Complete(345);
    EXPECT_EQ(SavedData::Get("completed_scene_id_12345"), "unlocked");

    Open(Scene(25, 1, 0, locked_link), "3000000"); // 3000000345 is beyond 32 bits
    Complete(345);
    // The joined number wraps around as a signed 32-bit integer: 3000000345 - 4294967296 =
    // -1294966951.
    EXPECT_EQ(SavedData::Get("completed_scene_id_-1294966951"), "true");
}

TEST_F(SceneLockManagerTest, LaterCompletionsGetHigherStampsAlsoAfterARestart)
{
    const char* redirect = "redirect_to_scene_if_scene_completed";
    const std::string scene =
        Scene(0, 1, 0,
              SettingsOf(Reversed(redirect, "[scene_id:5];[scene_id:7]", "[scene_id:345]") +
                         Pair(redirect, "(id:7)", "0")));
    Open(scene);
    for (const int id : {5, 7, 345})
        Complete(id);
    // Stamps count up over all completions. Scene 5 gets 1, and scene 7 is stamped once for each
    // place that lists it, 2 and then 3, and keeps the last. Scene 345 is just the target of a
    // redirect and gets none.
    EXPECT_EQ(SavedData::Get("completed_scene_125"), 1);
    EXPECT_EQ(SavedData::Get("completed_scene_127"), 3); // it is listed twice
    EXPECT_TRUE(SavedData::Get("completed_scene_12345").IsNone());

    SavedData::Save();
    Restart();
    // Counting goes on from the highest stamp saved, 3, so the next one is 4.
    Open(scene);
    Complete(5);
    EXPECT_EQ(SavedData::Get("completed_scene_125"), 4);
}

TEST_F(SceneLockManagerTest, AnActionTakesBackItsOppositeOnThatObjectAlone)
{
    const char* action = "action_on_scene_complete";
    const std::string hides = Pair(action, "[scene_id:345]", "hide");
    const std::string scene = Scene(
        20, 0, 0,
        Objects({Tag("img_id", "res9") + SettingsOf(Setting("obj_id", "cake") + hides +
                                                    Reversed(action, "[scene_id:5];[scene_id:7]", "show")),
                 Tag("img_id", "res9") +
                     SettingsOf(hides + Pair(action, "0", "0") + Pair(action, "0", "lock"))}));
    Open(scene);
    // Opening again replaces the list instead of adding to it. The five entries would otherwise
    // have doubled.
    Open(scene);
    EXPECT_EQ(SceneLockManager::show_unlock_scenes.size(), 5u);
    Complete(-1); // its key is 0, as that of the action without a scene
    EXPECT_EQ(SavedData::GetAll().Entries().Size(), 0u);

    Complete(345);
    EXPECT_EQ(SavedData::Get("scene_completed_12345_res_9_action_hidecake"), "true");
    // The key ends in the obj_id, or in "null" without one. Both objects use res9 and hide after
    // 345, but scene 7 shows the cake alone, so the other's hide record has to survive.
    Complete(7);
    EXPECT_EQ(SavedData::Get("scene_completed_127_res_9_action_showcake"), "true");
    EXPECT_TRUE(SavedData::Get("scene_completed_12345_res_9_action_hidecake").IsNone());
    EXPECT_EQ(SavedData::Get("scene_completed_12345_res_9_action_hidenull"), "true");

    Complete(345); // and back
    EXPECT_TRUE(SavedData::Get("scene_completed_127_res_9_action_showcake").IsNone());
}
