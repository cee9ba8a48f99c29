/*
 * Plays ads inside a running game, with the showroom's libraries answering for the networks.
 * `Start` opens a branch, reads a configuration and lets the first ads load; `SetOutcome` decides
 * how an ad will go; `WatchForCoins` and `CloseAd` do what a player would. The tests then look at
 * the coins, the sound, the waiting screen and the state of the game. Playable ads need no
 * network: they are scenes that `PlayableAdController` puts in place of the played one, and must
 * be registered before they are shown. Ad state is global, so the fixture resets it after each
 * test.
 */
#include "ads/AdMarkup.h"
#include "ads/Ads/AdServicesState.h"
#include "ads/Ads/BannerManager.h"
#include "ads/AirKivoro.h"
#include "ads/Chartboost.h"
#include "ads/Networks/KidozPanelWatch.h"
#include "ads/Networks/StubNetworks.h"
#include "ads/PlayableAd/PlayableAdController.h"
#include "ads/PlayableAd/PlayableAdData.h"
#include "ads/PlayableAd/PlayableAdFrame.h"
#include "core/Configuration/MakerSettings.h"
#include "core/TestServer.h"
#include "data/AppData/AppConfig.h"
#include "framework/GamePlay/SoundtrackList.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/PopUps/PopupContinue.h"
#include "showroom/game/AdLibraries.h"
#include "telemetry/GoogleAnalytics.h"
#include "templates/PlayedBranch.h"
#include "templates/Template51/Template51Play.h"

#include "runtime/loop/Clock.h"

using namespace AdMarkup;
using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;
using Outcome = Showroom::AdLibraries::Outcome;

namespace
{

/// A game on its own, with the showroom's libraries of both networks.
struct AdsInGameTest : PlayedBranch<TemplatePlay>
{
    // No requests go to the tracker or to analytics. The one test that checks them switches them
    // on itself.
    AdsInGameTest()
    {
        mode = GamePlay::Mode::STANDALONE;
        Config::ad_tracker_enabled = false;
        Data::app_analytics = nullptr;
    }
    // The game is left first, while the ad services it uses are still set up. The volume is set
    // back because an ad mutes the sound, and a test may end during one.
    ~AdsInGameTest() override
    {
        Leave();
        AdServices::Reset();
        PlayableAdController::Reset();
        Audio::SetVolume(1);
    }

    // May be called several times in a test: it begins with a reset, a new branch and no coins, so
    // each round counts from 0.
    void Start(const std::string& networks, const std::string& places)
    {
        AdServices::Reset();
        Play(ABOUT, "", "");
        window->gui_coins->pop_up_get_coins->ads_quibbo = true;
        SavedData::coins = 0;
        AdServices::Start(stage);
        AdServices::ReadConfig(Configuration(networks, places));
        AdServices::EnableLogging();
        Wait(2.2); // the first ads load
    }
    // Two places with ads of different keys, so that a test can tell whether a video counts for
    // the one that asked for it.
    void StartWithVideos(int network)
    {
        Start(Network(network), Place("not_enough_coins", Ad(network, "video", "key='coins'")) +
                                    Place("purchase_live", Ad(network, "video", "key='live'")));
    }
    // Gives the ad two frames to open and three to report its end. If it has not opened, only the
    // frames pass, so this also suits ads that fail.
    void CloseAd()
    {
        Frames(2);
        if (libraries->ad->IsVisible())
            libraries->ad->btn_close->SetClicked();
        Frames(3);
    }
    // Goes the player's way to coins: waits until an ad is ready, opens the pop-up, lets it appear
    // and taps its button. If no ad gets ready, the assertion leaves only this method and the
    // calling test goes on.
    void WatchForCoins()
    {
        ASSERT_TRUE(Await([] { return AdServices::CanShowAd("not_enough_coins"); }, 60));
        window->gui_coins->pop_up_get_coins->Activate(true);
        Wait(0.6);
        Tap(window->gui_coins->pop_up_get_coins->btn_get_coins);
    }
    bool IsBackToNormal() const
    {
        return AdServices::state == AdServices::STAT_ENABLED && Audio::Volume() == 1 &&
               !window->gui_waiting->IsVisible() && !window->controls.btn_waiting_close->IsVisible();
    }
    // Calls the handlers of `AirKivoro` directly, so that a report can come at a moment when the
    // showroom's library would send none.
    static void InHouseReports(const char* type)
    {
        AirKivoroEvent event;
        event.type = type;
        AirKivoro::GetInstance()->On(type)(event);
    }

    // `scenes` is the text of one or more `Scene` calls. The returned ad is the registered one, so
    // a test can still change it.
    Ref<PlayableAdData> RegisterPlayable(const std::string& id, const std::string& scenes)
    {
        const auto ad = Make<PlayableAdData>();
        ad->InitWithXML(Xml::Read(Tag("data", Tag("playable_ad_data", scenes))));
        ad->game_ad_id = id;
        PlayableAdController::Register(ad);
        return ad;
    }

    const Ref<Showroom::AdLibraries> libraries = Make<Showroom::AdLibraries>(stage);
    Kept<bool> tracks_ads{Config::ad_tracker_enabled};
    Kept<Ref<GoogleAnalytics>> analytics{Data::app_analytics};
};

} // namespace

// For both networks and four endings of the second ad: the first video pays 200, and the second
// makes it 400 only if it is completed. However it ends, the game must be usable afterwards and
// the network stay enabled.
TEST_F(AdsInGameTest, OnlyACompletedVideoPaysAndWhatFollowsItDoesNotPayAgain)
{
    for (const int network : {CHARTBOOST, IN_HOUSE})
        for (const Outcome second : {Outcome::COMPLETED, Outcome::CLOSED_EARLY, Outcome::FAILS_TO_LOAD,
                                     Outcome::FAILS_WHILE_SHOWING}) {
            SCOPED_TRACE("network " + std::to_string(network) + ", outcome " + std::to_string(int(second)));
            libraries->SetOutcome(Outcome::COMPLETED);
            StartWithVideos(network);
            WatchForCoins();
            EXPECT_EQ(Audio::Volume(), 0);
            CloseAd();
            EXPECT_EQ(SavedData::coins, 200);

            ASSERT_TRUE(Await([] { return AdServices::CanShowAd("not_enough_coins"); }, 60));
            // Set only once the next ad is ready, so that even `FAILS_TO_LOAD` is met when the ad
            // is shown and not while waiting for it.
            libraries->SetOutcome(second);
            EXPECT_EQ(AdServices::ShowAd("not_enough_coins"), second != Outcome::FAILS_TO_LOAD);
            // An ad that fails while showing goes away by itself, so there is nothing to close.
            if (second != Outcome::FAILS_WHILE_SHOWING)
                CloseAd();
            Wait(3);
            EXPECT_EQ(SavedData::coins, second == Outcome::COMPLETED ? 400 : 200);
            EXPECT_EQ(AdServices::ad_completed, second == Outcome::COMPLETED);
            EXPECT_TRUE(IsBackToNormal());
            EXPECT_EQ(ad_manager.Find(network)->state, AdService::STAT_ENABLED);
            AdServices::EnableLogging(); // prints what was collected
            EXPECT_GT(Logged("ADS LOG @["), 0);
            EXPECT_EQ(Logged(SECRET), 0);
        }
}

// An error of an interstitial must not end the rewarded video that is on the screen. Late reports
// about a video that has already paid must not pay again, so the coins stay at 200.
// `StartWithVideos` sets them back to 0 between the two networks.
TEST_F(AdsInGameTest, StrayReportsNeitherPayNorEndAnotherAd)
{
    StartWithVideos(IN_HOUSE);
    WatchForCoins();
    InHouseReports(AirKivoroEvent::INTERSTITIAL_ERROR);
    Frames(2);
    EXPECT_EQ(AdServices::state, AdServices::STAT_SHOWING_AD);
    CloseAd();
    InHouseReports(AirKivoroEvent::REWARDED_VIDEO_ERROR);
    InHouseReports(AirKivoroEvent::REWARDED_VIDEO_CLOSED);
    EXPECT_EQ(SavedData::coins, 200);

    StartWithVideos(CHARTBOOST);
    WatchForCoins();
    CloseAd();
    Chartboost::GetInstance()->ExtStatus("ChartboostDidDismissRewardedVideo", "{}");
    EXPECT_EQ(SavedData::coins, 200);
}

// The button to give up is still hidden after 4.5 seconds and is there a second later. The back
// key works at once, without waiting for it. Neither way pays.
TEST_F(AdsInGameTest, ThePlayerCanGiveUpOnAnAdThatNeverOpens)
{
    libraries->SetOutcome(Outcome::NEVER_OPENS);
    StartWithVideos(IN_HOUSE);
    WatchForCoins();
    Wait(4.5);
    EXPECT_FALSE(window->controls.btn_waiting_close->IsVisible());
    Wait(1);
    ASSERT_TRUE(window->controls.btn_waiting_close->IsVisible());
    Tap(window->controls.btn_waiting_close);
    EXPECT_TRUE(IsBackToNormal());

    StartWithVideos(CHARTBOOST);
    WatchForCoins();
    window->services->BackKeyPressed();
    Frames(2);
    EXPECT_TRUE(IsBackToNormal());
    EXPECT_EQ(SavedData::coins, 0);
}

// The branch that asked for the video is gone when the video ends. The end must still restore the
// volume, and the new branch must not be left waiting.
TEST_F(AdsInGameTest, SoundComesBackWhenTheBranchIsReplacedDuringAVideo)
{
    StartWithVideos(IN_HOUSE);
    WatchForCoins();
    Play(ABOUT, "", "");
    CloseAd();
    EXPECT_TRUE(IsBackToNormal());
}

TEST_F(AdsInGameTest, TheMusicRestsWhileTheKidozPanelIsOpen)
{
    AddFile("5.mp3", EncodeSound(std::vector<float>(44100, 0.1f), SoundKind::WAV));
    Play(ABOUT, Setting("sound_track", "res5", "sound_res"), "");
    const Ref<VelmSound> music = window->soundtracksList->soundtrackList.at(0);
    KidozPanelWatch watch;
    // Open, then closed: the music has to stop and start again. Ending with false also leaves the
    // static flag cleared for later tests.
    for (const bool is_open : {true, false}) {
        KidozWrapper::is_panel_expanded = is_open;
        watch.Update(*scene);
        EXPECT_EQ(music->state == VelmSound::STAT_PLAYING, !is_open);
    }
}

// The offer to continue and the shop for coins both show videos while the offer is open. A video
// closed early does not continue the game, nor does one watched for coins; only a completed video
// of the offer's own does. The 200 coins at the end come from the coin video alone.
TEST_F(AdsInGameTest, AContinueTakesItsOwnVideoAndNoCoins)
{
    StartWithVideos(IN_HOUSE);
    scene->LoseGame(true, TemplatePlay::POP_UP_FIRST);
    Wait(1);
    const Ref<PopupContinue> offer = window->continue_popup;
    libraries->SetOutcome(Outcome::CLOSED_EARLY);
    Tap(offer->btn_watch_ad);
    CloseAd();

    libraries->SetOutcome(Outcome::COMPLETED);
    WatchForCoins();
    CloseAd();
    Wait(4);
    ASSERT_EQ(window->state, GamePlay::STAT_CONTINUE_POPUP) << "the video for coins has counted twice";

    ASSERT_TRUE(Await([] { return AdServices::CanShowAd("purchase_live"); }, 60));
    Tap(offer->btn_watch_ad);
    CloseAd();
    // A second touch while the offer is closing, with an ad that would now fail. The game has to
    // go on all the same.
    libraries->SetOutcome(Outcome::FAILS_TO_LOAD);
    offer->CheckTouch(Make<InputPoint>(offer->btn_watch_ad->BoundsIn(nullptr).Centre())); // while it closes
    EXPECT_TRUE(Await([&] { return window->state == GamePlay::STAT_PLAY; }));
    EXPECT_EQ(SavedData::coins, 200);
}

// A completed video pays 200 for the network and 50 for the card, and the card disappears. After
// any other ending there are no coins and the card stays, so the player can try again.
TEST_F(AdsInGameTest, TheVideoCardOfTheRewardsScenePaysOnlyForACompletedVideo)
{
    // Adds scene 70, of kind 51 and with no scene after it, to the branch; below it is made the
    // rewards scene.
    more_scenes = Scene(51, 70, 0);
    for (const Outcome outcome :
         {Outcome::CLOSED_EARLY, Outcome::FAILS_TO_LOAD, Outcome::FAILS_WHILE_SHOWING, Outcome::COMPLETED}) {
        SCOPED_TRACE("outcome " + std::to_string(int(outcome)));
        libraries->SetOutcome(outcome);
        Start(Network(IN_HOUSE), Place("reward_coins", Ad(IN_HOUSE, "video")));
        app->template_rewards = app->GetTemplateById(70);
        window->LoadRewardTemplate();
        ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_REWARDS; }));
        const auto rewards = window->overlays.Front().As<Template51Play>();
        // Has to be set before the scene comes to the collecting of rewards, where the card is
        // tapped.
        rewards->show_video_ad = true;
        ASSERT_TRUE(
            Await([&] { return rewards->local_state == Template51Play::LocalState::STAT_COLLECT_REWARDS; }));
        Tap(rewards->reward_video_ad);
        EXPECT_EQ(libraries->ad->IsVisible(), outcome != Outcome::FAILS_TO_LOAD);
        if (outcome != Outcome::FAILS_WHILE_SHOWING)
            CloseAd();
        Wait(3);
        EXPECT_EQ(SavedData::coins, outcome == Outcome::COMPLETED ? 200 + 50 : 0)
            << "the network's and its own";
        EXPECT_EQ(rewards->reward_video_ad->IsVisible(), outcome != Outcome::COMPLETED);
        EXPECT_EQ(rewards->state, TemplatePlay::STAT_ENABLED);
        EXPECT_TRUE(IsBackToNormal());
    }
}

// An ad is ready when the overlay opens. That it can still be shown afterwards proves that opening
// the overlay has not used it up.
TEST_F(AdsInGameTest, NoAdTakesThePlaceOfAnOverlay)
{
    more_scenes = Scene(ABOUT, 70, 0);
    Start(Network(IN_HOUSE), Place("between_scenes", Ad(IN_HOUSE, "interstitial")));
    window->ads_quibbo = true;
    app->template_rewards = app->GetTemplateById(70);
    window->LoadRewardTemplate();
    EXPECT_TRUE(Await([&] { return window->state == GamePlay::STAT_REWARDS; }));
    EXPECT_TRUE(AdServices::CanShowAd("between_scenes"));
}

// Compares whole requests with those a local server has received. Tracker and analytics are
// pointed at that server, and the settings changed for it are restored at the end.
TEST_F(AdsInGameTest, TellsTheTrackerAndAnalytics)
{
    TestServer server;
    const Kept tracker(Config::ad_tracker_url), collector(MakerSettings::analytics_url);
    const Kept platform(Config::platform_name), player(SavedData::player_id);
    const Kept tracks(Config::tracker_enabled);
    Config::ad_tracker_url = server.address + "ad_tracker.php";
    MakerSettings::analytics_url = server.address + "collect";
    Config::platform_name = "android";
    Config::tracker_enabled = Config::ad_tracker_enabled = true;
    // The title reads "C&B #1" once parsed and has to appear as "C%26B%20%231" in the requests. Of
    // the key's signs only the tilde is escaped, to "%7E".
    Start(Network(CHARTBOOST, "C&amp;B #1"),
          Place("timed_gift", Ad(CHARTBOOST, "video", "key='a-b_c.d~' ad_id='7'")));
    Data::app_analytics = Make<GoogleAnalytics>();
    Data::app_analytics->ga_id = "UA-1";
    SavedData::player_id = "p";
    const Ref<AdService> network = ad_manager.Find(CHARTBOOST);
    // Puts the start of the load 250 milliseconds back, so that the load time is reported as
    // exactly 0.25 seconds. In the same way 1,500 milliseconds below become the 1.5 of the first
    // ad shown.
    network->load_start_time = Clock::Milliseconds() - 250;
    Chartboost::GetInstance()->ExtStatus("ChartboostDidCacheRewardedVideo", R"({"resultLocation":"other"})");
    network->locations[0]->GetActiveAd()->load_timeout = 100; // so that no second load follows
    ad_manager.start_time = Clock::Milliseconds() - 1500;
    ASSERT_TRUE(AdServices::ShowAd("timed_gift"));
    CloseAd();

    const auto tracked = [&](const std::string& action) {
        return "/ad_tracker.php?action=" + action +
               "&ad_network=C%26B%20%231&ad_id=7&ad_key=a-b_c.d%7E&ad_location=timed_gift&ad_type=video"
               "&ad_campaign_id=null";
    };
    const std::string sender = "&platform=android&bundle_id=" + AppConfig::BundleId() +
                               "&version=305&minor_version=28&app_version=1.0.0";
    const std::string event = "/collect?v=1&tid=UA-1&an=Quibbo&av=1.0&t=event&cid=p&ec=";
    // A set that keeps duplicates: the order in which requests arrive does not matter, but one
    // sent twice fails the test.
    std::multiset<std::string> asked;
    for (const httplib::Request& request : server.Requests())
        asked.insert(request.target);
    EXPECT_EQ(asked, (std::multiset<std::string>{
                         tracked("load") + sender, tracked("show") + sender, tracked("finished") + sender,
                         event + "Ad%20Wrapper%20Event&ea=Video%20Load%20Time&el=Chartboost&ev=0.25",
                         event + "First%20Ad%20Show&ea=available:loaded&el=C%26B%20%231&ev=1.5",
                         event + "Showing%20ad%20video&ea=timed_gift&el=C%26B%20%231"}));
    EXPECT_EQ(SavedData::GetGlobalInt("total_ads_finished"), 1);

    // One word for each log entry, with a star if its tracker request was noted in it. The two
    // leading spaces are two entries without an event type.
    std::string events;
    for (const Value& entry : network->ad_session_log->log_entries)
        events += entry["event_type"].Text() + (entry["event_url_tracked"].IsNone() ? " " : "* ");
    EXPECT_EQ(events, "  initialized load* loaded loaded show* opened completed* canceled ");
}

// The cases fit an object that runs from the first opening brace to the first closing one. Text
// around it does no harm, but a closing brace before it or an object nested in it does. The name
// in the report is the ad's key, "live", and not the place's keyword, and a prefix before the
// event's name is accepted.
TEST_F(AdsInGameTest, ChartboostTakesTheFlatObjectOutOfAReport)
{
    StartWithVideos(CHARTBOOST);
    const Ref<AdData> ad = ad_manager.Find(CHARTBOOST)->FindLocation("purchase_live")->GetActiveAd();
    for (const auto& [level, loads] : {std::pair(R"(x {"resultLocation":"live"} y})", true),
                                       {R"({"resultLocation":"other"})", false},
                                       {R"(} {"resultLocation":"live"})", false},
                                       {R"({"a":{},"resultLocation":"live"})", false},
                                       {"", false}}) {
        // Takes back the loaded state, so that a case cannot pass on the result of the one before.
        ad->SetUsed();
        Chartboost::GetInstance()->ExtStatus("sdk:ChartboostDidCacheRewardedVideo", level);
        EXPECT_EQ(ad->IsLoaded(), loads) << level;
    }
}

// Before a configuration is read there are two services on "amazon", one on "ios", for which the
// test sets an id but no signature, and none on "web". The configuration adds the in-house network
// only where it is missing, so "web" then has one and the other counts stay.
TEST_F(AdsInGameTest, ABranchStartsChartboostWithTheCredentialsOfItsPlatform)
{
    const Kept platform(Config::platform_name);
    Play(ABOUT, "", "");
    app->cb_amazon_app_id = app->cb_amazon_app_signature = app->cb_ios_app_id = "id";
    for (const auto& [name, services] : {std::pair("amazon", 2u), {"ios", 1u}, {"web", 0u}}) {
        AdServices::Reset();
        Config::platform_name = name;
        app->InitChartboost();
        app->InitDravik();
        EXPECT_EQ(ad_manager.ad_services.size(), services) << name;
        AdServices::ReadConfig(Configuration(Network(IN_HOUSE), ""));
        EXPECT_EQ(ad_manager.ad_services.size(), std::max(services, 1u)) << name;
        EXPECT_EQ(ad_manager.ad_services.front()->state, AdService::STAT_ENABLED);
    }
}

// For kind 20 a gameplay object at 650 leaves room, one at 660 does not, and turning the first by
// 45 degrees makes it reach too far. For kind 25 an object at 100 is in the way. A plain button
// does not count, and an image counts only if it links to a scene other than 0.
TEST_F(AdsInGameTest, ABannerMustNotCoverWhatThePlayerNeeds)
{
    Play(ABOUT, "", "");
    const struct
    {
        int kind;
        std::string object;
        bool leaves_room;
    } cases[] = {{20, Object("gameplay_obj", 2, RED, {0, 650}), true},
                 {20, Object("gameplay_obj", 2, RED, {0, 660}), false},
                 {20, Object("gameplay_obj", 2, RED, {0, 650}, "", Tag("rotation", 45)), false},
                 {25, Object("gameplay_obj", 2, RED, {0, 100}), false},
                 {20, Object("button", 2, RED, {0, 760}), true},
                 {20, Object("image", 0, RED, {0, 760}, Setting("scene_link", "0")), true},
                 {20, Object("image", 0, RED, {0, 760}, Setting("scene_link", "12")), false}};
    for (const auto& each : cases)
        EXPECT_EQ(scene->banner_manager->CanShowBanner(each.kind, Xml::Read(each.object)), each.leaves_room)
            << each.object;
}

// None of these ads can start: two scenes that lead to each other have no beginning, one ad uses a
// scene kind that is not registered, and one scene throws in `Init`. After each try the pop-ups,
// the coins and the played scene must be as before.
TEST_F(AdsInGameTest, APlayableAdThatCannotStartLeavesTheSceneAsItWas)
{
    struct BrokenScene : TemplatePlay
    {
        void Init(const Ref<TemplateData>&) override { throw Error("broken"); }
    };
    constexpr int BROKEN = 9922, UNKNOWN = 9923;
    // Static, so that the kind is registered once even if the test is repeated, and stays
    // registered.
    static const SceneKind<BrokenScene> REGISTERED(BROKEN);

    Play(ABOUT, "", "");
    PlayableAdController::Init(stage);
    EXPECT_FALSE(PlayableAdController::Show());
    RegisterPlayable("endless", Scene(ABOUT, 50, 51) + Scene(ABOUT, 51, 50));
    RegisterPlayable("unknown", Scene(ABOUT, 50, 51) + Scene(UNKNOWN, 51, 0));
    RegisterPlayable("broken", Scene(BROKEN, 50, 0));
    for (const char* id : {"absent", "endless", "unknown", "broken"}) {
        EXPECT_FALSE(PlayableAdController::Show(id)) << id;
        Wait(0.5);
        EXPECT_FALSE(PlayableAdController::playing);
        EXPECT_TRUE(PopUpBase::enabled && window->gui_coins->IsVisible());
        EXPECT_EQ(window->game->template_data->scene_id, PLAYED);
        EXPECT_EQ(window->state, GamePlay::STAT_PLAY);
    }
}

// With the timer switched off, the button closes the ad after 5 seconds, long before the 30 that
// the next test waits for.
TEST_F(AdsInGameTest, APlayableAdWithoutATimerCanAlwaysBeClosed)
{
    const Kept timer(Config::playable_ad_show_timer);
    Config::playable_ad_show_timer = false;
    Play(ABOUT, "", "");
    PlayableAdController::Init(stage);
    // `Init` adds the frame as the stage's last child, so it has to be fetched before anything
    // else is added.
    const auto frame = stage->Children().back().As<PlayableAdFrame>();
    RegisterPlayable("ad", Scene(ABOUT, 50, 0));
    ASSERT_TRUE(PlayableAdController::Show());
    Wait(5);
    Tap(frame->close_controller->btn_close);
    Wait(1);
    EXPECT_EQ(window->game->template_data->scene_id, PLAYED);
}

// The ad "new" is chosen, as it has been shown less often than "often", and no ad has the key
// asked for. It begins with scene 50, to which no other scene leads, although 52 is listed first.
TEST_F(AdsInGameTest, APlayableAdCanOnlyBeClosedWhenItsTimeIsUp)
{
    Play(ABOUT, "", "");
    PlayableAdController::Init(stage);
    const auto frame = stage->Children().back().As<PlayableAdFrame>();
    const auto& control = *frame->close_controller;
    RegisterPlayable("often", Scene(ABOUT, 60, 0))->times_shown = 5;
    RegisterPlayable("new", Scene(ABOUT, 52, 0) + Scene(ABOUT, 50, 51) + Scene(ABOUT, 51, 52));
    ASSERT_TRUE(PlayableAdController::Show("no_key"));
    // Half of the 30 seconds. The tap on the button has no effect yet, the timer reads "15s" and
    // the bar is at 0.5.
    Wait(15);
    Tap(control.btn_close);
    EXPECT_EQ(window->game->template_data->scene_id, 50);
    EXPECT_EQ(control.txt_timer->Text(), "15s");
    EXPECT_NEAR(control.bar_progress_mask->ScaleX(), 0.5, 0.01);

    // At 29.85 seconds the scene is completed, and the fade to scene 51 begins. The time runs out
    // before it ends, so the ad has to arrive at its last scene, 52, with the fade gone. Only now
    // does the button lead back to the game.
    Wait(14.85);
    window->GameCompleted(); // the time runs out during this fade
    Wait(2);
    EXPECT_EQ(window->game->template_data->scene_id, 52);
    EXPECT_FALSE(window->gui_fade->IsCovering());
    Tap(control.btn_close);
    Wait(1);
    EXPECT_EQ(window->game->template_data->scene_id, PLAYED);
    EXPECT_FALSE(PlayableAdController::playing || frame->IsVisible());
}
