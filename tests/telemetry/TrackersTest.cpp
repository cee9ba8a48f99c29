/*
 * Checks what the trackers send, and when, by pointing them at servers inside the test and reading
 * the requests that arrive. The fixture sets the address and platform and opens the global and the
 * branch's store before each test. Tests then call a tracker, let the application beat so that
 * requests can travel, and compare the addresses or bodies received. Trackers, settings and stores
 * are static, so what a test changes has to be undone before the next one.
 */
#include "Kept.h"
#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Loading/DataLoader.h"
#include "core/QuietLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/TestServer.h"
#include "data/AppData/AppConfig.h"
#include "data/AppData/AppData.h"
#include "telemetry/BranchAnalytics.h"
#include "telemetry/ServiceIntegrations/CustomEventsTracker.h"
#include "telemetry/ServiceIntegrations/FirebaseService.h"
#include "telemetry/ServiceIntegrations/StatsTracker.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/TestApplication.h"
#include "runtime/base/Text.h"
#include "runtime/data/Digest.h"
#include "runtime/loop/Clock.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using Kivoro::TemplateData;

namespace
{

// In milliseconds, to match Clock::UnixMilliseconds.
constexpr double HOUR = 3600 * 1000;

/// The names in the batched tracker's records, as "event;event;".
std::string EventsIn(const std::string& records)
{
    // Only pieces that begin with e= count. Other fields, such as uid=, and the empty pieces
    // between double semicolons are passed over.
    std::string events;
    for (const std::string& part : Text::Split(records, ";"))
        if (part.starts_with("e="))
            events += part.substr(2) + ";";
    return events;
}

/// Trackers with a server of the test's own and a branch's store open.
class TrackersTest : public testing::Test
{
protected:
    TrackersTest()
    {
        // Members are built before this body runs, so url and platform have taken hold of both
        // settings before they are overwritten here.
        Config::tracker_url = server.address + "tracker.php";
        Config::platform_name = "android";
        SavedData::InitGlobal();
        SavedData::Init("com.example.farm");
    }
    ~TrackersTest() override
    {
        // All of this is static and would carry over into the next test. The batched tracker is
        // disabled while both stores are still open.
        Data::current_app = nullptr;
        StatsTrackerV2::Disable();
        SavedData::shared_object = nullptr;
        SavedData::so_global = nullptr;
    }

    /// The paths and queries that the server was asked for since the last time.
    std::vector<std::string> Asked()
    {
        // Gives requests under way a few beats to arrive before the list is read.
        test.Beat(3);
        std::vector<std::string> targets;
        for (const httplib::Request& request : server.Requests())
            targets.push_back(request.target);
        // The server lists all requests of the test, so those returned earlier are cut from the
        // front, and only the rest is added to seen. With 2 seen and 3 listed, one is returned and
        // seen becomes 3. Cutting must come before adding.
        targets.erase(targets.begin(), targets.begin() + std::ptrdiff_t(seen));
        seen += targets.size();
        return targets;
    }

    QuietLog quiet;
    TestApplication test;
    TestServer server;
    size_t seen = 0;
    Kept<std::string> url{Config::tracker_url};
    Kept<std::string> platform{Config::platform_name};
};

} // namespace

TEST_F(TrackersTest, CompletesAnAddressWithWhatItLacks)
{
    // A platform already in the query is kept, and the text is passed on as it stands: %20 is not
    // encoded a second time.
    StatsTracker::TrackEvent("open", "platform=web&name=a%20b");
    StatsTracker::TrackPromoItemClick(7, 8, StatsTracker::TYPE_ICON);
    Config::tracker_enabled = false;
    StatsTracker::TrackEvent("unheard");
    Config::tracker_enabled = true;
    // With a branch open, the address gains a bundle id and the branch's build version. The & in
    // that version has to become %26, or it would start a new parameter.
    Data::current_app = Make<Kivoro::AppData>();
    Data::current_app->build_version = "2&3";
    StatsTracker::TrackEvent("in_a_branch");
    std::vector<std::string> asked = Asked();
    std::sort(asked.begin(), asked.end()); // they may overtake each other
    EXPECT_EQ(
        asked,
        (std::vector<std::string>{
            "/tracker.php?action=in_a_branch&platform=android&bundle_id=" + Kivoro::AppConfig::BundleId() +
                "&version=305&minor_version=28"
                "&app_version=2%263",
            "/tracker.php?action=open&platform=web&name=a%20b&version=305&minor_version=28",
            "/tracker.php?action=track_promo_item_click&target_id=7&promo_app_id=8&type=i&platform=android"
            "&version=305&minor_version=28"}));
}

TEST_F(TrackersTest, TellsEachDayOfPlayOnce)
{
    // Days are calendar days, not spans of 24 hours. Counted back from 22:13, 23 hours lead to
    // 23:13 the evening before, day 2; 45 hours to 01:13 on that same date, still day 2; 47 hours
    // to 23:13 one date earlier, day 3. An install date in the future gives day 1.
    const double now = Clock::UnixMilliseconds(); // 22:13 on the device's calendar
    const struct
    {
        const char* what;
        double installed; // hours ago
        const char* day;
    } cases[] = {
        {"today", 1, "day=1&"},
        {"yesterday evening", 23, "day=2&"},
        {"yesterday morning", 45, "day=2&"},
        {"the day before", 47, "day=3&"},
        {"the clock was set back", -50, "day=1&"},
    };
    for (const auto& c : cases) {
        // Two cases in a row expect day 2, so the store is emptied to keep the second from passing
        // as already told.
        SavedData::shared_object->Clear();
        SavedData::SetGlobal("install_date", now - c.installed * HOUR);
        StatsTracker::TrackPlayer();
        // Repeated on the same day, this must send nothing: one request is expected for both
        // calls.
        StatsTracker::TrackPlayer();
        const std::vector<std::string> asked = Asked();
        ASSERT_EQ(asked.size(), 1u) << c.what;
        EXPECT_NE(asked[0].find(c.day), std::string::npos) << c.what << ": " << asked[0];
    }
}

TEST_F(TrackersTest, CountsBranchesAndTellsWhatOpenedThem)
{
    const auto app = Make<Kivoro::AppData>();
    // Builds a scene from XML and files it under its id, so that scenes can be chained through
    // next_scene_id, with 0 as the end. Each keyword in switches becomes a setting with the value
    // 1.
    const auto scene = [&](int id, int number, int next, const std::vector<std::string>& switches = {}) {
        Xml xml = Xml::New("template_data");
        xml.Add("template", std::to_string(number));
        xml.Add("scene_id", std::to_string(id));
        xml.Add("next_scene_id", std::to_string(next));
        Xml settings = xml.Add("settings");
        for (const std::string& keyword : switches)
            settings.Add(Xml::Read("<setting keyword=\"" + keyword +
                                   "\"><item name=\"value\" value=\"1\"/><type>0</type></setting>"));
        const auto data = Make<TemplateData>(xml);
        data->app_data = app;
        app->templates_assoc[id] = data;
        return data;
    };
    const Ref<TemplateData> game = scene(5, 20, 0);
    // Scenes 3 and 4 have template 3, yet their branches report template_type 20, found by
    // following next_scene_id to scene 5. For branch_locked, coins alone give 2, coins with ads 5
    // and no switch 0.
    scene(3, 3, 5, {"unlock_with_coins"});
    scene(4, 3, 5, {"unlock_with_coins", "unlock_with_ads"});
    scene(8, 21, 9);
    // Scenes 8 and 9 point at each other, so the search for the template has to end by itself or
    // EnterBranch would never return.
    scene(9, 21, 8); // a ring

    BranchAnalytics::EnterBranch(1, 3, "Farm & fun", app->templates_assoc);
    BranchAnalytics::EnterBranch(1, 4, "Farm", app->templates_assoc);
    // This time belongs to the second visit to branch 1. The close of branch 2 reports its own 7.9
    // seconds cut to 7, not the sum of 10.4.
    BranchAnalytics::Update(2.5);
    BranchAnalytics::EnterBranch(2, 8, "Ring", app->templates_assoc);
    BranchAnalytics::Update(7.9);
    BranchAnalytics::ExitBranch(BranchAnalytics::CLICKED_HOME, game);
    const std::vector<std::string> asked = Asked();
    // Each text ends in & so that its last value can't match just the beginning of a longer one.
    const char* expected[] = {
        "action=track_game_branch_open&branch_id=1&visit_number=1&branch_name=Farm%20%26%20fun&branch_locked="
        "2"
        "&template_type=20&",
        "action=track_game_branch_open&branch_id=1&visit_number=2&branch_name=Farm&branch_locked=5"
        "&template_type=20&",
        "action=track_game_branch_open&branch_id=2&visit_number=1&branch_name=Ring&branch_locked=0"
        "&template_type=21&",
        "action=track_game_branch_close&branch_id=2&finished=0&time_spent=7&branch_name=Ring&",
    };
    EXPECT_EQ(asked.size(), std::size(expected));
    const std::string all = Text::Join(asked, "\n"); // they may overtake each other
    for (const char* event : expected)
        EXPECT_NE(all.find(event), std::string::npos) << event << " in\n" << all;
    // Three branches were entered and one was left. The stack is static and is emptied for the
    // tests that follow.
    EXPECT_EQ(BranchAnalytics::data_stack.size(), 2u);
    BranchAnalytics::data_stack.clear();
}

TEST_F(TrackersTest, SendsEventsInBatchesAndKeepsThoseThatFail)
{
    // The replies are given in this order: the second batch fails, the first and third succeed.
    TestServer batches({{200}, {500}, {200}});
    const Kept path(Config::stats_tracker_path);
    const Kept enabled(Config::stats_tracker_enabled);
    Config::stats_tracker_path = batches.address + "tracker_*num*.php";
    // Goes in steps of one second with a beat after each, so that a request can be sent and
    // answered while the tracker's time runs on.
    const auto run = [&](double seconds) {
        for (double time = 0; time < seconds; time++) {
            StatsTrackerV2::Update(1);
            test.Beat();
        }
    };
    // The body carries zsize=, a length, a semicolon and that many packed bytes. The length must
    // decide where the data ends, since packed bytes can contain a semicolon too. In a body that
    // begins with zsize=120; start is 6, the semicolon is at 9 and the data begins at 10.
    const auto events_of = [&](size_t batch) {
        const std::string body = batches.Requests().at(batch).body;
        const size_t start = body.find("zsize=") + 6;
        const size_t data = body.find(';', start) + 1;
        const Bytes packed(body.begin() + long(data),
                           body.begin() + long(data) + std::stol(body.substr(start)));
        const Bytes text = Decompress(packed);
        return EventsIn({text.begin(), text.end()});
    };

    StatsTrackerV2::TrackOpenShop(); // not started: dropped
    StatsTrackerV2::Init();
    StatsTrackerV2::TrackStartScene(17);
    EXPECT_EQ(StatsTrackerV2::events_data, "uid=" + SavedData::player_id + ";sid=" + SavedData::session_id +
                                               ";t=2023-11-14T22:13:20.000;v=8;e=start_scene;scene_id=17;;");
    // The event is held back, not dropped: it goes out in the first batch once the setting is on.
    run(45);
    EXPECT_EQ(batches.Count(), 0u) << "not switched on yet";
    Config::stats_tracker_enabled = true;
    run(45);
    ASSERT_EQ(batches.Count(), 1u);
    EXPECT_EQ(events_of(0), "start_scene;");

    StatsTrackerV2::TrackExitScene();
    run(40); // fails
    // Recorded while the failed batch still waits, this event must join exit_scene and come after
    // it in the next attempt.
    StatsTrackerV2::TrackOpenShop();
    EXPECT_EQ(StatsTrackerV2::state, StatsTrackerV2::STAT_ENABLED_ERR);
    // The wait grows after a failure: 40 seconds were enough for the batch before, but 50 bring no
    // new attempt here and 20 more do.
    run(50);
    EXPECT_EQ(batches.Count(), 2u);
    run(20);
    ASSERT_EQ(batches.Count(), 3u);
    EXPECT_EQ(events_of(2), "exit_scene;open_shop;");
    EXPECT_EQ(StatsTrackerV2::state, StatsTrackerV2::STAT_ENABLED);
    EXPECT_EQ(batches.Requests()[0].target, batches.Requests()[2].target);

    // An address that can't be requested counts as a failure as well, and the event stays in the
    // queue.
    StatsTrackerV2::TrackOpenShop();
    Config::stats_tracker_path = "http://no address";
    run(45);
    EXPECT_EQ(StatsTrackerV2::state, StatsTrackerV2::STAT_ENABLED_ERR);
    EXPECT_EQ(EventsIn(StatsTrackerV2::events_data), "open_shop;");
}

// Update is never called here, so nothing is sent and the events can survive only in the store.
// Deactivating moves them there, which empties events_data, and the second Init brings them back.
// A later save must add to an earlier one, or the events before the first Deactivate would be
// lost.
TEST_F(TrackersTest, LosesNoEventToTheBackgroundOrTheEnd)
{
    StatsTrackerV2::Init();
    StatsTrackerV2::TrackOpenShop();
    StatsTrackerV2::Activate(); // from an overlay, which doesn't deactivate it
    StatsTrackerV2::Deactivate();
    StatsTrackerV2::Deactivate();
    EXPECT_EQ(StatsTrackerV2::events_data, "");
    StatsTrackerV2::Activate();
    EXPECT_TRUE(StatsTrackerV2::OnAppClose());
    StatsTrackerV2::Init();
    EXPECT_EQ(EventsIn(StatsTrackerV2::events_data),
              "open_shop;app_activate;app_deactivate;app_deactivate;app_activate;close_app;");
}

TEST_F(TrackersTest, PostsACustomEventOnlyWhenNothingOfItIsMissing)
{
    const Kept address(MakerSettings::custom_events_url);
    MakerSettings::custom_events_url = server.address + "custom.php";
    // The first three calls lack a branch, its id and a label in turn. They are dropped without a
    // request, so only the fourth reaches the server.
    CustomEventsTracker::TrackEvent("ads", "no branch", "first", "1");
    Data::current_app = Make<Kivoro::AppData>();
    Data::current_app->bundle_id = "";
    CustomEventsTracker::TrackEvent("ads", "no id", "first", "1");
    Data::current_app->bundle_id = "com.example.farm";
    CustomEventsTracker::TrackEvent("ads", "no label", "", "1");
    CustomEventsTracker::TrackEvent("ads", "shown", "a&b", "1");
    ASSERT_EQ(Asked(), std::vector<std::string>{"/custom.php?bundle_id=com.example.farm&event_category=ads"
                                                "&event_action=shown&event_label=a%26b&value=1"});
    // The parameters travel in the address although the method is POST.
    EXPECT_EQ(server.Requests()[0].method, "POST");
}

TEST_F(TrackersTest, StartsFirebaseWhereTheDeviceHasIt)
{
    struct Library : Extension
    {
        Value Call(const std::string& function, const std::vector<Value>& arguments) override
        {
            calls += function + "(" + (arguments.empty() ? "" : arguments[0].ToText()) + ")";
            // The same answer serves every function, so isSupported is told yes and the start goes
            // on to initializeApp.
            return true;
        }
        std::string calls;
    };
    // No library is registered yet, so the service stays off. The event is lost rather than held
    // for later: ad_finished_1 is not among the calls expected below.
    FirebaseService::Init("key");
    FirebaseService::TrackAdFinishedEvent(1, "a", "b", "c");
    EXPECT_FALSE(FirebaseService::initialized);

    // Being static, it can be used in the lambda without a capture.
    static Ref<Library> library = Make<Library>();
    const Extension::Library registered(FirebaseService::EXTENSION_ID, [] { return library; });
    FirebaseService::Init("key");
    FirebaseService::TrackAdFinishedEvent(3, "a", "b", "c");
    EXPECT_EQ(library->calls, "init(key)isSupported()initializeApp()logEvent(ad_finished_3)");
    // The flag is static and would otherwise stay set for later tests.
    FirebaseService::initialized = false;
}
