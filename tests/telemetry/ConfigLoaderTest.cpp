/*
 * Runs the settings loader against small local servers and checks which values it leaves in
 * Config, how it moves between addresses and what it logs. The loader keeps its state in static
 * members, so the fixture puts them back before each test and clears the addresses after it. A
 * test sets the addresses, calls Init and then runs Frames, since the answer is taken in over
 * several beats and updates. Load does these steps for a single document.
 */
#include "telemetry/ConfigLoader.h"

#include "Kept.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/DataLoader.h"
#include "core/QuietLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/TestServer.h"
#include "data/AppData/AppConfig.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/TestApplication.h"
#include "runtime/base/Text.h"
#include "runtime/loop/Clock.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

// The country is fixed to DE, which settings that list countries are compared with.
std::string Document(const std::string& settings)
{
    return "<config><info><country>DE</country></info><settings>" + settings + "</settings></config>";
}

/// The loader as at the program's start, with servers of the test's own.
class ConfigLoaderTest : public testing::Test
{
protected:
    ConfigLoaderTest()
    {
        // These members outlive a test, so without this a test would begin with the state,
        // document and waiting time of the one before. The log is emptied too, because CountInLog
        // searches all of it.
        ConfigLoader::state = ConfigLoader::STAT_DISABLED;
        ConfigLoader::config_loader = nullptr;
        ConfigLoader::data = {};
        ConfigLoader::load_interval = 0;
        Data::app_analytics = Make<GoogleAnalytics>();
        // Becomes part of the requested file name. The Kept members are built before this body
        // runs, so `platform` holds the name from before this line.
        Config::platform_name = "android";
        ErrorLog::FlushLog();
    }
    ~ConfigLoaderTest() override
    {
        // The servers stop with their test. An address left here would send the next test to a
        // dead server, and the test without a server relies on finding none.
        Config::config_url.clear();
        Config::backup1_config_url.clear();
        Config::backup2_config_url.clear();
    }

    // The beat comes first, so that what arrives in it is seen by the update of the same frame.
    // `dt` is the time told to the loader only; the beat keeps its own default.
    void Frames(int count, double dt = 0.25)
    {
        for (int i = 0; i < count; i++) {
            test.Beat();
            ConfigLoader::Update(dt);
        }
    }
    // Replaces the server of an earlier call, so a test can load several documents in turn. The
    // address must be set before Init.
    void Load(const std::string& body)
    {
        server = std::make_unique<TestServer>(std::vector<TestAnswer>{{200, body}});
        Config::config_url = server->address;
        ConfigLoader::Init();
        Frames(3);
    }
    // Splitting at n occurrences gives n + 1 parts: a text found twice leaves three parts, and one
    // less is 2.
    static int CountInLog(const std::string& text)
    {
        return int(Text::Split(ErrorLog::GetAllLog(), text).size()) - 1;
    }

    QuietLog quiet;
    TestApplication test;
    std::unique_ptr<TestServer> server;
    Kept<std::string> platform{Config::platform_name};
    Kept<double> silence{ConfigLoader::longest_silence};
    Kept<bool> ad_locks{Kivoro::IAPList::ads_locks_enabled};
};

} // namespace

TEST_F(ConfigLoaderTest, GoesOnToTheNextServerWhateverTheFirstDoes)
{
    // `reports` is how often "is null" must be in the log. A server that sends no complete answer
    // adds no such line, while one that sends a body which is no usable configuration adds one.
    const struct
    {
        const char* what;
        TestAnswer answer;
        int reports;
    } cases[] = {
        {"refuses", {404}, 0},
        {"cuts off", {TestAnswer::BREAKS_OFF}, 0},
        {"stalls", {TestAnswer::STALLS}, 0},
        {"sends nonsense", {200, "\x89PNG <<&"}, 1},
        {"sends half a document", {200, "<config><info/><settings><tracker_link>x"}, 1},
        {"sends a page to log in", {200, "<html><body/></html>"}, 1},
    };
    // The one answer given here serves the request of every case.
    TestServer backup({{200, Document("<rewarded_video_reward>77</rewarded_video_reward>")}});
    const Kept reward(Config::rewarded_video_reward);
    for (const auto& c : cases) {
        // A new server for each case, so its count of 1 shows that a failing address is not asked
        // again before the backup.
        TestServer first({c.answer});
        Config::config_url = first.address;
        Config::backup1_config_url = backup.address;
        // Back to 0, so that 77 can only come from this case's backup.
        Config::rewarded_video_reward = 0;
        ErrorLog::FlushLog();
        if (c.answer.status == TestAnswer::STALLS) // all others may take their time
            ConfigLoader::longest_silence = 0.3;
        // The short limit is in force only during Init. It is put back before the frames run, so
        // the backup is not held to 0.3 seconds.
        ConfigLoader::Init();
        ConfigLoader::longest_silence = silence.value;
        Frames(8);
        EXPECT_EQ(ConfigLoader::state, ConfigLoader::STAT_LOADED) << c.what;
        EXPECT_EQ(Config::rewarded_video_reward, 77) << c.what;
        EXPECT_EQ(first.Count(), 1u) << c.what;
        EXPECT_EQ(CountInLog("is null"), c.reports) << c.what;
        // A failure lengthens the wait before the next attempt; without this the later cases would
        // need more than their eight frames.
        ConfigLoader::load_interval = 0;
    }
    EXPECT_EQ(backup.Requests()[0].target, "/" + Kivoro::AppConfig::BundleId() + ".android.xml");
}

TEST_F(ConfigLoaderTest, PassesOverAnAddressThatCannotBeAsked)
{
    TestServer backup({{200, Document("")}});
    // The space makes this no valid address. Init must not throw over it, and the loader must
    // still come to the backup.
    Config::config_url = "http://no address/";
    Config::backup1_config_url = backup.address;
    ConfigLoader::Init();
    Frames(5);
    EXPECT_EQ(ConfigLoader::state, ConfigLoader::STAT_LOADED);
}

TEST_F(ConfigLoaderTest, WaitsLongerAfterEachFailure)
{
    // All three servers fail each time, so the loader swings between loading and waiting for as
    // long as the test runs.
    const std::vector<TestAnswer> fails = {{500}};
    TestServer first(fails), second(fails), third(fails);
    Config::config_url = first.address;
    Config::backup1_config_url = second.address;
    Config::backup2_config_url = third.address;
    // Starts out false, so that the loader itself must be what turns it on.
    Kivoro::IAPList::ads_locks_enabled = false;

    ConfigLoader::Init();
    std::vector<int> waits; // in frames of half a second, from a failure to the next attempt
    std::string order;
    for (int frames = 0; waits.size() < 7;) {
        // The states before and after a single frame show the change between them. Going from
        // loading to timeout starts the count anew, and going back to loading ends it, so the time
        // a request takes is not part of the wait.
        const int before = ConfigLoader::state;
        Frames(1, 0.5);
        frames++;
        if (before == ConfigLoader::STAT_LOADING && ConfigLoader::state == ConfigLoader::STAT_TIMEOUT)
            frames = 0;
        if (before == ConfigLoader::STAT_TIMEOUT && ConfigLoader::state == ConfigLoader::STAT_LOADING) {
            waits.push_back(frames);
            order += std::to_string(ConfigLoader::xml_urls_iterator);
            // The third wait is over only after each of the three servers has failed once, and
            // from then on the locks are on.
            EXPECT_EQ(Kivoro::IAPList::ads_locks_enabled, waits.size() >= 3);
        }
    }
    // At half a second a frame these are waits of 0.5, 1, 2, 3, 4, 5 and 6 seconds.
    EXPECT_EQ(waits, (std::vector<int>{1, 2, 4, 6, 8, 10, 12}));
    // The first attempt, at address 0, is not in the text. The retries go on with 1 and 2 and then
    // start again at 0.
    EXPECT_EQ(order, "1201201");
}

TEST_F(ConfigLoaderTest, ReadsEachKeyInItsOwnWay)
{
    const Kept tracker(Config::tracker_url);
    const Kept path(Config::stats_tracker_path);
    const Kept reward(Config::rewarded_video_reward);
    const Kept panel_limit(Config::dravik_panel_pre_cache_limit);
    const Kept interval(Config::rate_dialog_interval);
    const Kept time(Config::playable_ad_time);
    const Kept rate_us(Config::show_rate_us);
    const Kept timer(Config::playable_ad_show_timer);
    const Kept capping(Config::dravik_capping_game_capping_enabled);
    const Kept debug(Config::dravik_debug_mode);
    const Kept stats(Config::stats_tracker_enabled);
    const Kept gifts(Config::timed_gift_items);
    const Kept notifications(Config::notification_list);
    // Some texts are given to two keys on purpose, since the keys differ in how they read them.
    // "12a" is 12 for the reward but 0 for the cache limit, "2.5s" is 2.5 for the dialog but not a
    // number for the ad time, and "2" is true for one switch and false for another.
    Load(Document("<tracker_link>https://t.example/a?b=1&amp;c</tracker_link>"
                  "<rewarded_video_reward>12a</rewarded_video_reward>"
                  "<dravik_panel_pre_cache_limit>12a</dravik_panel_pre_cache_limit>"
                  "<rate_dialog_interval>2.5s</rate_dialog_interval>"
                  "<playable_ad_time>2.5s</playable_ad_time>"
                  "<show_rate_us>2</show_rate_us>"
                  "<playable_ad_show_timer>2</playable_ad_show_timer>"
                  "<dravik_capping_game_capping_enabled>yes</dravik_capping_game_capping_enabled>"
                  "<dravik_debug_mode>1</dravik_debug_mode>"
                  "<stats_tracker_countries>US;DE</stats_tracker_countries>"
                  "<gift_box_item_special>coins:500</gift_box_item_special>"
                  "<push_notifications><notification keyword=\"app_update\" id=\"3x\"><title>New</title>"
                  "<description>Come and see</description></notification></push_notifications>"
                  "<ad_locks_enabled>0</ad_locks_enabled>"));
    EXPECT_EQ(ConfigLoader::state, ConfigLoader::STAT_LOADED);
    EXPECT_EQ(Config::country, "DE");
    EXPECT_EQ(Config::tracker_url, "https://t.example/a?b=1&c");
    EXPECT_EQ(Config::rewarded_video_reward, 12);
    EXPECT_EQ(Config::dravik_panel_pre_cache_limit, 0);
    EXPECT_EQ(Config::rate_dialog_interval, 2.5);
    EXPECT_TRUE(std::isnan(Config::playable_ad_time));
    EXPECT_TRUE(Config::show_rate_us);
    EXPECT_FALSE(Config::playable_ad_show_timer);
    EXPECT_FALSE(Config::dravik_capping_game_capping_enabled);
    EXPECT_TRUE(Config::dravik_debug_mode);
    // On because the document's country, DE, is in the list "US;DE".
    EXPECT_TRUE(Config::stats_tracker_enabled);
    // The special gift has the fourth place, and the places of gifts that the document leaves out
    // stay as empty texts.
    EXPECT_EQ(Config::timed_gift_items, (std::vector<std::string>{"", "", "", "coins:500"}));
    ASSERT_TRUE(Config::notification_list);
    ASSERT_EQ(Config::notification_list->size(), 1u);
    EXPECT_EQ(Config::notification_list->front().Id, 3);
    EXPECT_EQ(Config::notification_list->front().Message, "Come and see");
    EXPECT_FALSE(Kivoro::IAPList::ads_locks_enabled);
    EXPECT_NE(ConfigLoader::GetConfigDataAsString().find("<country>DE</country>"), std::string::npos);
}

TEST_F(ConfigLoaderTest, AVideoNeverCostsCoins)
{
    const Kept reward(Config::rewarded_video_reward);
    // A negative reward becomes 0 instead of being taken from the player's coins.
    Load(Document("<rewarded_video_reward>-50</rewarded_video_reward>"));
    EXPECT_EQ(Config::rewarded_video_reward, 0);
}

TEST_F(ConfigLoaderTest, PrintsNoCredentials)
{
    Load("<config><info/><settings/><ad_networks><ad_network><title>First</title><settings>"
         "<key1>secret</key1><key2><![CDATA[secret]]></key2><key3>secret</key3>"
         "</settings></ad_network></ad_networks></config>");
    const std::string printed = ConfigLoader::GetConfigDataAsString();
    // Only the values inside an ad network's settings are masked. Its title and the names of the
    // keys stay readable.
    EXPECT_NE(printed.find("<title>First</title><settings><key1>***</key1>"), std::string::npos) << printed;
    EXPECT_EQ(printed.find("secret"), std::string::npos) << printed;
    // The masking works on the printed text alone, and the loaded data keeps the real values.
    EXPECT_NE(ConfigLoader::data.ToText().find("<key1>secret</key1>"), std::string::npos)
        << "the ads need it";
}

TEST_F(ConfigLoaderTest, StopsAtAKeyThatFailsAndNamesIt)
{
    const Kept reward(Config::rewarded_video_reward);
    const Kept gifts(Config::timed_gift_items);
    Config::timed_gift_items.clear();
    // The second `ab_tests` makes that key fail. Keys are not taken in the document's order: the
    // reward is set although it stands after the failing key, and the gift is not although it
    // stands before it.
    Load(Document("<gift_box_item_frequent>coins:5</gift_box_item_frequent><ab_tests/><ab_tests/>"
                  "<rewarded_video_reward>31</rewarded_video_reward>"));
    // More frames must neither repeat the failure in the log nor leave the loaded state.
    Frames(5);
    EXPECT_EQ(ConfigLoader::state, ConfigLoader::STAT_LOADED);
    EXPECT_EQ(Config::rewarded_video_reward, 31);
    EXPECT_TRUE(Config::timed_gift_items.empty());
    EXPECT_EQ(CountInLog("SetLoaded ab_tests: "), 1);
}

TEST_F(ConfigLoaderTest, TracksTouchesOfItsShareOfPlayersAndDays)
{
    const Kept tracked(Config::clicks_tracker_enabled);
    const LocalTime now = Clock::Local(); // 14 November 2023
    // The dates below are chosen around the test clock's day, so another year would make them
    // meaningless.
    ASSERT_EQ(now.year, 2023);
    // An amount of 0, a word or no amount at all leaves tracking off. A start without an end is
    // ignored, which is why 2030 still gives true. With both dates the present must lie between
    // them, and the start of 14 November is already past on that day. A date that lacks its time
    // or has a letter in it turns tracking off.
    const struct
    {
        const char* tracker;
        bool is_on;
    } cases[] = {
        {"<track_amount>0</track_amount>", false},
        {"<track_amount>1</track_amount>", true},
        {"<track_amount>all</track_amount>", false},
        {"", false},
        {"<track_amount>1</track_amount><track_date_start>2030-1-1 0:0:0</track_date_start>", true},
        {"<track_amount>1</track_amount><track_date_start>2023-1-1 0:0:0</track_date_start>"
         "<track_date_end>2024-1-1 0:0:0</track_date_end>",
         true},
        {"<track_amount>1</track_amount><track_date_start>2023-1-1 0:0:0</track_date_start>"
         "<track_date_end>2023-11-14 0:0:0</track_date_end>",
         false},
        {"<track_amount>1</track_amount><track_date_start>2023-1-1</track_date_start>"
         "<track_date_end>2024-1-1 0:0:0</track_date_end>",
         false},
        {"<track_amount>1</track_amount><track_date_start>2023-x-1 0:0:0</track_date_start>"
         "<track_date_end>2024-1-1 0:0:0</track_date_end>",
         false},
    };
    // Nothing is reset between the cases, so a load must also turn tracking off again after a case
    // that turned it on.
    for (const auto& c : cases) {
        Load(Document("<touch_tracker>" + std::string(c.tracker) + "</touch_tracker>"));
        EXPECT_EQ(Config::clicks_tracker_enabled, c.is_on) << c.tracker;
    }
}

TEST_F(ConfigLoaderTest, LeavesTheDefaultsWithoutAServer)
{
    ConfigLoader::Init();
    Frames(3);
    EXPECT_EQ(ConfigLoader::state, ConfigLoader::STAT_DISABLED);
    // Without a document the function returns this text instead of failing.
    EXPECT_EQ(ConfigLoader::GetConfigDataAsString(),
              "ERROR: ConfigLoader::GetConfigDataAsString() config_loader == null");
}
