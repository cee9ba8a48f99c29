/*
 * Checks the counters and choices that are kept in the saved data: games and videos, time since
 * installation, minutes of play and the assignment to A/B tests. The fixture opens the global
 * store first and then a branch's store, and lets go of both afterwards, since they are held in
 * static members. The tests reset further static state by hand where a result must come from the
 * store or from the current case alone.
 */
#include "Kept.h"
#include "core/Configuration/Config.h"
#include "core/QuietLog.h"
#include "core/Storage/SavedData.h"
#include "core/TestServer.h"
#include "telemetry/ABTesting/ABTesting.h"
#include "telemetry/AnalyticsData.h"
#include "telemetry/GameTimeTracker.h"

#include "runtime/TestApplication.h"
#include "runtime/data/Xml.h"
#include "runtime/loop/Clock.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

/// The first run of an installation, with a branch's store open.
class CountersTest : public testing::Test
{
protected:
    CountersTest()
    {
        SavedData::InitGlobal();
        SavedData::Init("com.example.farm");
    }
    ~CountersTest() override
    {
        // Otherwise the next test would start out with the stores of this one.
        SavedData::shared_object = nullptr;
        SavedData::so_global = nullptr;
    }

    QuietLog quiet;
    TestApplication test;
};

} // namespace

TEST_F(CountersTest, KeepsItsCountersFromRunToRun)
{
    AnalyticsData::Init();
    AnalyticsData::AddGamePlayed("farm");
    AnalyticsData::AddGamePlayed("zoo");
    AnalyticsData::AddGamePlayed("farm");
    AnalyticsData::AddDownloadedVideo(3);
    // Clears the counts in memory and opens the store anew, as a new run would, so the values
    // below can only come from what was saved.
    AnalyticsData::games_played = AnalyticsData::videos_downloaded = 0;
    Store::Reset();
    SavedData::InitGlobal();
    Clock::Advance(5.5 * 60 * 1000);
    AnalyticsData::Init();
    // Three games were added but "farm" twice, so two different ones count. The 5.5 minutes give 5
    // whole ones.
    EXPECT_EQ(AnalyticsData::GetGamesPlayed(), 2);
    EXPECT_EQ(AnalyticsData::GetVideosDownloaded(), 3);
    EXPECT_EQ(AnalyticsData::GetTimeAfterInstall(), 5);

    // A clock set to before the installation gives -1, not a negative number of minutes.
    Clock::Simulate(Clock::UnixMilliseconds() - 3 * 24 * 3600 * 1000.0);
    EXPECT_EQ(AnalyticsData::GetTimeAfterInstall(), -1);
}

TEST_F(CountersTest, CountsWholeMinutesOfPlay)
{
    // The second server fails, and the installation time learnt in the first round must still
    // hold.
    for (const TestAnswer& answer :
         {TestAnswer{200, "<data><time>1700000005</time></data>"}, TestAnswer{500}}) {
        TestServer server({answer});
        const Kept url(Config::base_url);
        Config::base_url = server.address;
        GameTimeTracker::state = GameTimeTracker::STAT_DISABLED;
        GameTimeTracker::Init();
        test.Beat(5);
        EXPECT_EQ(GameTimeTracker::state, GameTimeTracker::STAT_ENABLED);
        EXPECT_EQ(GameTimeTracker::install_time, 1700000005);
    }
    GameTimeTracker::AddGamePlayTime(59.9);
    EXPECT_EQ(GameTimeTracker::GetGamePlayTime(), 0);
    GameTimeTracker::AddGamePlayTime(50);
    GameTimeTracker::AddGamePlayTime(59);
    // The three times add up to 168.9 seconds, yet only one minute is stored. 59.9 + 50 completes
    // it, and the 49.9 seconds beyond it are not carried on; with them the last 59 would have
    // completed a second one.
    EXPECT_EQ(SavedData::GetInt("game_play_time"), 1);
}

TEST_F(CountersTest, PutsNewInstallationsIntoATest)
{
    // A country matches where its code ends an entry of the list: GB is found in "XGB" but not in
    // "GBR". Apart from that, only a first run can be selected, and the percentage is a share,
    // with 1 for everybody and 0 for nobody.
    const struct
    {
        const char* what;
        const char* countries;
        const char* country;
        const char* percentage;
        bool first_run;
        bool is_selected;
    } cases[] = {
        {"at the end", "US;GB", "GB", "1", true, true},
        {"before another", "US;GB", "US", "1", true, true},
        {"the end of a longer code", "XGB", "GB", "1", true, true},
        {"the beginning of a longer code", "GBR", "GB", "1", true, false},
        {"another country", "US", "GB", "1", true, false},
        {"no chance", "GB", "GB", "0", true, false},
        {"a later run", "GB", "GB", "1", false, false},
    };
    const Kept country(Config::country);
    const Kept tracker(Config::stats_tracker_enabled);
    for (const auto& c : cases) {
        Config::country = c.country;
        // Being selected turns this on and may be remembered in the store, so both are cleared for
        // each case.
        Config::stats_tracker_enabled = false;
        SavedData::first_run = c.first_run;
        SavedData::shared_object->Clear();
        ABTesting::ab_tests.clear();
        ABTesting::InitWithXML(Xml::Read(
            std::string("<ab_tests><enabled_countries>") + c.countries +
            "</enabled_countries><ab_test><test_id>4</test_id><percentage>" + c.percentage +
            "</percentage><ab_test_variant><variant_id>2</variant_id><params>p</params></ab_test_variant>"
            "</ab_test></ab_tests>"));
        const Ref<ABTestVariant> variant = ABTesting::GetVariant(ABTesting::TEST_DAILY_BONUS);
        EXPECT_EQ(bool(variant), c.is_selected) << c.what;
        EXPECT_EQ(Config::stats_tracker_enabled, c.is_selected) << c.what;
        EXPECT_FALSE(ABTesting::GetVariant(ABTesting::TEST_PANEL_AD)) << c.what;
        EXPECT_EQ(variant ? variant->variant_id : 0, c.is_selected ? 2 : 0) << c.what;
    }
    // The last case left this false, and a later run is not put into a test. Here the selection
    // must get as far as the test that has no variants, which throws.
    SavedData::first_run = true;
    Config::country = "GB";
    ABTesting::ab_tests.clear();
    EXPECT_THROW(
        ABTesting::InitWithXML(Xml::Read("<ab_tests><enabled_countries>GB</enabled_countries><ab_test>"
                                         "<test_id>4</test_id><percentage>1</percentage></ab_test>"
                                         "</ab_tests>")),
        Error);
}
