// The whole hub with the shipped branches, under rough hands and on a device where things are amiss.

#include "core/Configuration/QuibboConfig.h"
#include "core/TestServer.h"
#include "drive/Toddler.h"
#include "hub/AppData/BranchManager.h"
#include "hub/WholeHub.h"

#include "runtime/files/Store.h"

#include <csignal>
#include <sys/resource.h>

using namespace Runtime;
using namespace Velm;
using Bumbleglen::BranchManager;

namespace
{

/// While it lives, files can be made but take no byte.
struct FullDisk
{
    FullDisk()
    {
        getrlimit(RLIMIT_FSIZE, &before);
        // Only the soft limit falls to 0. The hard limit stays, because without privileges a
        // process could not raise it again.
        const rlimit none = {0, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk()
    {
        // The limit goes back before the handler, so that no write can meet the limit while the
        // signal is deadly again.
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, handler);
    }

    // As a member's initial value this runs before the constructor's body, so the signal is
    // ignored by the time the limit falls. A write then fails with an error and does not end the
    // process.
    void (*const handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
};

struct HoldingOutTest : testing::Test, WholeHub
{
    HoldingOutTest()
        : WholeHub(1366)
    {
    }

    void Replace(const std::string& name, const std::string& text)
    {
        Files::WriteText(test.folder + "/app/" + name, text);
    }
    void OpenFarm()
    {
        BranchManager::OpenBranch("farm");
        WaitForScene();
    }
    void Leave()
    {
        Back();
        ExpectMap();
        EXPECT_FALSE(ErrorLog::fatal_error) << log.text;
    }
};

} // namespace

TEST_F(HoldingOutTest, RandomHandsCauseNoErrorAndLeaveNoGameBehind)
{
    Ship("branches");
    Start();
    Drive::Toddler toddler(*test.application, 1);
    // Weak references see each game without keeping it alive, so a game that still exists at the
    // end is held by someone else.
    std::vector<Weak<Kivoro::GamePlay>> games;
    for (int second = 0; second < 300; second++) {
        toddler.Play(1);
        // Notes a game only when it is not the one noted last, since the same game can go on for
        // many seconds.
        if (const auto game = hub->game_play->game_play;
            game && (games.empty() || games.back().Lock() != game))
            games.emplace_back(game);
    }
    toddler.GoBackToMap();
    ExpectMap();
    // Makes sure that enough games were opened for the next check to mean something.
    EXPECT_GE(games.size(), 3u);
    EXPECT_EQ(std::count_if(games.begin(), games.end(), [](const auto& game) { return bool(game); }), 0);
    EXPECT_EQ(log.Count("Error"), 0) << log.text;
}

TEST_F(HoldingOutTest, OnAFullDiskProgressLastsForTheRunAndIsWrittenOnceThereIsRoom)
{
    Ship("branches");
    {
        const FullDisk full;
        GoToBranchMap();
        OpenFarm();
        SavedData::AddCoins(30);
        Leave();
        // Opened a second time while the disk is still full: the coins must have lasted in memory.
        OpenFarm();
    }
    EXPECT_EQ(SavedData::coins, 30);
    EXPECT_GT(log.Count("not written: cannot write"), 0);
    // Not even an empty file may be left behind, since it could later pass for a saved store.
    EXPECT_TRUE(Files::List(test.folder + "/home/stores").empty());

    // There is room again, so leaving the branch writes the coins. The reset then drops the stores
    // in memory, and the 30 below has to come from disk.
    Leave();
    Store::Reset();
    OpenFarm();
    EXPECT_EQ(SavedData::coins, 30);
}

TEST_F(HoldingOutTest, WithoutNetworkAMissingBranchSaysSoAndTheShippedOnesPlay)
{
    // The server lives only until the end of this statement, while its address is copied.
    const std::string dead = TestServer().address; // nobody listens there any more
    Kept list(QuibboConfig::url_branch_list);
    // The address reaches the hub through its settings file here, not by setting the variable
    // directly.
    Replace("settings.xml",
            "<settings><servers><branch_list>" + dead + "</branch_list></servers></settings>");
    Replace("branch_data.json", R"({"branches": [{"keyword": "farm", "isLocal": "1"},
                                                 {"keyword": "cave", "url": ")" +
                                    dead + "\"}]}");
    Ship("branches");
    GoToBranchMap();
    EXPECT_EQ(log.Count("Error while loading Branch Update Data"), 1);

    BranchManager::OpenBranch("cave");
    // Waits for exactly one message; the map must then still be usable, as the farm opened next
    // shows.
    Until([&] { return log.Count("Please check your internet connection") == 1; });
    ExpectMap();
    OpenFarm();
    Leave();
}

TEST_F(HoldingOutTest, ABranchWithoutItsPicturesAndSoundsCanBePlayedWithAndLeft)
{
    const std::string document = Files::Join("branches/farm", "app_data.xml");
    // Puts only the document into the app folder, so whatever picture or sound it names is absent.
    // The load errors counted below prove that the branch did ask for them.
    Replace(document, Files::ReadText(shipped + document));
    GoToBranchMap();
    OpenFarm();
    EXPECT_GT(log.Count("Resource load error"), 0);
    Drive::Toddler toddler(*test.application, 2);
    toddler.Play(30);
    toddler.GoBackToMap();
    Leave();
}

TEST_F(HoldingOutTest, WithABrokenBranchListTheMapsAreThereWithoutIcons)
{
    Replace("branch_data.json", R"({"branches": [{"keyw)");
    GoToBranchMap();
    EXPECT_EQ(log.Count("Error while loading Branch Data"), 1);
    // No branches means no slots, yet the map itself takes taps without a fatal error.
    EXPECT_TRUE(Map()->row.slot_list.empty());
    Drive::Toddler(*test.application, 3).Play(30);
    EXPECT_FALSE(ErrorLog::fatal_error) << log.text;
}

TEST_F(HoldingOutTest, WithABrokenMapFileTheIntroStays)
{
    Replace("app_data.json", R"({"templates": [)");
    Start();
    Drive::Toddler(*test.application, 4).Play(10);
    EXPECT_EQ(log.Count("Error while loading app_data.json"), 1);
    // The map cannot be built from half a file, so the hub stays in its intro and neither reports
    // a fatal error nor exits.
    EXPECT_TRUE(hub->state == Hub::STAT_INTRO && hub->intro->IsVisible());
    EXPECT_FALSE(ErrorLog::fatal_error || test.application->IsExiting()) << log.text;
}
