/*
 * Checks that saved data survives a restart and unsaved data does not. There is one global store
 * and one branch for each bundle id, opened with `Init`. Many tests change values and call
 * `Start`, which empties the static state and opens the global store again, so what is found
 * afterwards must have come from the device. `Start` opens no branch, so `Init` has to follow
 * before branch values can be read.
 */
#include "core/Storage/SavedData.h"

#include "core/Debugging/ErrorLog.h"
#include "core/QuietLog.h"

#include "runtime/TestApplication.h"
#include "runtime/loop/Background.h"

#include <gtest/gtest.h>

using namespace Runtime;
using Velm::ErrorLog;
using Velm::SavedData;

namespace
{

class SavedDataTest : public testing::Test
{
protected:
    SavedDataTest() { Start(); }

    /// As after a kill: what was not saved is gone.
    static void Start()
    {
        // These statics would otherwise carry unsaved values across the pretended restart.
        SavedData::shared_object = nullptr;
        SavedData::so_global = nullptr;
        SavedData::changes_made = false;
        Store::Reset();
        SavedData::InitGlobal();
    }

    QuietLog quiet;
    TestApplication test;
};

} // namespace

TEST_F(SavedDataTest, KnowsTheDeviceAgain)
{
    EXPECT_TRUE(SavedData::first_run);
    const uint32_t number = SavedData::rand_num;
    const std::string player = SavedData::player_id, session = SavedData::session_id;
    // The id is the time in milliseconds followed by the random number.
    EXPECT_EQ(player, "1700000000000" + std::to_string(number));
    SavedData::SetGlobal("returning_user", 1);
    SavedData::Save();

    test.Beat();
    Start();
    EXPECT_FALSE(SavedData::first_run);
    EXPECT_EQ(SavedData::rand_num, number);
    EXPECT_EQ(SavedData::player_id, player);
    EXPECT_NE(SavedData::session_id, session);
    EXPECT_EQ(SavedData::GetGlobal("install_date"), Value(1700000000000.0));
}

TEST_F(SavedDataTest, KeepsWhatWasSavedBeforeAKill)
{
    SavedData::Init("com.velm.garden");
    SavedData::AddCoins(80);
    SavedData::Save();
    SavedData::AddCoins(-50);
    SavedData::Save(); // a purchase alone counts as a change
    SavedData::AddCoins(1000);

    Start();
    SavedData::Init("com.velm.garden");
    // 80 - 50 = 30; the 1000 came after the last save. Taking 31 away would leave -1, so the
    // balance stops at 0.
    EXPECT_EQ(SavedData::coins, 30);
    SavedData::AddCoins(-31);
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(SavedDataTest, SavesABranchWhenTheNextOneOpens)
{
    SavedData::Init("com.velm.garden");
    SavedData::AddExperience(7);
    SavedData::Set("door", "open");
    // There is no `Save` here: opening another branch has to write the one before it.
    SavedData::Init("com.velm.beach");
    EXPECT_EQ(SavedData::experience, 0);

    Start();
    SavedData::Init("com.velm.garden");
    EXPECT_EQ(SavedData::experience, 7);
    EXPECT_EQ(SavedData::Get("door"), Value("open"));
    SavedData::Reset();
    EXPECT_EQ(SavedData::experience, 0);
    SavedData::Init("com.velm.garden");
    EXPECT_TRUE(SavedData::Get("door").IsNone());
}

TEST_F(SavedDataTest, GivesEveryBundleIdAStoreOfItsOwn)
{
    // Ids that could clash as file names: "a/b" with an escaped "a%2fb", "A.b" with "a.b" where
    // case is ignored, and "global" with the hub's own store.
    const std::vector<std::string> ids = {"global", "a.b", "a/b",  "a%2fb", "../global", "a..b",
                                          "",       ".a",  "a.b.", "A.b",   "a b",       "\xC3\xA4"};
    SavedData::SetGlobal("id", "the hub's");
    for (const std::string& id : ids) {
        SavedData::Init(id);
        EXPECT_TRUE(SavedData::Get("id").IsNone()) << id;
        SavedData::Set("id", id);
    }
    // Covers the last id; each earlier branch was saved when the next one opened.
    SavedData::Save();
    Start();
    for (const std::string& id : ids) {
        SavedData::Init(id);
        EXPECT_EQ(SavedData::Get("id"), Value(id));
    }
    EXPECT_EQ(SavedData::GetGlobal("id"), Value("the hub's"));
}

TEST_F(SavedDataTest, TriesAgainWhatTheDeviceRefused)
{
    const std::string store = test.folder + "/home/stores/global.store";
    int door = 0;
    for (const auto first_attempt : {SavedData::Save, SavedData::SaveLater}) {
        SavedData::SetGlobal("door", ++door);
        std::filesystem::remove(store);
        // A folder that is not empty takes the place of the file, so the first attempt fails. The
        // second `Save` comes without a new change and must write all the same.
        std::filesystem::create_directories(store + "/in the way");
        first_attempt();
        // `SaveLater` may still be writing. Clearing the way too early would let the first attempt
        // succeed and test nothing.
        Background::WaitUntilIdle();
        std::filesystem::remove_all(store);
        SavedData::Save();
        Start();
        EXPECT_EQ(SavedData::GetGlobalInt("door"), door);
    }
}

TEST_F(SavedDataTest, ReadsValuesAsWholeNumbers)
{
    SavedData::Init("a.b");
    // Fractions are cut toward zero and text counts by its leading number; text without one,
    // booleans and lists give 0.
    const std::vector<std::pair<Value, int>> cases = {
        {5, 5}, {-2.7, -2}, {"12abc", 12}, {"abc", 0}, {"", 0}, {true, 0}, {Value::NewList({3}), 0}};
    for (const auto& [value, number] : cases) {
        SavedData::Set("value", value);
        EXPECT_EQ(SavedData::GetInt("value"), number) << value.ToText();
    }
    EXPECT_EQ(SavedData::GetInt("absent"), 0);
}

TEST_F(SavedDataTest, DoesNothingWithoutABranch)
{
    SavedData::Set("door", "open");
    EXPECT_FALSE(SavedData::changes_made);
    EXPECT_TRUE(SavedData::Get("door").IsNone());
    EXPECT_TRUE(SavedData::GetAll().IsNone());
    SavedData::AddCoins(5);
    SavedData::Reset();
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(SavedDataTest, DumpsNoSecrets)
{
    ErrorLog::Init(test.stage);
    SavedData::SetGlobal("user_email", "ann@example.org");
    SavedData::SetGlobal("door", "open");
    SavedData::DumpData();
    const std::string log = ErrorLog::GetAllLog();
    // Shows that the dump did run. Without this the next check would also pass on an empty log.
    EXPECT_NE(log.find("KEY: door VALUE:open"), std::string::npos) << log;
    EXPECT_EQ(log.find("ann@"), std::string::npos) << log;
}
