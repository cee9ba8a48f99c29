/*
 * Checks how ad networks are configured, chosen, held back, loaded and logged, without playing a
 * game. Some tests put `EagerNetwork` services straight into the shared `ad_manager` with `Add`;
 * others let `AdServices::ReadConfig` create the services from `AdMarkup` text. `Show` and
 * `AdServices::Update` then drive them, and time passes only as far as a test says. The state of
 * `AdServices` is global, so the fixture resets it before and after each test. Other globals are
 * put back by `Kept`, and replaced extensions by hand.
 */
#include "ads/AdMarkup.h"
#include "ads/Ads/AdServicesState.h"
#include "ads/AirKivoro.h"
#include "ads/Networks/StubNetworks.h"
#include "ads/PlayableAd/AdZipLoader.h"
#include "core/Configuration/Config.h"
#include "core/HeardLog.h"
#include "core/Storage/SavedData.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/ConfigLoader.h"
#include "telemetry/ServiceIntegrations/FirebaseService.h"

#include "runtime/TestApplication.h"
#include "runtime/base/Random.h"
#include "runtime/device/Extension.h"

#include <gtest/gtest.h>
#include <set>

using namespace AdMarkup;
using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

/// A network whose ads are always loaded and end at once.
struct EagerNetwork : AdService
{
    using AdService::AdService;
    using AdService::TrackEvent;
    bool ShowAd() override { return accepts; }
    // Counts the request and answers true, as the count is never 0 after the increment. Nothing
    // here marks the ad as loaded, so to `AdServices` the load stays unanswered.
    bool LoadAd(AdData&) override { return ++loads; }

    bool accepts = true;
    int loads = 0;
};

struct AdServicesTest : testing::Test
{
    AdServicesTest()
    {
        AdServices::Reset();
        AdServices::EnableShow();
        IAPList::ads_enabled = true;
    }
    ~AdServicesTest() override { AdServices::Reset(); }

    // Adds a place with one ad. A service that already has this id is used again, so that several
    // calls can give one network several places.
    static Ref<EagerNetwork> Add(int id, const std::string& keyword, const std::string& type,
                                 const std::string& attributes = "", bool is_loaded = true)
    {
        Ref<EagerNetwork> service = ad_manager.Find(id).As<EagerNetwork>();
        if (!service)
            ad_manager.ad_services.push_back(service = Make<EagerNetwork>(id));
        service->state = AdService::STAT_ENABLED;
        service->allow_recycle = true;
        const auto place =
            service->AddLocation(keyword, "", Xml::Read(Place(keyword, Ad(id, type, attributes))));
        if (is_loaded)
            place->GetActiveAd()->SetLoaded();
        // Set by hand, because `Add` goes past `ReadConfig`, which otherwise does it.
        AdServices::state = AdServices::STAT_ENABLED;
        return service;
    }
    /// Returns the network that showed an ad, or 0.
    static int Show(const std::string& keyword)
    {
        // The active service is only looked at after a success; a refused request gives 0.
        const int id = AdServices::ShowAd(keyword) ? ad_manager.active_service->service_id : 0;
        // An update in which no time passes, so that requests do not shorten the countdowns.
        AdServices::Update(0);
        return id;
    }
    // Returns how often each network won. The fixed seed makes the draws the same in every run,
    // and key 0 counts the requests that nobody served.
    std::map<int, int> Winners(int requests)
    {
        Random::Seed(22);
        std::map<int, int> wins;
        for (int i = 0; i < requests; i++)
            wins[Show("timed_gift")]++;
        return wins;
    }

    TestApplication test;
    HeardLog log;
    // Initialized before the constructor's body sets the flag, so it holds the value from before
    // the test. It restores that after the destructor's body has run.
    Kept<bool> ads_enabled{IAPList::ads_enabled};
};

} // namespace

// The lowest number goes first. Network 3 has 0 but no loaded ad, so network 2 with 1 wins all
// requests. Once it refuses, the same request goes on to network 1.
TEST_F(AdServicesTest, ChoosesByPriorityAndTakesTheNextWhenANetworkRefuses)
{
    Add(1, "timed_gift", "video", "priority='2'");
    const auto best = Add(2, "timed_gift", "video", "priority='1'");
    Add(3, "timed_gift", "video", "priority='0'", /*is_loaded=*/false);
    EXPECT_EQ(Winners(10'000)[2], 10'000);
    best->accepts = false;
    EXPECT_EQ(Show("timed_gift"), 1);
}

// Rates are percentages of all requests: 30 and 50 of 100 make 3,000 and 5,000 of 10,000, and
// network 3, which has no rate, gets the other 2,000. The tolerance of 150 is at least three
// standard deviations for each of them.
TEST_F(AdServicesTest, FillRatesAreChances)
{
    Add(1, "timed_gift", "video", "priority='0' fill_rate='30'");
    Add(2, "timed_gift", "video", "priority='1' fill_rate='50'");
    Add(3, "timed_gift", "video", "priority='2'"); // gets what the lottery leaves
    auto wins = Winners(10'000);
    EXPECT_NEAR(wins[1], 3000, 150);
    EXPECT_NEAR(wins[2], 5000, 150);
    EXPECT_NEAR(wins[3], 2000, 150);
}

// Of the list "9;3;2;3" the entries 3, 2 and 3 are used up one by one, each putting its network
// ahead for one ad. Then the plain priorities count again and network 1 wins. There is no network
// 9, so its entry stays in the list without blocking those behind it.
TEST_F(AdServicesTest, EachEntryOfAPriorityListPromotesItsNetworkOnce)
{
    AdServices::ReadConfig(Configuration(Network(101), "",
                                         "<ad_priorities><ad_priority type='video'>9;3;2;3</ad_priority>"
                                         "<ad_priority type='banner'>2</ad_priority></ad_priorities>"));
    for (const int id : {1, 2, 3})
        Add(id, "timed_gift", "video", "priority='" + std::to_string(id) + "'");
    for (const int expected : {3, 2, 3})
        EXPECT_EQ(Show("timed_gift"), expected);
    EXPECT_EQ(Winners(10'000)[1], 10'000);
    EXPECT_EQ(ad_manager.ad_priorities["video"], std::vector<std::string>{"9"});
}

// Banners and forced ads have countdowns of their own, each with a first and a next wait.
TEST_F(AdServicesTest, CountdownsHoldBackForcedAdsAndBanners)
{
    AdServices::ReadConfig(
        Configuration(Network(101), "",
                      "<first_ad_delay>30</first_ad_delay><next_ad_delay>90</next_ad_delay>"
                      "<first_banner_delay>10</first_banner_delay>"
                      "<next_banner_delay>50</next_banner_delay>"));
    for (const char* keyword : {"between_scenes", "forced", "timed_gift"})
        Add(1, keyword, "interstitial");
    Add(1, "scene_banner", "banner");
    // Added up, the waits give these times. Banners show at 10 and, 50 seconds later, at 60.
    // "between_scenes" shows at 30 and is refused at 119. "timed_gift" is not held back at 119,
    // but starts the wait of 90 again, so the next forced ad comes at 209 and not at 120. "forced"
    // is refused at 419, shows at 420 and is refused again 419 seconds later.
    const struct
    {
        double wait;
        const char* keyword;
        bool shows;
    } steps[] = {{9, "scene_banner", false},    {1, "scene_banner", true},   {19, "between_scenes", false},
                 {1, "between_scenes", true},   {29, "scene_banner", false}, {1, "scene_banner", true},
                 {59, "between_scenes", false}, {0, "timed_gift", true},     {89, "between_scenes", false},
                 {1, "between_scenes", true},   {210, "forced", false},      {1, "forced", true},
                 {419, "forced", false}};
    for (const auto& step : steps) {
        AdServices::Update(step.wait);
        EXPECT_EQ(Show(step.keyword) != 0, step.shows) << "step " << &step - steps;
    }
}

// "movie_theater" is the place that still works without `ads_enabled`. `CanShowAd` says no there
// although `ShowAd` succeeds, so the two answers may differ. `DisableShow` stops this place as
// well.
TEST_F(AdServicesTest, OnlyTheKioskShowsAdsWhenTheyAreSwitchedOff)
{
    Add(1, "movie_theater", "video");
    Add(1, "timed_gift", "video");
    IAPList::ads_enabled = false;
    EXPECT_FALSE(AdServices::CanShowAd("movie_theater"));
    EXPECT_EQ(Show("timed_gift"), 0);
    EXPECT_EQ(Show("movie_theater"), 1);
    AdServices::DisableShow();
    EXPECT_EQ(Show("movie_theater"), 0);
}

TEST_F(AdServicesTest, AnUnansweredLoadIsRepeatedEverLessOften)
{
    const auto network = Add(1, "timed_gift", "video", "", /*is_loaded=*/false);
    network->locations[0]->GetActiveAd()->load_time = 2;
    std::vector<int> seconds;
    // One step a second. A load is noted when the network's count exceeds the number noted so far.
    for (int second = 0; second < 400; second++) {
        AdServices::Update(1);
        if (network->loads > int(seconds.size()))
            seconds.push_back(second);
    }
    // The waits between the four loads are 31, 50 and 250 seconds. The log holds one "load" entry
    // for each of them.
    EXPECT_EQ(seconds, (std::vector{0, 31, 81, 331})); // the first wait is the load lock's
    EXPECT_EQ(network->ad_session_log->CountEntriesWhere(AdServiceLogData::EventTypeIs("load")), 4);
}

// Five networks are listed but three services come of them: the in-house one and two with id 5.
// Network 4 is switched off by its settings, and 19 yields no service.
TEST_F(AdServicesTest, ReadsNetworksPlacesAndKeys)
{
    AdServices::ReadConfig(Configuration(
        Network(IN_HOUSE) + Network(5, "AdMob") + Network(4, "", "<enabled>0</enabled>") + Network(19) +
            Network(5),
        Place("start", Ad(4, "video") + Ad(5, "banner", "fill_rate='25'") +
                           Ad(IN_HOUSE, "video", "key='a;b;c'") + Ad(IN_HOUSE, "video", "priority='x'"))));
    ASSERT_EQ(ad_manager.ad_services.size(), 3u);
    EXPECT_EQ(AdServices::state, AdServices::STAT_ENABLED);

    std::string records;
    for (const Ref<AdData>& ad : ad_manager.Find(IN_HOUSE)->FindLocation("start")->ads_data)
        records += ad->key + ":" + std::to_string(ad->priority) + " ";
    // The key "a;b;c" makes three ads, of which the first has priority 2 and the others -1. The
    // last ad has no key, and its priority "x" is read as 0.
    EXPECT_EQ(records, "a:2 b:-1 c:-1 :0 ");

    // The later of two services with one id gets the places. Being a stub, it never shows them.
    EXPECT_TRUE(ad_manager.ad_services[1]->locations.empty());
    const Ref<AdLocation> banner = ad_manager.ad_services[2]->locations.at(0);
    // The configuration gives the rate in percent, 25, and the ad keeps it as a fraction.
    EXPECT_EQ(banner->GetActiveAd()->fill_rate, 0.25);
    EXPECT_TRUE(banner->IsLoaded());
    EXPECT_FALSE(AdServices::CanShowAd("start"));
    EXPECT_EQ(ad_manager.ad_services[2].As<AdMobWrapper>()->app_id, "app");

    AdServices::PrintStatus();
    EXPECT_EQ(log.Count("Location [0]: start,\t type = banner,loaded = true, show count = 0"), 1) << log.text;
}

// An empty document, or one without an ad part, disables the services but leaves the player's flag
// alone. An explicit "no" clears both. Networks that yield no service clear the flag only, while
// the state stays enabled.
TEST_F(AdServicesTest, ConfigurationsWithoutAdsSwitchThemOff)
{
    const struct
    {
        Xml document;
        int state;
        bool ads_enabled;
    } cases[] = {
        {{}, AdServices::STAT_DISABLED, true},
        {Xml::New("data"), AdServices::STAT_DISABLED, true},
        {Configuration(Network(5), "", "<ads_enabled>no</ads_enabled>"), AdServices::STAT_DISABLED, false},
        {Configuration(Network(19), ""), AdServices::STAT_ENABLED, false}};
    for (const auto& each : cases) {
        // An earlier case may have cleared it.
        IAPList::ads_enabled = true;
        AdServices::ReadConfig(each.document);
        EXPECT_EQ(std::pair(AdServices::state, IAPList::ads_enabled),
                  std::pair(each.state, each.ads_enabled));
        EXPECT_TRUE(ad_manager.ad_services.empty());
    }
}

// The configuration is handed over as if it had just been downloaded, and the next update reads
// it. That update throws. The one after it must neither throw nor report again.
TEST_F(AdServicesTest, AFailedReadIsReportedOnceWithoutKeysAndLeavesNoAds)
{
    const Kept state(ConfigLoader::state);
    const Kept data(ConfigLoader::data);
    AdServices::InitDravik();
    AdServices::Start(test.stage);
    ConfigLoader::state = ConfigLoader::STAT_LOADED;
    // The place "map_panel" comes first and is sound by itself. That it cannot show an ad
    // afterwards proves that nothing read before the failure stays in use. The key of 9,999
    // semicolons splits into 10,000 empty parts.
    ConfigLoader::data = Configuration(
        Network(IN_HOUSE), Place("map_panel", Ad(IN_HOUSE, "panel")) +
                               Place("start", Ad(IN_HOUSE, "video", "key='" + std::string(9999, ';') + "'")));
    EXPECT_THROW(AdServices::Update(1), Error);
    AdServices::Update(1);
    EXPECT_EQ(AdServices::state, AdServices::STAT_DISABLED);
    EXPECT_EQ(ad_manager.ad_services.size(), 1u);
    EXPECT_FALSE(AdServices::CanShowAd("map_panel"));
    EXPECT_EQ(log.Count("Config XML: <data>"), 1);
    EXPECT_EQ(log.Count(SECRET), 0);
}

// The test installs no extension. Chartboost's service is disabled by that, while the in-house
// service and `AdServices` as a whole stay enabled.
TEST_F(AdServicesTest, ANetworkWithoutItsLibraryStaysOffAlone)
{
    AdServices::ReadConfig(Configuration(Network(CHARTBOOST) + Network(IN_HOUSE),
                                         Place("start", Ad(CHARTBOOST, "video") + Ad(IN_HOUSE, "video"))));
    EXPECT_EQ(AdServices::state, AdServices::STAT_ENABLED);
    EXPECT_EQ(ad_manager.Find(CHARTBOOST)->state, AdService::STAT_DISABLED);
    EXPECT_EQ(ad_manager.Find(IN_HOUSE)->state, AdService::STAT_ENABLED);
    AdServices::Update(1);
    EXPECT_FALSE(AdServices::CanShowAd("start"));
}

// Sixty finished ads give five events, at 10, 20, 30, 40 and 50; the sixtieth gives none.
TEST_F(AdServicesTest, ReportsEveryTenthFinishedAdUpToTheFiftieth)
{
    struct Firebase : Extension
    {
        Value Call(const std::string& function, const std::vector<Value>& arguments) override
        {
            if (function == "logEvent")
                events += arguments[0].Text() + ":" + arguments[1]["ad_location"].Text() + " ";
            return true;
        }
        std::string events;
    };
    const auto firebase = Make<Firebase>();
    const Kept initialized(FirebaseService::initialized), tracks(Config::ad_tracker_enabled);
    const Kept store(SavedData::so_global);
    // `Replace` returns what was registered before. It can go back right after `Init`, because
    // `FirebaseService` keeps the extension that it got there.
    const auto own = Extension::Replace(FirebaseService::EXTENSION_ID, [&] { return firebase; });
    FirebaseService::Init("");
    Extension::Replace(FirebaseService::EXTENSION_ID, own);
    SavedData::InitGlobal();
    Config::ad_tracker_enabled = false;

    const auto network = Add(1, "start", "video");
    for (int ad = 0; ad < 60; ad++)
        network->TrackEvent(AdService::EVENT_FINISHED, network->locations[0]);
    EXPECT_EQ(firebase->events, "ad_finished_10:start ad_finished_20:start ad_finished_30:start "
                                "ad_finished_40:start ad_finished_50:start ");
}

// The expected text shows the rules: `Init` writes the first entry, an update changes only the
// entry that matches, and a log without entries is written as an empty list.
TEST_F(AdServicesTest, TheEventLogCanBeSearchedAndWritten)
{
    using Log = AdServiceLogData;
    EXPECT_FALSE(Log::OutputAllLogs());
    const auto first = Make<Log>(), second = Make<Log>();
    first->log_entries.clear();
    second->log_entries.clear();
    first->Init(17);
    test.application->Beat(0.5, false);
    first->CreateNewEntry("event_type", "show");
    first->UpdateLastWhere(Log::ParamIs("network", "17"), "id", 3);
    EXPECT_EQ(Log::OutputAllLogs(),
              R"([[{"network":17,"time_created":0,"id":3},{"event_type":"show","time_created":0.5}],)"
              "\n[]]");
    // `ParamIsOneOf` does not take the text "17" for the number 17, although `ParamIs` above has
    // found the entry by that text.
    EXPECT_EQ(first->CountEntriesWhere(Log::ParamIsOneOf("network", {"17"})), 0);
    EXPECT_EQ(first->CountEntriesWhere(Log::OlderThan(0.5)), 1);
    EXPECT_EQ(first->CountEntriesWhere(Log::EarlierThan(0.5, false)), 1);
    // Without a match the answer is a value that is none, not an empty list.
    EXPECT_TRUE(second->GetAllWhere(Log::IdIs(3)).IsNone());
}

TEST_F(AdServicesTest, TheInHouseNetworkStaysOffUnlessItsLibraryTakesEverySetting)
{
    // Stands in for the in-house library. It notes the functions called, checks that the key is
    // never passed on as it is, and throws at the function named in `failing`.
    struct Library : Extension
    {
        Value Call(const std::string& function, const std::vector<Value>& arguments) override
        {
            if (function == failing)
                throw Error("broken");
            calls.push_back(function);
            for (const Value& argument : arguments)
                EXPECT_NE(argument.ToText(), SECRET) << function;
            return true;
        }
        std::string failing;
        std::vector<std::string> calls;
    };
    const auto library = Make<Library>();
    constexpr const char* ID = "com.kivoro.ane.AirKivoro";
    const auto own = Extension::Replace(ID, [&] { return library; });
    // Makes `AirKivoro` look for its extension again. It is needed after each replacement, here
    // and at the end.
    AirKivoro::Reset();

    AdServices::ReadConfig(Configuration(Network(IN_HOUSE), ""));
    EXPECT_EQ(ad_manager.Find(IN_HOUSE)->state, AdService::STAT_ENABLED);
    EXPECT_EQ(std::set(library->calls.begin(), library->calls.end()).size(), 35u) << "each call is made once";
    EXPECT_EQ(library->calls.at(0), "InitDravik");

    AdServices::Reset();
    // The function called last is made to fail, so the others have succeeded by then. Even this
    // one failure must keep the network off.
    library->failing = library->calls.back();
    AdServices::ReadConfig(Configuration(Network(IN_HOUSE), ""));
    EXPECT_EQ(ad_manager.Find(IN_HOUSE)->state, AdService::STAT_DISABLED);

    AdServices::Reset();
    Extension::Replace(ID, own);
    AirKivoro::Reset();
}

// `GetNew` hands out the same loader for as long as it is idle. While one loads "sea", a second
// load of "sea" is refused but "farm" is allowed.
TEST_F(AdServicesTest, AnArchiveLoaderIsReusedUnlessItIsBusyAndReportsItsEndOnce)
{
    const Kept loaders(AdZipLoader::instances);
    const Ref<AdZipLoader> loader = AdZipLoader::GetNew();
    EXPECT_EQ(AdZipLoader::GetNew(), loader);
    loader->id = "sea";
    loader->state = AdZipLoader::STAT_LOADING;
    EXPECT_NE(AdZipLoader::GetNew(), loader);
    EXPECT_FALSE(AdZipLoader::CanLoadAd("sea"));
    EXPECT_TRUE(AdZipLoader::CanLoadAd("farm"));

    loader->state = AdZipLoader::STAT_EXTRACTING;
    loader->zip_files_count = 4;
    // A lambda that becomes a plain function pointer cannot capture, hence the static. It is set
    // on a line of its own, as a static's initializer would run only once if the test were
    // repeated.
    static int ends;
    ends = 0;
    loader->CallbackLoaded = +[](AdZipLoader&) { ends++; };
    // With 3 of 4 files unpacked the loader is still busy, and with 4 it is done. The second 4
    // checks that a further update does not report the end again.
    for (const int unpacked : {3, 4, 4}) {
        loader->current_entry = unpacked;
        AdZipLoader::UpdateInstances();
        EXPECT_EQ(loader->state == AdZipLoader::STAT_LOADED, unpacked == 4);
    }
    EXPECT_EQ(ends, 1);
}
