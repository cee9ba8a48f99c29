/*
 * Records touches in played scenes, reads the uploads on a local server and feeds them back as a
 * preview, to check that a replay matches the original and leaves the device's own data alone.
 * Uploads and downloads share the address in Config::base_url, which Serve points to a new server.
 * For previews, the answers and the panel's mode are set before the window opens, and the tests
 * then steer through the panel's controls. The panel and the settings are static, so the fixture
 * resets them at the end.
 */
#include "core/Loading/URLRequestHelper.h"
#include "core/TestServer.h"
#include "core/UI/GlobalMessage.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/WindowPreview.h"
#include "framework/Scene/SceneTester.h"
#include "telemetry/SceneTesting/Heatmaps.h"
#include "telemetry/SceneTesting/PreviewControl.h"
#include "telemetry/SceneTesting/ReplayViews.h"
#include "telemetry/SceneTesting/TouchDownload.h"
#include "templates/PlayedBranch.h"
#include "templates/Template20/Template20Play.h"

#include "runtime/data/Json.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;
using Panel = SceneTesting::PreviewControl;
using Recorder = SceneTesting::SceneTesting;

namespace
{

// The end of the headers in the upload's file part; the file's content follows at once.
const std::string FILE_START = "application/octet-stream\r\n\r\n";

// The content ends at the first carriage return, which touch data, made of numbers and semicolons,
// does not contain.
std::string FileIn(const httplib::Request& upload)
{
    const std::string rest = Text::Split(upload.body, FILE_START).back();
    return rest.substr(0, rest.find('\r'));
}

// Its touch data is a single touch of two points. A point is x, y and time, and a doubled
// semicolon ends a touch.
std::string Record(int scene_id, double seconds, const std::string& saved_data = "")
{
    return R"({"touch_data": "5;5;0;5;5;0.1;;", "rand_seed": 9, "scene_id": )" + std::to_string(scene_id) +
           ", \"scene_duration\": " + std::to_string(seconds) + ", \"saved_data\": \"" + saved_data + "\"}";
}

TestAnswer Records(const std::vector<std::string>& records)
{
    return {200, "{\"data\": [" + Text::Join(records, ",") + "]}"};
}

struct TouchTracking : PlayedBranch<Template20Play>
{
    TouchTracking()
    {
        stage->Add(toast);
        Serve({TestAnswer()});
    }
    ~TouchTracking() override
    {
        Config::clicks_tracker_enabled = false;
        Leave();
        WindowPreview::test_preview_control = nullptr;
        Panel::Reset();
    }

    // The new server has no requests yet, so counts begin at 0 again after each call.
    void Serve(const std::vector<TestAnswer>& answers)
    {
        server = std::make_unique<TestServer>(answers);
        Config::base_url = server->address;
    }
    // Leaves out the requests that ask for something other than one player's record.
    size_t PlayerRequests()
    {
        return size_t(std::ranges::count_if(
            server->Requests(), [](const auto& asked) { return asked.has_param("player_preview"); }));
    }

    /// Three games in a row, each with three shuffled cards.
    void OpenGames()
    {
        std::string objects, scenes = Tag("bundle_id_android", "org.old.cards") + Scene(START, FIRST, PLAYED);
        // Targets and cards are made in the same order of images, which lets Win pair them by
        // index. Three cards at 5 coins make a scene worth 15.
        for (const int image : {RED, BLUE, GREEN})
            objects += Object("target", 25, image, {150.0 * image, 300}) +
                       Object("gameplay_obj", 2, image, {150.0 * image, 600}, Setting("give_coins", "5"));
        // Each scene names the next id as its successor, so this relies on PLAYED, NEXT and OTHER
        // being consecutive numbers. The 0 of OTHER ends the row.
        for (const int id : {PLAYED, NEXT, OTHER})
            scenes += Scene(20, id, id == OTHER ? 0 : id + 1, On("randomize_pos"), objects, Resources(files));
        Open(scenes);
    }
    bool Reaches(int scene_id)
    {
        Await([&] {
            return window->state == GamePlay::STAT_PLAY && window->game->template_data->scene_id == scene_id;
        });
        return SceneAfter(0) == scene_id;
    }
    // Lists the places in the order of the cards, not from left to right, so two equal lists mean
    // that the same card lies in the same place.
    std::vector<double> Shuffle() const
    {
        std::vector<double> places;
        for (const auto& card : scene->cards)
            places.push_back(card->X());
        return places;
    }
    void Win()
    {
        for (size_t i = 0; i < scene->cards.size(); i++) {
            Drag(scene->cards[i]->Position(), scene->targets[i]->Position());
            Frames(10);
        }
    }
    void Preview(const std::vector<TestAnswer>& answers, int mode)
    {
        // The answers, the testing flag and the mode must all be in place before the window opens.
        Serve(answers);
        Config::scene_testing = true;
        Panel::tracking_mode = mode;
        OpenGames();
    }
    Ref<SceneTesting::TestPreview> Shown() const { return window->game->tester.scene_testing_preview; }
    void TapPanel(const char* control)
    {
        Tap(WindowPreview::test_preview_control->Child(control));
        Frames(2);
    }

    Kept<std::string> base_url{Config::base_url};
    Kept<bool> previewing{Config::scene_testing}, debug{Config::debug};
    std::unique_ptr<TestServer> server;
    const Ref<GlobalMessage> toast = Symbol::Named("Velm.GlobalMessage").New<GlobalMessage>();
};

} // namespace

TEST_F(TouchTracking, NothingIsSentWhileItIsOffOrInDebugMode)
{
    // The first round has tracking off, the second has it on together with debug mode, which must
    // be enough to keep it silent.
    for (const bool is_on : {false, true}) {
        Config::clicks_tracker_enabled = Config::debug = is_on;
        OpenGames();
        Win();
        Leave();
        EXPECT_EQ(server->Count(), 0u);
    }
}

TEST_F(TouchTracking, TheUploadIsExact)
{
    Config::clicks_tracker_enabled = true;
    const auto recorder = Make<Recorder>("org.cards", 17, 20);
    recorder->seed_value = 123;
    recorder->saved_data_tracking_string = "coins:5;|name:a&b;";
    const auto drag = Make<InputPoint>(Point{-4, 100.25}), tap = Make<InputPoint>(Point{7, 8});
    // The -200 shifts what is recorded: x = -4 is written as -4 + 200 = 196.0.
    recorder->SetTouch(drag, -200);
    for (const double x : {30, 31, 32, 33, 34, 35, 36, 60}) { // a rest is not sampled
        drag->x = x;
        recorder->Update(0.125);
    }
    recorder->SetTouch(tap, 0);
    tap->x = 17;
    recorder->Update(0.5);
    // The finger is lifted, which ends this touch while the drag goes on until the session ends.
    tap->deleted = true;
    recorder->Update(0.5);
    recorder->EndSession();
    // The second call must not send again, which the count of one request below checks.
    recorder->EndSession();
    Beat();

    ASSERT_EQ(server->Count(), 1u);
    const httplib::Request upload = server->Requests()[0];
    EXPECT_EQ(upload.method, "POST");
    // Cuts off the last parameter, which differs from upload to upload.
    EXPECT_EQ(upload.target.substr(0, upload.target.rfind("&rand=")),
              "/insert/scene_testing?bundle_id=org.cards&scene_id=17&user_id=" + SavedData::player_id +
                  "&scene_duration=2.0&rand_seed=123&session_id=" + SavedData::session_id +
                  "&saved_data=coins:5;%7Cname:a%26b;");
    // A point carries the time from before the step of its update: x = 31 comes with the second
    // update, at 0.125. Halves are rounded up, so that is 0.13, and y = 100.25 is 100.3. The moves
    // from 32 to 36 leave no point, 60 does, and the end of the session adds the drag's last point
    // at 2.00.
    const std::string data = "196.0;100.3;0.00;231.0;100.3;0.13;260.0;100.3;0.88;260.0;100.3;2.00;;"
                             "7.0;8.0;1.00;17.0;8.0;1.50;;";
    EXPECT_EQ(FileIn(upload), data);
    EXPECT_EQ(ToBytes(upload.body), URLRequestHelper::GetPostData("file.jpg", ToBytes(data)));
}

TEST_F(TouchTracking, ScenesThatRouteTouchesThemselvesRecordEachOnceAndNoReplayedOne)
{
    Config::clicks_tracker_enabled = true;
    for (const int kind : {24, 26, 29, 31, 33, 41, 45, 48}) {
        // A new server for each kind, so the first request is the upload of this kind's scene.
        Serve({TestAnswer()});
        Play(kind, "", Object("player", 9, RED, {200, 600}) + Object("gameplay_obj", 2, BLUE, {800, 200}));
        Tap({400, 300});
        // A touch as a replay makes it, told apart by its id. It must not be added to the one real
        // tap.
        window->CheckTouch(Make<InputPoint>(Point{400, 300}, InputPoint::FAKE_TOUCH_ID));
        Leave();
        ASSERT_GE(server->Count(), 1u) << kind;
        // The doubled semicolon also stands after the last touch, so one touch gives two parts.
        EXPECT_EQ(Text::Split(FileIn(server->Requests()[0]), ";;").size() - 1, 1u) << kind;
    }
}

TEST_F(TouchTracking, WhatASceneSavesOnLeavingAReplayDoesNotReachTheDevice)
{
    const std::string own_position = "_Scene_id_10_BG_Pos.x";
    for (const bool closes_first : {false, true}) {
        // This kind of scene saves its position when it is left. The device's own value is set
        // first and then covered by a player's saved data, so the scene's saving must not get
        // through to the 77, whether the window is closed beforehand or not.
        Play(25, "", Object("image", 0, RED, {100, 100}));
        SavedData::Set(own_position, 77);
        SceneTesting::SavedDataSnapshot("coins:5;|").Apply("org.replayed");
        if (closes_first)
            window->Close();
        Leave();
        EXPECT_EQ(SavedData::GetInt(own_position), 77) << closes_first;
    }
}

TEST_F(TouchTracking, ABrushIsSampledMoreOften)
{
    // The same second of movement, 16 frames of 0.0625, gives 9 points for kind 44 and 5 for kind
    // 20.
    for (const auto& [kind, samples] : {std::pair(44, 9u), std::pair(20, 5u)}) {
        // The rate depends on this static value, so it must be set before the touch is made.
        Recorder::template_id = kind;
        const auto point = Make<InputPoint>();
        SceneTesting::SceneTestingTouch touch(point, 0, 0);
        for (int frame = 0; frame < 16; frame++) {
            point->x += 20;
            touch.Update(0, 0.0625);
        }
        EXPECT_EQ(SceneTesting::TouchRecord(touch.params).points.size(), samples);
    }
}

TEST_F(TouchTracking, AReplayMeetsTheSameCardsEarnsTheSameCoinsAndLeavesTheDeviceAlone)
{
    SavedData::AddCoins(100);
    // Private values that must not turn up in an upload and must still be there after the replay.
    for (const char* key : {"token", "user_email", "idfa"})
        SavedData::SetGlobal(key, "secret");
    Config::clicks_tracker_enabled = true;
    SavedData::Save();
    OpenGames();
    std::vector<std::vector<double>> shuffles;
    // Notes the shuffle of each scene before the cards are moved, since the dragging changes their
    // places.
    for (const int id : {PLAYED, NEXT, OTHER}) {
        ASSERT_TRUE(Reaches(id));
        shuffles.push_back(Shuffle());
        Win();
    }
    ASSERT_TRUE(Await([&] { return window->should_close; }));
    Leave();
    // 100 at the start and 15 for each of the three scenes.
    ASSERT_EQ(SavedData::coins, 145);
    ASSERT_EQ(server->Count(), 3u);

    std::vector<std::string> records;
    // Turns the uploads into what a server would answer: the parameters of the address become the
    // record's fields and the file becomes its touch data.
    for (const httplib::Request& upload : server->Requests()) {
        Value record = Value::NewMap();
        for (const auto& [key, value] : upload.params)
            record.Entries().Set(key, value);
        record.Entries().Set("touch_data", FileIn(upload));
        records.push_back(Json::Write(record));
        EXPECT_EQ(upload.target.find("secret"), std::string::npos);
        // Only the first scene of a session sends the saved data, and the later ones build on it.
        EXPECT_EQ(record["saved_data"] != "", records.size() == 1);
    }
    // The device's own state, to be compared after the replay.
    const std::string player_id = SavedData::player_id;
    const auto own_values = Json::Write(SavedData::GetGlobalAll());
    const std::string own_pictures = ResourceUtils::WritableFolder();

    Config::clicks_tracker_enabled = false;
    Preview({Records(records)}, Panel::TRACK_NONE);
    EXPECT_EQ(server->Requests()[0].get_param_value("bundle_id"), "org.free.cards");
    // The value from the start of the recording, not the 145 that the device has by now.
    EXPECT_EQ(SavedData::coins, 100);
    EXPECT_NE(ResourceUtils::WritableFolder(), own_pictures);
    TapPanel("player_preview_field");
    TapPanel("select_next_player");
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(i == 0 ? SceneAfter() == PLAYED : Reaches(PLAYED + i));
        EXPECT_EQ(Shuffle(), shuffles[size_t(i)]);
        // Touches are replayed in their own time, so the coins are awaited: 115, 130 and then 145.
        EXPECT_TRUE(Await([&] { return SavedData::coins == 115 + 15 * i; })) << SavedData::coins;
    }
    EXPECT_EQ(SceneAfter(4), OTHER); // the last one doesn't end ...
    EXPECT_EQ(window->state, GamePlay::STAT_PLAY);
    EXPECT_EQ(PlayerRequests(), 3u);
    TapPanel("select_next_player"); // ... until the tester goes on
    EXPECT_EQ(SceneAfter(), PLAYED);

    // Leaving the preview must bring back the settings, coins, values and folder of the device.
    Leave();
    EXPECT_FALSE(Config::scene_testing);
    EXPECT_EQ(SavedData::coins, 145);
    EXPECT_EQ(SavedData::player_id, player_id);
    EXPECT_EQ(Json::Write(SavedData::GetGlobalAll()), own_values);
    EXPECT_EQ(ResourceUtils::WritableFolder(), own_pictures);
    // Reads the saved data afresh, which shows that the replay did not write its values to the
    // store either.
    Restart();
    EXPECT_EQ(SavedData::coins, 145);
    EXPECT_EQ(SavedData::GetGlobal("token"), "secret");
}

TEST_F(TouchTracking, TheTesterMovesThroughAPlayersScenes)
{
    // The records are deliberately out of the order of the branch, so that moving on by record can
    // be told from moving on by the scene's successor.
    Preview({Records({Record(PLAYED, 50, "coins: 4 2;|"), Record(OTHER, 1), Record(NEXT, 90)})},
            Panel::TRACK_NONE);
    EXPECT_EQ(SavedData::coins, 42); // white space goes before the answer is read
    TapPanel("player_preview_field");
    TapPanel("select_next_scene");
    EXPECT_EQ(SceneAfter(), OTHER);
    EXPECT_EQ(SceneAfter(), NEXT); // by the record's time, although the branch would end there
    TapPanel("select_previous_scene");
    EXPECT_EQ(SceneAfter(), OTHER);
    TapPanel("select_previous_scene");
    EXPECT_EQ(SceneAfter(), PLAYED);
    TapPanel("one_player_field"); // the longest record
    EXPECT_EQ(SceneAfter(), NEXT);
    // The record of 90 seconds is the longest of the three and the last in the answer.
    EXPECT_EQ(Panel::info2, "Current scene: 3/3");
}

TEST_F(TouchTracking, ThePlayersLevelIsNothingToCelebrate)
{
    app_settings = On("level_up_enabled");
    for (const int mode : {Panel::TRACK_NONE, Panel::TRACK_PLAYER_PREVIEW}) {
        Preview({Records({Record(PLAYED, 50, "level:7;experience:3;|")})}, mode);
        // Looks after every step, because a celebration that came and went would not show at the
        // end.
        for (int i = 0; i < 60; i++) {
            Frames();
            EXPECT_NE(window->state, GamePlay::STAT_LEVEL_UP) << "mode " << mode;
        }
        EXPECT_EQ(window->gui_coins->experience_actions->exp->t_level->Text(), "7");
        Leave();
    }
}

TEST_F(TouchTracking, ViewsFollowThePanelWhichEveryWindowShows)
{
    Preview({Records({Record(PLAYED, 5), Record(NEXT, 5)})}, Panel::TRACK_LIVE_PREVIEW);
    const auto live = Shown()->live_preview;
    EXPECT_EQ(Panel::info, "2");
    TapPanel("live_preview_field");
    EXPECT_FALSE(live->IsVisible());
    TapPanel("live_preview_field");
    EXPECT_TRUE(live->IsVisible() && live->Parent());
    TapPanel("one_player_field");
    // Narrowing the view to one player builds a new view instead of changing the old one.
    EXPECT_NE(Shown()->live_preview, live);
    EXPECT_EQ(Panel::info, "1");
    TapPanel("touches_hetamap_field");
    // The heatmap takes the place of the live view and is not laid over it.
    EXPECT_EQ(Shown()->Count(), 1);
    EXPECT_EQ(Panel::info2, "Touches count: 1");

    TapPanel("close_panel");
    // With the panel closed, a tap in this corner opens it in debug mode only.
    for (const bool is_debugged : {false, true}) {
        Config::debug = is_debugged;
        Tap({1010, 5});
        EXPECT_EQ(WindowPreview::test_preview_control->IsVisible(), is_debugged);
    }
    // There is one panel for all windows. It moves to the new one, and the records loaded for the
    // old one are dropped.
    OpenGames();
    EXPECT_EQ(WindowPreview::test_preview_control->Parent(), window);
    EXPECT_TRUE(Panel::json.IsNone());
}

TEST_F(TouchTracking, ItAsksOnlyTenTimesForAPlayerOfThisScene)
{
    Preview({Records({Record(99, 5)})}, Panel::TRACK_PLAYER_PREVIEW);
    Wait(1);
    // The first request and ten repeats, as the answer is for scene 99, which this branch does not
    // have.
    EXPECT_EQ(PlayerRequests(), 11u);
    // Giving up must also clear the loading flag, or the panel could not ask again.
    EXPECT_FALSE(Panel::player_data_loading || Shown()->player_preview);
}

TEST_F(TouchTracking, BrokenAndHugeAnswersShowTheToastOrNothing)
{
    // The flag tells whether the toast must show. It does for a failed or broken-off request and
    // for an answer one byte over the limit. Text that arrives but is cut short, nested 5000 deep,
    // of the wrong shape or full of extreme numbers is passed over in silence.
    const std::pair<TestAnswer, bool> answers[] = {
        {{500}, true},
        {{TestAnswer::BREAKS_OFF}, true},
        {{200, std::string(SceneTesting::TouchDownload::LARGEST_ANSWER + 1, ' ')}, true},
        {{200, "{\"data\": ["}, false},
        {{200, std::string(5000, '[')}, false},
        {{200, "{\"data\": 7}"}, false},
        {{200, R"({"data": [{"scene_id": 10, "scene_duration": 1e300, "rand_seed": -1e99, "saved_data": [],
                             "touch_data": "1e5;-1e5;-1e308;-1e5;1e5;1e308;;;;x;;1;1;0;1;1;0"}, null, 3]})"},
         false}};
    for (const auto& [answer, is_told] : answers) {
        // The toast is shared by the cases, so one that showed before must not count for this
        // answer.
        toast->state = GlobalMessage::STAT_DISABLED;
        Preview({answer}, Panel::TRACK_NONE);
        // Opens each view in turn, so that all of them have to cope with the same broken data.
        for (const char* row : {"live_preview_field", "touches_hetamap_field", "movements_heatmap_field",
                                "player_preview_field"})
            TapPanel(row);
        EXPECT_EQ(toast->state != GlobalMessage::STAT_DISABLED, is_told) << answer.body.substr(0, 20);
        EXPECT_FALSE(Panel::player_data_loading || Panel::all_data_loading);
        Wait(0.4);
        TapPanel("select_next_player"); // a failure doesn't block it
        EXPECT_EQ(PlayerRequests(), 2u);
        Leave();
    }
}
