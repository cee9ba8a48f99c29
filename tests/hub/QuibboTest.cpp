/*
 * Runs the whole hub from the intro over the maps into branches and back, with the world map's
 * branches replaced by short written ones whose scene can be made to fail. Tests set the scene's
 * state or press keys and then play frames until the hub's state and sub_state show that a
 * transition is over. The order matters: a scene can be reached only after WaitForScene or
 * OpenBranch, and a later scene is another object. Failures are provoked at several points of this
 * way, and the hub has to end up on the map again.
 */
#include "hub/Quibbo.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/HeardLog.h"
#include "core/TestServer.h"
#include "core/UI/DynamicMask.h"
#include "data/ObjectAlign.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "framework/Intro/Intro.h"
#include "hub/AppData/BranchManager.h"
#include "hub/ChildLock/ChildLock.h"
#include "hub/EntryPoints.h"
#include "hub/GamePlayWindow.h"
#include "hub/MapMainTemplate/PlayMainMapTemplate.h"
#include "hub/MapTemplate/PlayMapTemplate.h"
#include "hub/MoreApps.h"
#include "hub/WholeHub.h"

#include "runtime/data/Json.h"
#include "runtime/files/Store.h"
#include "runtime/input/Input.h"
#include "runtime/picture/Picture.h"
#include "runtime/screen/Screen.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Bumbleglen;
using Kivoro::GamePlay;

namespace
{

/// A scene that counts its touches, and fails when it is told to.
struct Fragile : Kivoro::TemplatePlay
{
    using TemplatePlay::TemplatePlay;

    void Update(double dt) override
    {
        // Throws before the base class updates, so a broken scene makes no progress in any frame.
        if (fails)
            throw Error("the scene is broken");
        TemplatePlay::Update(dt);
    }
    Ref<Kivoro::PlayObj> CheckTouch(const Ref<InputPoint>&) override
    {
        // Counted before the throw, so a touch that fails is counted too. Without a failure the
        // scene claims no object for the touch.
        touches++;
        return fails ? throw Error("the touch is broken") : nullptr;
    }

    int touches = 0;
    bool fails = false;
};
constexpr int FRAGILE = 901;
// Built before the tests run; from then on a scene written with the number 901 becomes a Fragile.
const Kivoro::SceneKind<Fragile> REGISTERED(FRAGILE);

/// The whole hub with the shipped world map. Each of its branches is one such scene.
struct QuibboTest : testing::Test, WholeHub
{
    // Runs before the body of a test, and so before Start, which has to find the branches in the
    // app's folder. In each of them scene 10 leads to 11, the Fragile one, which names 0 as it has
    // no successor.
    QuibboTest()
    {
        using Written = Kivoro::WrittenBranch;
        const Value list = Json::Read(Files::ReadText(shipped + "branch_data.json"));
        for (const Value& branch : list["branches"].Items())
            Files::WriteText(test.folder + "/app/branches/" + branch["keyword"].Text() + "/app_data.xml",
                             Markup::Tag("app_data", Markup::Tag("bundle_id_android", "*bundle_id_android*") +
                                                         Written::Scene(Written::START, 10, 11) +
                                                         Written::Scene(FRAGILE, 11, 0)));
    }

    // Empty while another kind of scene is shown. The scene changes with a restart or a new
    // branch, so it has to be fetched again then.
    Ref<Fragile> Scene() const { return hub->game_play->game_play->game.As<Fragile>(); }
};

} // namespace

TEST_F(QuibboTest, TheIntroWaitsForTheMapAndStartsItAtItsEnd)
{
    Start();
    EXPECT_EQ(Audio::Volume(), 1);
    EXPECT_TRUE(QuibboConfig::first_time_user);
    // Already saved for the next start, while first_time_user stays true during this one.
    EXPECT_EQ(SavedData::GetGlobalInt("returning_user"), 1);
    Back(); // doesn't end the hub
    const int frames = Until([&] { return hub->state == Hub::STAT_GAME_LIST; });
    EXPECT_EQ(hub->intro->FrameLabel(), "in");
    // The map is there before the intro has ended, but takes no part until the intro is hidden.
    EXPECT_EQ(hub->game_list->map_main->state, PlayMainMapTemplate::STAT_DISABLED);
    const int more = Until([&] { return !hub->intro->IsVisible(); });
    // Waiting for the map may lengthen the intro by no more than ten frames.
    EXPECT_LE(frames + more, hub->intro->TotalFrames() + 10);
    EXPECT_EQ(hub->intro->previous_percents, 1);
    EXPECT_EQ(hub->game_list->map_main->state, PlayMainMapTemplate::STAT_ENABLED);
    EXPECT_FALSE(test.application->IsExiting() || ErrorLog::fatal_error);
    EXPECT_EQ(log.Count("Error"), 0) << log.text;
}

TEST_F(QuibboTest, AResizedWindowScalesTheSceneAndTheNextOneIsLaidOutAnew)
{
    Screen& screen = test.application->GetScreen();
    // The rectangle of the window that the stage covers together with its borders.
    const auto edges = [&] {
        return screen.ToDevice({-Data::border_x, -Data::border_y, Data::default_width + 2 * Data::border_x,
                                Data::default_height + 2 * Data::border_y});
    };
    GoToBranchMap();
    // At a height of 768 the scale is 1, so (1360 - 1024) / 2 gives a border of 168.
    screen.Resize(1360, 768);
    Play(2);
    EXPECT_EQ(Data::border_x, 168) << "the map follows the window at once";
    OpenBranch();

    const Ref<Fragile> scene = Scene();
    const DisplayObject& exit = *hub->game_play->game_play->controls.btn_exit;
    const double exit_x = exit.X();
    const auto status = Make<Kivoro::PlayStatusBar>(); // as a map leaves it for its games
    status->Init();
    status->SetAlignment(Kivoro::ObjectAlign::ALIGN_RIGHT);
    Kivoro::GuiStatusBar::obj.Lock()->Add(status);
    const double status_x = status->X();
    // The running scene keeps its layout of 1360 by 768 and is scaled by 680 / 1360 = 0.5. That
    // makes it 384 high, with (768 - 384) / 2 = 192 above it. A trip to the background must not
    // lay it out anew.
    screen.Resize(680, 768);
    Play(2);
    EXPECT_EQ(exit.X(), exit_x);
    EXPECT_EQ(edges(), (Rect{0, 192, 680, 384}));
    test.application->SetForeground(false);
    test.application->SetForeground(true);
    Play(2);
    EXPECT_EQ(edges(), (Rect{0, 192, 680, 384}));

    scene->state = Fragile::STAT_RESTART;
    // The old scene is still held, so the new one can't have its address and the comparison is
    // reliable.
    Until([&] { return Scene() && Scene() != scene; });
    // Only now is the layout made anew. The window is narrower than the stage's shape, so the side
    // borders vanish: the exit moves in by 168 from the left and the status bar by as much from
    // the right.
    EXPECT_EQ(Data::border_x, 0);
    EXPECT_EQ(exit.X(), exit_x + 168);
    EXPECT_EQ(status->X(), status_x - 168);
    EXPECT_EQ(edges().width, 680);
    EXPECT_EQ(hub->dynamic_mask->left_side->BoundsIn(nullptr).Right(), 0);
}

TEST_F(QuibboTest, ABranchOpensThroughCloudsLeadsToTheNextAndIsLeftByTheBackKey)
{
    GoToBranchMap();
    TapIcon();
    Until([&] { return hub->sub_state == Hub::STAT_FADE_IN_OPEN; });
    EXPECT_LE(Until([&] { return hub->state == Hub::STAT_GAME_PLAY; }), 34);
    EXPECT_FALSE(hub->fade_cont->IsVisible() || hub->game_list->IsVisible());
    WaitForScene();

    const std::string next = PlayMapTemplate::GetNextIcon()->keyword;
    Scene()->state = Fragile::STAT_COMPLETED;
    // Also ends when the branch has gone, so that the next check reports it before anything reads
    // a null branch.
    Until([&] { return !hub->branch_data || hub->branch_data->keyword == next; });
    ASSERT_EQ(hub->state, Hub::STAT_GAME_PLAY);
    // The finished game has been taken out and is not lying under the new one.
    EXPECT_EQ(hub->game_play->Count(), 1);
    WaitForScene();

    Back();
    EXPECT_EQ(hub->state, Hub::STAT_RETURNING_TO_MAP);
    Play(20);
    Back(); // doesn't begin the fade again
    // 20 and 12 make 32 frames from the first key. A fade begun again by the second key would take
    // longer than these 12.
    EXPECT_EQ(Until([&] { return hub->state == Hub::STAT_GAME_LIST; }), 12);
    ExpectMap();

    OpenBranch();
    EXPECT_EQ(hub->branch_data->keyword, next); // the map has moved on
    // Without its data the next branch can't follow, so completion leads to the map, and that is
    // no fatal error.
    BranchManager::GetBranch(PlayMapTemplate::GetNextIcon()->keyword)->app_data_xml = {};
    Scene()->state = Fragile::STAT_COMPLETED;
    ExpectMap();
    EXPECT_FALSE(ErrorLog::fatal_error) << log.text;
}

TEST_F(QuibboTest, NoChangeBetweenMapAndBranchIsAHardCut)
{
    constexpr double LARGEST_STEP = 50; // of 255 in a frame
    // Draws the hub into a single white pixel, with the stage point (512, 100) moved onto it, and
    // reads the green channel. Where nothing is drawn it stays 255, which is how an empty scene is
    // recognised.
    const auto brightness = [&] {
        const auto spot = Make<Picture>(1, 1, 0xFFFFFFFF); // the scenes of this test are empty
        spot->Draw(*hub, Matrix{1, 0, 0, 1, -512, -100});  // a place in the map's sky
        return double(spot->Pixel(0, 0) >> 8 & 0xFF);
    };
    // Compares each frame with the one before, beginning with the picture at the time of the call,
    // so a jump in the first frame is noticed too.
    const auto watch_until = [&](const std::function<bool()>& is_reached) {
        double before = brightness();
        Until([&] {
            const double now = brightness();
            EXPECT_LE(std::abs(now - before), LARGEST_STEP) << "from " << before << " to " << now;
            before = now;
            return is_reached();
        });
    };
    GoToBranchMap();
    TapIcon();
    // The state alone is not enough: the clouds may still be clearing, and those frames must be
    // watched as well.
    watch_until([&] { return hub->state == Hub::STAT_GAME_PLAY && brightness() == 255; });

    const std::string next = PlayMapTemplate::GetNextIcon()->keyword;
    Scene()->state = Fragile::STAT_COMPLETED;
    watch_until([&] { return hub->branch_data->keyword == next && brightness() == 255; });

    Input::TouchBegin(0, hub->game_play->game_play->controls.btn_exit->Position());
    Play(2);
    Input::TouchEnd(0, hub->game_play->game_play->controls.btn_exit->Position());
    watch_until([&] { return hub->state == Hub::STAT_GAME_LIST && hub->sub_state == Hub::STAT_NONE; });
}

TEST_F(QuibboTest, EachBranchKeepsItsOwnProgressAndItIsSavedInTheBackground)
{
    GoToBranchMap();
    OpenBranch();
    const std::string first = hub->branch_data->keyword;
    SavedData::AddCoins(30);
    test.application->SetForeground(false);
    // Going to the background mutes the sound and writes the coins, without the branch being
    // closed.
    EXPECT_EQ(Audio::Volume(), 0);
    EXPECT_EQ(SavedData::shared_object->Get("coins").ToText(), "30");
    test.application->SetForeground(true);
    EXPECT_EQ(Audio::Volume(), 1);

    Quibbo::TryOpenNextBranch();
    WaitForScene();
    // The next branch starts with its own count; the 30 coins belong to the first and have to come
    // back with it, even after the reset of the store.
    EXPECT_EQ(SavedData::coins, 0);
    Quibbo::TryCloseBranch();
    ExpectMap();
    Store::Reset();
    BranchManager::OpenBranch(first);
    WaitForScene();
    EXPECT_EQ(SavedData::coins, 30);
}

TEST_F(QuibboTest, ASceneThatFailsInEveryFrameSeesATouchOnceAndCanBeLeft)
{
    GoToBranchMap();
    OpenBranch();
    const Ref<Fragile> scene = Scene();
    scene->fails = true;
    Tap({512, 400}, 2);
    // Two taps give two touches: the error thrown by CheckTouch must not cause the same touch to
    // be offered again in the next frame.
    EXPECT_EQ(scene->touches, 2);
    EXPECT_TRUE(ErrorLog::fatal_error);
    // The state is entered once, however many frames fail after it.
    EXPECT_EQ(log.Count("Quibbo state: 3\n"), 1);
    Back();
    ExpectMap();
}

TEST_F(QuibboTest, ABranchThatCannotBeOpenedLeadsBackToTheMap)
{
    GoToBranchMap();
    const Ref<ClipLibrary> whole = ClipLibrary::Application();
    const std::string nothing = "<clips><clip name='Nothing'/></clips>";
    // A library without the game's clips makes the building of a game fail; it is exchanged for
    // the whole one between the cases.
    const Ref<ClipLibrary> without_game = ClipLibrary::ReadOwn(Bytes(nothing.begin(), nothing.end()));

    TapIcon();
    ClipLibrary::SetApplication(without_game);
    Until([&] { return ErrorLog::fatal_error; });
    ExpectMap();

    ClipLibrary::SetApplication(whole);
    OpenBranch();
    ClipLibrary::SetApplication(without_game);
    Quibbo::TryOpenNextBranch();
    // Here the failure comes with a branch still open, so the hub is already fading from one to
    // the other when it has to turn back.
    EXPECT_EQ(hub->sub_state, Hub::STAT_FADE_OUT_OPEN);
    ExpectMap();

    ClipLibrary::SetApplication(whole);
    // With the clips whole again, the hub gets as far as the game and finds only then that there
    // is no scene to play.
    for (const Ref<BranchData>& branch : BranchManager::branches)
        branch->app_data_xml = Xml::Read("<app_data/>"); // without scenes
    TapIcon();
    Until([&] { return hub->state == Hub::STAT_GAME_PLAY; });
    ExpectMap();
}

TEST_F(QuibboTest, TheGateTakesOneTouchAndTheWindowTheNext)
{
    GoToBranchMap();
    OpenBranch();
    Quibbo::ChildLock::Show();
    // Of the two touches the first closes the gate and goes no further; the second reaches the
    // scene.
    Tap({512, 740}, 2);
    EXPECT_FALSE(hub->child_lock->IsVisible());
    EXPECT_EQ(Scene()->touches, 1);
}

TEST_F(QuibboTest, TwoMinutesInTheBackgroundAtAStretchEndTheHub)
{
    TestServer server;
    // Written before Start, which reads it. The last character of the server's address is cut off.
    Files::WriteText(test.folder + "/app/settings.xml",
                     "<settings><hub_property>UA-1</hub_property><servers><analytics>" +
                         server.address.substr(0, server.address.size() - 1) +
                         "</analytics></servers></settings>");
    Kept analytics(MakerSettings::analytics_url), property(QuibboConfig::google_analytics_id);
    Start();
    // Each stretch lasts 119 seconds. Together they are well over two minutes, but coming to the
    // foreground starts the count again.
    for (int stretch = 0; stretch < 2; stretch++) {
        test.application->SetForeground(true);
        test.application->SetForeground(false);
        for (int second = 0; second < 119; second++)
            test.application->Beat(1);
        ASSERT_FALSE(test.application->IsExiting());
    }
    // 119 + 1.5 is 120.5 seconds at a stretch, just over the limit.
    test.application->Beat(1.5);
    EXPECT_TRUE(test.application->IsExiting());
    test.Beat();
    ASSERT_EQ(server.Count(), 2u);
    EXPECT_EQ(server.Requests()[0].get_param_value("ea"), "Started");
    EXPECT_EQ(server.Requests()[1].get_param_value("ea"), "Closed");
    // The beats add up to 2 * 119 + 1.5 = 239.5 seconds, so the value tells the length of the
    // whole run and not of the last stretch.
    EXPECT_EQ(server.Requests()[1].get_param_value("ev"), "240");
}
