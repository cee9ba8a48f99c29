/*
 * Plays whole branches through the game window, with Probe scenes that count and note what the
 * window asks of them. A test writes a branch as data, opens it up to its first scene, sets the
 * state of the scene or of a button, and runs frames until the window comes to the state that
 * should follow. Shell stands in for the hub and destroys the window when the branch closes. From
 * then on Frame no longer updates the window, though the fixture can still read it.
 */
#include "framework/GamePlay/GamePlay.h"

#include "core/Hand.h"
#include "data/Resources/PictureBudget.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/ExpandablePanel/WebViewPanel.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "framework/PopUps/GuiPause.h"
#include "framework/PopUps/PopUpBuyWithCoins.h"
#include "framework/PopUps/PopupContinue.h"
#include "hub/EntryPoints.h"
#include "telemetry/ConfigLoader.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/ClipFile.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

/// A scene that only notes what the window asks of it.
struct Probe : TemplatePlay
{
    using TemplatePlay::TemplatePlay;

    void Update(double dt) override
    {
        TemplatePlay::Update(dt);
        frames++;
        // Thrown after the base has updated and the frame has been counted, so a test can still
        // see that the scene ran.
        if (throws)
            throw Error("the scene is broken");
    }
    Ref<PlayObj> CheckTouch(const Ref<InputPoint>&) override
    {
        // Returns null, so a touch is counted here but no object of the scene takes it.
        touches++;
        return nullptr;
    }
    void Activate() override { active = true; }
    void Deactivate() override { active = false; }
    void PlayAnimationOnSceneRestart() override { restarted = true; }
    void FinalizeAndCleanUp() override { finalised = true; }
    void KeepWork() override { kept++; }
    // The window changes the time through this pointer; paying to continue is expected to leave 10
    // in it.
    double* GameTime() override { return &game_time; }

    int frames = 0, touches = 0, kept = 0;
    bool active = true, restarted = false, finalised = false;
    double game_time = 0;
    bool throws = false;
};
constexpr int PROBE = 900;
// Constructed before the tests run, which makes the number known to the window. A number that is
// already taken would throw here.
const SceneKind<Probe> REGISTERED(PROBE);

/// Destroys the game when it is asked to, as the hub does.
struct Shell : Object
{
    void CloseBranch()
    {
        closed++;
        // Emptied before the window is destroyed, so Frame stops updating it and the fixture's
        // destructor doesn't close it a second time.
        std::exchange(window, nullptr)->Destroy();
    }

    Ref<GamePlay> window;
    int closed = 0;
};

struct GamePlayTest : testing::Test, HandOn<WrittenBranch>
{
    GamePlayTest()
    {
        offer = [this](const Ref<InputPoint>& touch) { window->CheckTouch(touch); };
        Quibbo::Hooks::close_branch = {shell, &Shell::CloseBranch};
    }
    ~GamePlayTest() override
    {
        // Tests that have left the branch themselves have nothing to close here.
        if (shell->window)
            shell->CloseBranch();
    }

    /// Plays the branch as it is written, up to its first scene.
    void Open()
    {
        shell->window = window = GamePlay::New();
        window->app_data = app;
        stage->Add(window);
        window->Show();
        Frame();
        // Limited to 600 frames, so a branch that never finishes loading can't hang the test.
        for (int i = 0;
             i < 600 && (window->state == GamePlay::STAT_LOADING || window->state == GamePlay::STAT_FADE_IN);
             i++)
            Frame();
    }
    void Open(const std::string& scenes, const std::string& settings = "")
    {
        // The start scene 10 leads to 11, so the scenes of a test begin with number 11.
        Write(Scene(START, 10, 11) + scenes, settings);
        Open();
    }
    void Frame(int count = 1)
    {
        for (int i = 0; i < count; i++) {
            HandOn::Frame();
            // Asked again in each round, because the branch may close in the middle of a longer
            // run.
            if (shell->window)
                window->Update(1.0 / 60);
        }
    }
    /// The frames that it takes to come to that state.
    int Until(int state)
    {
        int frames = 0;
        // Runs at least one frame before it compares. End depends on this: the window is still in
        // STAT_PLAY when the scene's state is set, and would otherwise count as having arrived
        // already.
        do
            Frame();
        while (++frames < 600 && window->state != state);
        EXPECT_EQ(window->state, state);
        return frames;
    }
    // Ends the current scene with this outcome and returns the number of frames until the window
    // plays again.
    int End(int outcome = TemplatePlay::STAT_COMPLETED)
    {
        window->game->state = outcome;
        return Until(GamePlay::STAT_PLAY);
    }
    void Tap(Point at)
    {
        Press(at);
        Frame(2);
        Lift(at);
        Frame(4);
    }
    void Tap(const Ref<DisplayObject>& object) { Tap(object->BoundsIn(nullptr).Centre()); }
    Ref<Probe> Game() const { return window->game.As<Probe>(); }
    int SceneId() const { return window->game->template_data->scene_id; }

    /// A branch with levels, in whose first scene the player earns one. Scene 13 is its overlay.
    void EarnLevel(Ref<TemplateData> AppData::*overlay)
    {
        Write(Scene(START, 10, 11) + Scene(PROBE, 11, 12) + Scene(PROBE, 12, 0) + Scene(PROBE, 13, 0),
              Setting("level_up_enabled", "1") + Setting("level_up_score", "10"));
        (*app).*overlay = app->GetTemplateById(13);
        // The level screen and the rewards are alternatives here, so the screen is on just when
        // there is no rewards scene.
        Config::level_screen_pop_up = !app->template_rewards;
        Open();
        // One right answer at this point brings enough experience for the level, and three seconds
        // of frames let it arrive.
        Game()->correct_pos = Point{500, 400};
        Frame(180);
    }

    const std::string TWO_SCENES = Scene(PROBE, 11, 12) + Scene(PROBE, 12, 0);
    const Ref<Shell> shell = Make<Shell>();
    Ref<GamePlay> window;
};

TEST(SceneKind, ANumberThatIsTakenIsRefused)
{
    EXPECT_THROW(SceneKind<TemplatePlay>{20}, Runtime::Error);
}

TEST_F(GamePlayTest, PlaysABranchToItsEndAndHandsItBack)
{
    Open(TWO_SCENES);
    EXPECT_EQ(SceneId(), 11);
    EXPECT_TRUE(Game()->first_time_scene_opened);
    EXPECT_EQ(SavedData::Get("change_frame_scene_id_11"), "11," + std::to_string(Data::GetTime()));
    EXPECT_EQ(GamePlay::GetTemplateID(12), PROBE);
    Tap({500, 400});
    EXPECT_EQ(Game()->touches, 1);

    // A weak reference, so the check below sees whether the window has let go of the scene.
    const Weak<TemplatePlay> first = window->game;
    EXPECT_LE(End(), 32) << "frames";
    EXPECT_EQ(SceneId(), 12);
    EXPECT_FALSE(Game()->first_time_scene_opened);
    EXPECT_FALSE(first) << "nothing keeps it";

    // Scene 12 names 0 as its successor, so completing it ends the branch.
    Game()->state = TemplatePlay::STAT_COMPLETED;
    Until(GamePlay::STAT_DISABLED);
    EXPECT_EQ(shell->closed, 1);
    // Once the branch is closed its scenes can't be looked up any more.
    EXPECT_EQ(GamePlay::GetTemplateID(12), -1);
}

TEST_F(GamePlayTest, DrawsTheSceneWheneverItShowsThroughTheCurtain)
{
    struct Counter : DisplayObject
    {
        void PaintContent(Painter&, const Matrix&, const ColorTransform&) override { drawings++; }
        int drawings = 0;
    };
    Open(TWO_SCENES);
    const auto counter = Make<Counter>();
    // At the very back of the window, so it is painted whenever the content under the curtain is.
    window->AddAt(counter, 0);
    Game()->state = TemplatePlay::STAT_COMPLETED;
    int hidden_frames = 0;
    for (int i = 0; i < 30; i++) {
        Frame();
        const Ref<DisplayObject> curtain = window->gui_fade->First();
        // Just a curtain at full alpha hides the scene; during the fades it shines through and
        // must be drawn.
        const bool is_hidden = curtain && curtain->IsVisible() && curtain->Alpha() == 1;
        hidden_frames += is_hidden;
        // Drawing the window into a small picture forces one painting in each frame.
        Make<Picture>(8, 8)->Draw(*window);
        EXPECT_EQ(std::exchange(counter->drawings, 0), is_hidden ? 0 : 1) << "frame " << i;
    }
    // Without a covered frame the loop would not have shown that drawing is ever left out.
    EXPECT_GT(hidden_frames, 0);
}

TEST_F(GamePlayTest, WithoutTransitionsScenesChangeAtOnce)
{
    Open(Scene(PROBE, 11, 12, "", "", Tag("transition", 0)) + Scene(PROBE, 12, 0));
    // Three frames, against up to 32 with a transition.
    EXPECT_EQ(End(), 3);
    EXPECT_EQ(SceneId(), 12);
}

TEST_F(GamePlayTest, AFailedSceneStartsAgainAsOftenAsItTakes)
{
    Put("101.png", Png(4, 4));
    // 102.png is listed but never written, so the restarts also have to cope with a picture that
    // can't load.
    Open(Scene(PROBE, 11, 0, "", "", Resources({"101.png", "102.png"})));
    const Ref<Resource> picture = ResourceList::GetResource(101);
    EXPECT_FALSE(Game()->restarted);
    for (int i = 0; i < 12; i++) {
        End(TemplatePlay::STAT_FAILED);
        ASSERT_EQ(SceneId(), 11);
        EXPECT_TRUE(Game()->restarted);
        EXPECT_EQ(picture->state, Resource::STAT_LOADED);
    }
}

TEST_F(GamePlayTest, UnloadsWhatTenScenesHaveNotAskedFor)
{
    Put("101.png", Png(4, 4));
    Put("102.png", Png(4, 4));
    // Scene 12 leads to itself and lists no pictures, so each End starts one more scene that
    // doesn't ask for them.
    Open(Scene(PROBE, 11, 12, "", "", Resources({"101.png", "102.png"})) + Scene(PROBE, 12, 12),
         Setting("memory_optimisation", "1"));
    const Ref<Resource> old = ResourceList::resources[0], kept = ResourceList::resources[1];
    kept->do_not_age = true;
    // The picture is still there before each of the ten starts and gone after the last. do_not_age
    // exempts the other one.
    for (int start = 1; start <= 10; start++) {
        EXPECT_EQ(old->state, Resource::STAT_LOADED) << start;
        End();
    }
    EXPECT_EQ(old->state, Resource::STAT_EMPTY);
    EXPECT_EQ(kept->state, Resource::STAT_LOADED);
}

TEST_F(GamePlayTest, KeepsThePicturesOfABranchWithinTheBudget)
{
    const Kept<uint64_t> limit(PictureBudget::limit);
    // 5 << 20 is 5,242,880 bytes. A picture of 1024 by 512 takes 2,097,152 at four bytes a pixel,
    // so two fit and a third doesn't.
    PictureBudget::limit = 5 << 20; // room for two of these pictures
    const Bytes png = Png(1024, 512);
    PackageFiles dog = DogFiles();
    dog.push_back({"winter_skin.png", png});
    // The same picture comes alone, in an archive and in a clip file, and should be counted alike
    // in each.
    const std::pair<std::string, Bytes> kinds[] = {
        {".png", png},
        {".zip", MakeArchive(dog)},
        {".swf", ClipFile{"<clips><clip name='Empty'/></clips>", {png}}.Pack()}};
    // Joins the ids of the loaded resources, so "12" means the ids 1 and 2.
    const auto loaded = [] {
        std::string ids;
        for (const Ref<Resource>& resource : ResourceList::resources)
            if (resource->state == Resource::STAT_LOADED)
                ids += std::to_string(resource->id);
        return ids;
    };
    for (const auto& [ending, bytes] : kinds) {
        SCOPED_TRACE(ending);
        const auto scene = [&](int id, int next, std::vector<std::string> files) {
            for (std::string& file : files)
                Put(file += ending, bytes);
            return Scene(PROBE, id, next, "", "", Resources(files));
        };
        ErrorLog::FlushLog();
        Open(scene(11, 12, {"1", "2", "3"}) + scene(12, 11, {"2", "4"}));
        EXPECT_EQ(loaded(), "12");
        EXPECT_GE(Logged("id: 3, filename: 3" + ending + "\nError: the branch's pictures"), 1);
        End();
        // Picture 2 is wanted by both scenes and stays, 1 is given up for 4, and on the way back 4
        // is given up for 1.
        EXPECT_EQ(loaded(), "24") << "what the scene doesn't use makes room";
        End();
        EXPECT_EQ(loaded(), "12");
        shell->CloseBranch();
    }
}

TEST_F(GamePlayTest, GoesOnWithoutASceneOfTooManyObjects)
{
    std::string crowd;
    for (int i = 0; i < 5000; i++)
        crowd += "<object/>";
    const std::string too_many = crowd + "<object/>";
    const std::string last = Scene(PROBE, 13, 0), home = Setting("override_home_button", "[scene_id:12]");
    const struct
    {
        const char* what;
        std::string scenes;
        // Scene 11 ends with this outcome, and next is the scene that should then be played.
        int outcome, next;
    } cases[] = {
        {"at the limit", Scene(PROBE, 11, 12) + Scene(PROBE, 12, 13, "", crowd), Probe::STAT_COMPLETED, 12},
        {"in a chain", Scene(PROBE, 11, 12) + Scene(PROBE, 12, 13, "", too_many), Probe::STAT_COMPLETED, 13},
        {"buttons", Scene(PROBE, 11, 12) + Scene(PROBE, 12, 13, "", "", Tag("buttons", too_many)),
         Probe::STAT_COMPLETED, 13},
        {"a map", Scene(PROBE, 11, 12) + Scene(MAP, 12, 0, "", too_many), Probe::STAT_COMPLETED, 10},
        {"home", Scene(PROBE, 11, 13, home) + Scene(PROBE, 12, 0, "", too_many), Probe::STAT_EXIT, 10},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        Open(each.scenes + last);
        ErrorLog::FlushLog();
        End(each.outcome);
        EXPECT_EQ(SceneId(), each.next);
        // Only in the first case is 12 the expected scene, and there nothing may be reported.
        EXPECT_EQ(Logged("more than 5000 objects"), each.next == 12 ? 0 : 1);
        shell->CloseBranch();
    }
}

TEST_F(GamePlayTest, LoadsTheBranchsOwnCoinThoughOnlyTheStartSceneListsIt)
{
    Put("101.png", Png(16, 16));
    Write(Scene(START, 10, 11, Setting("gui_coin_res", "res101"), "", Resources({"101.png"})) + TWO_SCENES);
    Open();
    ASSERT_EQ(SceneId(), 11);
    const Ref<Bitmap> coin = window->gui_coins->coin_actions->Coin()->Children().back().As<Bitmap>();
    // The width of 16 identifies the branch's own file 101.png.
    EXPECT_EQ(coin->GetPicture()->Width(), 16);
}

TEST_F(GamePlayTest, TheWindowsButtonsHaveTheBranchsOwnPicturesAndSounds)
{
    Put("101.png", Png(16, 16));
    Put("102.mp3", SampleContent()["106_tune.mp3"]);
    const std::string button = Tag("name", "btn_exit") + Tag("img_id", "res101") +
                               Tag("settings", Setting("click_sound", "res102", "sound_res"));
    const std::string files = Resources({"101.png", "102.mp3"});
    // The files are listed by either the start scene or scene 11, and the buttons must find them
    // both ways.
    for (const bool start_lists_them : {false, true}) {
        app = Read(Tag("id", 7) + Tag("buttons", Tag("object", button)) +
                   Scene(START, 10, 11, "", "", start_lists_them ? files : "") +
                   Scene(PROBE, 11, 0, "", "", start_lists_them ? "" : files));
        Open();
        const Ref<PlayButton>& exit = window->controls.btn_exit;
        EXPECT_EQ(exit->image_obj.As<Bitmap>()->GetPicture()->Width(), 16) << start_lists_them;
        EXPECT_TRUE(exit->click_sound) << start_lists_them;
        shell->CloseBranch();
    }
}

TEST_F(GamePlayTest, HandsPicturesOnToTheNextSceneWhenBothWantIt)
{
    Put("101.png", Png(40, 30));
    Put("102.png", Png(20, 20));
    const auto picture = [](int x) {
        return Tag("object",
                   Tag("type", "image") + Tag("img_id", "res102") + Tag("pos_x", x) + Tag("pos_y", 300));
    };
    const std::string art = Tag("background", "res101") + Resources({"101.png", "102.png"});
    const std::string refuses = Setting("reuse_objects", "0");
    // Handing on takes the consent of the branch, of the scene that ends and of the scene that
    // starts; the last three cases each refuse at one of these.
    const struct
    {
        const char* what;
        std::string branch, first, second;
        int outcome;
        bool is_handed_on;
    } cases[] = {
        {"completed", "1", "", "", TemplatePlay::STAT_COMPLETED, true},
        {"failed", "1", "", "", TemplatePlay::STAT_FAILED, true},
        {"exit", "1", Setting("override_home_button", "[scene_id:12]"), "", TemplatePlay::STAT_EXIT, true},
        {"not the branch", "0", "", "", TemplatePlay::STAT_COMPLETED, false},
        {"not the giver", "1", refuses, "", TemplatePlay::STAT_COMPLETED, false},
        {"not the taker", "1", "", refuses, TemplatePlay::STAT_COMPLETED, false}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        // Both scenes have a picture at 100 and the same background. Their second pictures stand
        // at 200 and 700, so just the first object is compared below.
        Open(Scene(PROBE, 11, 12, each.first, picture(100) + picture(200), art) +
                 Scene(PROBE, 12, 11, each.second, picture(100) + picture(700), art),
             Setting("reuse_objects_enabled", each.branch));
        const Weak<TemplatePlay> first = window->game;
        const Ref<PlayObj> object = Game()->objects.at(0);
        const Ref<DisplayObject> background = Game()->bg_img;
        End(each.outcome);
        Frame(2);
        ASSERT_EQ(Game()->objects.size(), 2u);
        EXPECT_EQ(Game()->objects[0] == object, each.is_handed_on);
        EXPECT_EQ(Game()->bg_img == background, each.is_handed_on);
        // Two objects and one background: what was handed on was moved and not added to a second
        // copy.
        EXPECT_EQ(std::tuple(Game()->obj_cont->Count(), Game()->bg_cont->Count()), std::tuple(2, 1));
        // These static stores must be empty after the change, or they would keep objects alive
        // beyond it.
        EXPECT_TRUE(GamePlay::reusable_objects.empty() && !GamePlay::background_obj);
        EXPECT_FALSE(first) << "what was handed on doesn't keep its old scene";
        shell->CloseBranch();
    }
}

TEST_F(GamePlayTest, ALinkToTheMakersOtherGamesIsNoSceneToStart)
{
    Open(Scene(PROBE, 11, 12) + Scene(PROBE, 12, 13) + Scene(PROBE, 13, 11));
    // In the first round the link is passed over for the home button's scene 13. In the second the
    // home button names the link as well, so the chain goes on from 13 to 11.
    for (const auto& [home, expected] : {std::pair(13, 13), std::pair(PlayObj::LINK_MORE_APPS_ID, 11)}) {
        Game()->redirect_to_scene = PlayObj::LINK_MORE_APPS_ID;
        Game()->override_home_button = home;
        End();
        EXPECT_EQ(SceneId(), expected);
    }
}

TEST_F(GamePlayTest, ClosesItselfWhenThereIsNothingToPlay)
{
    const std::pair<std::string, std::string> cases[] = {
        {Scene(PROBE, 11, 0), "GamePlay.StartGame: no data"},
        {Scene(START, 10, 11) + Scene(19, 11, 0),
         "TemplatePlayInitializer.Init: class definition not found: Velm.Kivoro.Template19.Template19Play"}};
    for (const auto& [scenes, report] : cases) {
        // Written directly, since Open with scenes would put a start scene in front, and the first
        // case is about having none.
        Write(scenes);
        Open();
        Until(GamePlay::STAT_DISABLED);
        EXPECT_TRUE(window->should_close);
        EXPECT_EQ(Logged(report), 1);
        shell->CloseBranch();
    }
}

TEST_F(GamePlayTest, MusicRunsOnIntoASceneThatNamesTheSameSound)
{
    const auto tune = [](int id, const std::string& volume) {
        return Setting("sound_track", "res" + std::to_string(id), "sound_res", Item("volume", volume));
    };
    const Bytes sound = SampleContent()["106_tune.mp3"];
    // Both files hold the same sound, so it is the id that decides whether the music runs on.
    Put("101.mp3", sound);
    Put("102.mp3", sound);
    const std::string files = Resources({"101.mp3", "102.mp3"});
    Open(Scene(PROBE, 11, 12, tune(101, "1"), "", files) + Scene(PROBE, 12, 13, tune(101, "0.5"), "", files) +
         Scene(PROBE, 13, 14, tune(102, "1"), "", files) + Scene(PROBE, 14, 0));
    const auto& tracks = window->soundtracksList->soundtrackList;
    ASSERT_EQ(tracks.size(), 1u);
    const Ref<Channel> channel = tracks[0]->channel;
    ASSERT_TRUE(channel);

    End();
    // The channel itself is the same, so the tune wasn't started again; just its volume became
    // 0.5.
    EXPECT_EQ(tracks[0]->channel, channel);
    EXPECT_EQ(channel->Volume(), 0.5);
    End();
    ASSERT_EQ(tracks.size(), 2u);
    EXPECT_EQ(tracks[0]->state, VelmSound::STAT_STOPPED);
    EXPECT_EQ(tracks[1]->state, VelmSound::STAT_PLAYING);
    window->Deactivate();
    EXPECT_EQ(tracks[1]->state, VelmSound::STAT_PAUSED);
    window->Activate();
    EXPECT_EQ(tracks[1]->state, VelmSound::STAT_PLAYING);
    // Scene 14 names no sound, so the music ends.
    End();
    EXPECT_EQ(tracks[1]->state, VelmSound::STAT_STOPPED);
}

TEST_F(GamePlayTest, PaysWhatTheScenePostsOnce)
{
    Open(TWO_SCENES, Setting("level_up_enabled", "1") + Setting("enable_custom_status_bar", "1"));
    const Ref<Probe> scene = Game();
    scene->setting_coin_value = 7;
    scene->setting_exp_value = 3;
    // Three positions are posted at once, but the mistake earns nothing: 2 × 7 = 14 coins and 2 ×
    // 3 = 6 experience.
    scene->correct_pos = scene->wrong_pos = scene->coin_pos = Point{500, 400};
    Frame(3);
    EXPECT_EQ(std::tuple(SavedData::coins, SavedData::experience, scene->status_amount),
              std::tuple(14, 6, 0));

    app->coins_enabled = false;
    scene->status_amount = 5;
    scene->coin_pos = Point{500, 400};
    Frame();
    // With coins switched off the experience still grows from 6 to 9, while coins and the posted
    // status amount stay.
    EXPECT_EQ(std::tuple(SavedData::coins, SavedData::experience, scene->status_amount), std::tuple(14, 9, 5))
        << "the next coin adds it again";

    // 15 is more than the 14 coins held and takes nothing; 4 leaves 10.
    for (const int price : {15, 4}) {
        PopupStatusNotEnough::price = price;
        Frame(2);
    }
    EXPECT_EQ(SavedData::coins, 10);
}

TEST_F(GamePlayTest, PaysAllThatIsPostedHoweverTheSceneIsLeft)
{
    using Controls = WindowControls;
    // These build functions that look up the scene or the button when they are called, because
    // each round opens a new window.
    const auto ends = [&](int state) { return [=, this] { Game()->state = state; }; };
    const auto clicks = [&](const Ref<PlayButton> Controls::*button) {
        return [=, this] { (window->controls.*button)->state = PlayObj::STAT_CLICKED; };
    };
    const std::pair<const char*, std::function<void()>> WAYS[] = {
        {"goes on", [] {}},
        {"won", ends(TemplatePlay::STAT_COMPLETED)},
        {"restarted", ends(TemplatePlay::STAT_FAILED)},
        {"the home button", ends(TemplatePlay::STAT_EXIT)},
        {"the exit button", clicks(&Controls::btn_exit)},
        {"the pause button", clicks(&Controls::btn_pause)},
        {"the back key", [] { Velm::Input::clicked_back = true; }}};
    for (const auto& [way, leave] : WAYS) {
        SCOPED_TRACE(way);
        if (shell->window)
            shell->CloseBranch();
        Open(TWO_SCENES, Setting("level_up_enabled", "1"));
        // The balance outlasts the window, so it is reset for each round.
        SavedData::coins = SavedData::experience = 0;
        const Ref<Probe> scene = Game();
        scene->PostReward({7, 1, "0", 0}, {500, 400});
        scene->PostSilentReward({20, 2, "0", 0}, {500, 400});
        scene->PostMistake({500, 400});
        scene->PostReward({100, 4, "0", 0}, {300, 400});
        leave();
        // A single update, with the way out already taken, must pay everything: 7 + 20 + 100 coins
        // and 1 + 2 + 4 experience. The mistake adds nothing.
        window->Update(1.0 / 60);
        EXPECT_EQ(std::pair(SavedData::coins, SavedData::experience), std::pair(127, 7));
        Frame(60);
        // Nothing is paid a second time while the scene is being left.
        EXPECT_EQ(SavedData::coins, 127);
    }
}

TEST_F(GamePlayTest, ASceneMayInvertWhetherStatusBarsShow)
{
    // The setting turns the branch's default round: bars that show by default are hidden in scene
    // 12, and once the default is hidden the same setting shows them in scene 13.
    Open(Scene(PROBE, 11, 12) + Scene(PROBE, 12, 13, Setting("disable_status_bars", "1")) +
             Scene(PROBE, 13, 14, Setting("disable_status_bars", "1")),
         Setting("enable_custom_status_bar", "1"));
    EXPECT_EQ(GuiStatusBar::state, GuiStatusBar::STATE_ENABLED);
    End();
    EXPECT_EQ(GuiStatusBar::state, GuiStatusBar::STATE_DISABLED);
    app->status_bars_visible_by_default = false;
    End();
    EXPECT_EQ(GuiStatusBar::state, GuiStatusBar::STATE_ENABLED);
}

TEST_F(GamePlayTest, TheExitButtonLeavesAndNothingIsLeftBehind)
{
    Open(TWO_SCENES);
    const auto pop_up = Make<PopUpBase>(Symbol());
    const Weak<TemplatePlay> scene = window->game;
    Tap(window->controls.btn_exit);
    // The window's button took the touch, so it never reached the scene.
    EXPECT_EQ(Game()->touches, 0);
    // Opened while the window is already leaving, to see that closing takes it off the stage too.
    pop_up->Activate(true);
    SavedData::AddCoins(30);
    Until(GamePlay::STAT_DISABLED);
    EXPECT_EQ(shell->closed, 1);
    EXPECT_FALSE(pop_up->IsOnStage());
    // The coins were added after the tap and not saved by the test, so leaving must have saved
    // them.
    EXPECT_EQ(SavedData::GetInt("coins"), 30);
    EXPECT_FALSE(scene);

    const Weak<GamePlay> closed = window;
    // The shell has dropped its reference already, so with this last one gone the window must be
    // freed.
    std::exchange(window, nullptr)->RemoveFromParent();
    Frame(2);
    EXPECT_FALSE(closed);
}

TEST_F(GamePlayTest, ThePauseScreenOutlastsTheBackground)
{
    Put("101.mp3", SampleContent()["106_tune.mp3"]);
    Open(Scene(PROBE, 11, 0, Setting("sound_track", "res101", "sound_res"), "", Resources({"101.mp3"})));
    const Ref<VelmSound> music = window->soundtracksList->soundtrackList.at(0);
    SavedData::AddCoins(30);
    window->controls.btn_pause->SetVisible(true);
    Tap(window->controls.btn_pause);
    ASSERT_TRUE(window->gui_pause->IsVisible());
    // Pausing saves the coins as well.
    EXPECT_EQ(SavedData::GetInt("coins"), 30);
    const int frames = Game()->frames;
    // Coming back from the background must not wake a game that the player has paused: neither
    // scene nor music may go on.
    window->Deactivate();
    window->Activate();
    Tap({500, 700});
    EXPECT_EQ(std::tuple(Game()->frames, Game()->touches, Game()->active), std::tuple(frames, 0, false));
    EXPECT_EQ(music->state, VelmSound::STAT_PAUSED);

    Frame(30);
    Tap(window->gui_pause->btn_continue);
    Frame(30);
    EXPECT_FALSE(window->gui_pause->IsVisible());
    EXPECT_TRUE(Game()->active);
    EXPECT_GT(Game()->frames, frames);
    EXPECT_EQ(music->state, VelmSound::STAT_PLAYING);
}

TEST_F(GamePlayTest, ASceneThatEndsAsItIsPausedLeavesThePauseScreenInSight)
{
    Open(TWO_SCENES);
    // Both happen before the same frame. The pause must win, without a curtain over its button,
    // and the restart waits until the player continues.
    window->controls.btn_pause->state = PlayObj::STAT_CLICKED;
    Game()->state = TemplatePlay::STAT_FAILED;
    Frame(30);
    ASSERT_TRUE(window->gui_pause->IsVisible());
    EXPECT_FALSE(window->gui_fade->IsCovering());
    Tap(window->gui_pause->btn_continue);
    Frame(60);
    EXPECT_TRUE(Game()->restarted);
}

TEST_F(GamePlayTest, ArrowsWalkTheChain)
{
    Write(Scene(START, 10, 11) + TWO_SCENES);
    Kept arrows(Config::navigation_arrows_enabled);
    // Set before Open, so that the branch opens with the arrows enabled.
    Config::navigation_arrows_enabled = true;
    Open();
    for (const auto& [arrow, id] :
         {std::pair(window->controls.btn_nav_forward, 12), std::pair(window->controls.btn_nav_back, 11)}) {
        Tap(arrow);
        Frame(60);
        EXPECT_EQ(SceneId(), id);
    }
}

TEST_F(GamePlayTest, AnArrowUnderAPopUpOrThePauseScreenLeadsNowhere)
{
    Write(Scene(START, 10, 11) + TWO_SCENES);
    Kept arrows(Config::navigation_arrows_enabled);
    Config::navigation_arrows_enabled = true;
    Open();
    Game()->price_to_continue = 40;
    Game()->state = TemplatePlay::STAT_PURCHASE_LIVE;
    Until(GamePlay::STAT_CONTINUE_POPUP);
    Frame(30);
    // The pop-up lies over the arrow, so this tap must not be remembered and carried out once the
    // scene plays again.
    Tap(window->controls.btn_nav_forward);
    SavedData::coins = 40;
    Tap(window->continue_popup->btn_pay_money);
    Until(GamePlay::STAT_PLAY);
    Frame(30);
    EXPECT_EQ(std::pair(SceneId(), window->state), std::pair(11, int(GamePlay::STAT_PLAY)));

    window->controls.btn_pause->SetVisible(true);
    Tap(window->controls.btn_pause);
    Frame(30);
    // The same again under the pause screen.
    Tap(window->controls.btn_nav_forward);
    Tap(window->gui_pause->btn_continue);
    Frame(60);
    EXPECT_FALSE(window->gui_pause->IsVisible());
    EXPECT_EQ(std::pair(SceneId(), window->state), std::pair(11, int(GamePlay::STAT_PLAY)));
}

TEST_F(GamePlayTest, ASceneThatThrowsInEveryFrameCanBeLeft)
{
    Open(TWO_SCENES);
    Game()->throws = true;
    Frame(3);
    Tap(window->controls.btn_exit);
    // The window has to handle the exit although each update of the scene ends in an error.
    Frame(60);
    EXPECT_EQ(shell->closed, 1);
}

TEST_F(GamePlayTest, ThePlayerPaysToContinueOrStartsAgain)
{
    Open(TWO_SCENES);
    const Ref<Probe> scene = Game();
    const Ref<PopupContinue> pop_up = window->continue_popup;
    scene->price_to_continue = 40;
    // Given to the scene so that a later check can tell whether the offer to continue used it up.
    scene->completed_sound = Make<PlaySound>(Sound::Named("SoundCompleted"));
    scene->state = TemplatePlay::STAT_PURCHASE_LIVE;
    Until(GamePlay::STAT_CONTINUE_POPUP);
    const int frames = scene->frames;
    Frame(30);
    // One coin short of the price, so the pop-up goes on waiting and the scene stands still.
    SavedData::coins = 39;
    Tap(pop_up->btn_pay_money);
    EXPECT_EQ(pop_up->state, PopupContinue::STAT_WAITING_FOR_ACTION);
    EXPECT_EQ(scene->frames, frames);

    SavedData::coins = 45;
    Tap(pop_up->btn_pay_money);
    Until(GamePlay::STAT_PLAY);
    // 45 - 40 leaves 5 coins, the game time stands at 10, and the scene's state is back at 0.
    EXPECT_EQ(std::tuple(SavedData::coins, scene->game_time, scene->state), std::tuple(5, 10.0, 0));
    EXPECT_TRUE(scene->completed_sound) << "the win is still heard";

    scene->state = TemplatePlay::STAT_PURCHASE_LIVE;
    Frame(30);
    Tap(pop_up->btn_restart);
    Frame(30);
    EXPECT_TRUE(Game()->restarted);
    // Starting again is free.
    EXPECT_EQ(SavedData::coins, 5);
}

TEST_F(GamePlayTest, ANewLevelLeadsToTheStickerBookAndBackOrOn)
{
    EarnLevel(&AppData::template_sticker_book);
    ASSERT_EQ(window->state, GamePlay::STAT_LEVEL_UP);
    const Ref<Probe> scene = Game();
    // Acts as if the player had chosen to collect, and returns the sticker book that then lies
    // over the scene.
    const auto collect = [&] {
        window->level_up->state = PopupLevelUp::STAT_COLLECT;
        Until(GamePlay::STAT_STICKER_BOOK);
        return window->overlays.game_sticker_book.As<Probe>();
    };
    Ref<Probe> book = collect();
    Tap({500, 400});
    EXPECT_EQ(std::tuple(book->touches, scene->touches, scene->IsVisible()), std::tuple(1, 0, false));
    // The book names no next scene this time, so the player comes back to the same scene, which
    // must not have been finalised.
    book->state = TemplatePlay::STAT_COMPLETED;
    Until(GamePlay::STAT_PLAY);
    EXPECT_TRUE(scene->active && scene->IsVisible() && !book->Parent());
    EXPECT_FALSE(scene->finalised) << "that would stop its clips";

    // Raising the saved level is enough to bring up the level screen.
    SavedData::level++;
    Until(GamePlay::STAT_LEVEL_UP);
    book = collect();
    // Now the book names a scene, so the one beneath is left for good and finalised.
    book->next_scene = 12;
    book->state = TemplatePlay::STAT_COMPLETED;
    Until(GamePlay::STAT_PLAY);
    EXPECT_TRUE(book->kept > 0 && scene->finalised);
    EXPECT_EQ(SceneId(), 12);
    window->Deactivate();
    EXPECT_FALSE(Game()->active) << "the scene that is played, not the book that was left";
}

TEST_F(GamePlayTest, ANewLevelWaitsForThePopUpThatIsOpen)
{
    Open(TWO_SCENES, Setting("level_up_enabled", "1"));
    const auto pop_up = Make<PopUpBuyWithCoins>();
    pop_up->ActivateAsWarning();
    SavedData::level++;
    Frame(30);
    // The level is up, but the open pop-up holds the screen back until it is closed.
    EXPECT_EQ(window->state, GamePlay::STAT_PLAY);
    pop_up->Close();
    Until(GamePlay::STAT_LEVEL_UP);
}

TEST_F(GamePlayTest, APendingRewardOpensItsScreenOverTheScene)
{
    EarnLevel(&AppData::template_rewards);
    ASSERT_TRUE(window->overlays.IsRewardPending());
    const Ref<Probe> scene = Game();
    const Ref<PlayButton> pause = window->controls.btn_pause;
    pause->SetVisible(true);
    Tap(window->gui_coins->experience_actions);
    // Two requests now compete; the overlay wins, and no pause screen may be left over at the end.
    pause->state = PlayObj::STAT_CLICKED; // by a second finger, during the fade
    const int frames = scene->frames;
    Until(GamePlay::STAT_REWARDS);
    EXPECT_GT(scene->frames, frames) << "it plays on while the overlay loads";
    EXPECT_FALSE(pause->IsVisible());
    const Ref<Probe> rewards = window->overlays.game_rewards.As<Probe>();
    EXPECT_FALSE(window->gui_coins->IsVisible());
    const int coins = SavedData::coins;
    rewards->PostReward({7, 0, "0", 0}, {500, 400});
    Frame();
    EXPECT_EQ(SavedData::coins, coins + 7) << "what is bought or earned in the overlay is paid too";

    window->Deactivate();
    EXPECT_FALSE(rewards->active);
    window->Activate();
    // Just the overlay on top wakes up; the scene beneath stays inactive until the player returns.
    EXPECT_TRUE(rewards->active);
    EXPECT_FALSE(scene->active);

    // Reset so that the check below counts what leaving the overlay adds.
    rewards->kept = 0;
    scene->state = TemplatePlay::STAT_DISAPPEARING; // it stands still there, and must not block the way back
    Tap(window->controls.btn_home);
    EXPECT_FALSE(rewards->Parent());
    EXPECT_TRUE(rewards->kept > 0 && scene->active && window->gui_coins->IsVisible());
    EXPECT_FALSE(window->controls.btn_home->IsVisible());
    EXPECT_FALSE(window->gui_pause->IsVisible());
    EXPECT_FALSE(scene->finalised) << "that would stop its clips";
}

TEST_F(GamePlayTest, APendingRewardIsShownOnTheWayToAMap)
{
    Write(Scene(START, 10, 11) + Scene(PROBE, 11, 12) + Scene(MAP, 12, 0, "", Link(11)) + Scene(PROBE, 13, 0),
          Setting("level_up_enabled", "1"));
    app->template_rewards = app->GetTemplateById(13);
    Config::level_screen_pop_up = false;
    Open();
    // Shown directly, so the test needs no level to be earned first.
    window->gui_coins->experience_actions->ShowRewardNotification(1);
    Game()->state = TemplatePlay::STAT_COMPLETED;
    // Scene 12 is a map, and the rewards come before it; completing them leads on to the map.
    Until(GamePlay::STAT_REWARDS);
    window->overlays.game_rewards->state = TemplatePlay::STAT_COMPLETED;
    Until(GamePlay::STAT_PLAY);
    EXPECT_EQ(SceneId(), 12);
    // Neither the overlay nor the old scene is left in the container.
    EXPECT_EQ(window->game_cont->Count(), 1);
}

TEST_F(GamePlayTest, StartScenesOfferThePrivacyPolicyOnceItsAddressIsKnown)
{
    Kept config(ConfigLoader::state);
    // Set before Open, so that the window starts without knowing the address.
    ConfigLoader::state = ConfigLoader::STAT_LOADING;
    // The start scene sends the player to 11 on entrance, and 11 offers the panel like a start
    // scene, while 12 does not.
    Write(Scene(START, 10, 11, Setting("redirect_to_scene_on_entrance", "[scene_id:11]")) + TWO_SCENES);
    Open();
    const Ref<WebViewPanel> panel = window->services->privacy_web_view;
    const auto is_offered = [&] { return panel->IsOnStage() && panel->IsVisible(); };
    EXPECT_FALSE(is_offered());
    ConfigLoader::state = ConfigLoader::STAT_LOADED;
    Frame(60);
    EXPECT_TRUE(is_offered());
    panel->Expand(false);
    // The open page stops the scene, and closing it lets the scene go on.
    EXPECT_FALSE(Game()->active);
    panel->Collapse();
    EXPECT_TRUE(Game()->active);

    End();
    EXPECT_FALSE(is_offered());
    window->SetScene(app->GetTemplateById(11));
    window->StartGame();
    Frame();
    EXPECT_TRUE(is_offered());
}

TEST_F(GamePlayTest, TheAboutButtonLeadsToTheAboutSceneAndBack)
{
    Open(Scene(PROBE, 11, 12) + Scene(ABOUT, 12, 0));
    // Exit leads to the start scene 10, from which STAT_ABOUT finds the scene of the about kind.
    End(TemplatePlay::STAT_EXIT);
    EXPECT_EQ(SceneId(), 10);
    End(TemplatePlay::STAT_ABOUT);
    EXPECT_EQ(SceneId(), 12);
    End();
    EXPECT_EQ(SceneId(), 10);
}

TEST_F(GamePlayTest, TheSnapshotOfSavedDataLeavesOutWhatIsBlank)
{
    SavedData::so_global->Clear();
    EXPECT_EQ(SceneRoad::TrackSavedData(), "");
    for (const Value& blank : {Value(0), Value(false), Value(""), Value(Numbers::NONE)})
        SavedData::Set("blank" + blank.ToText(), blank);
    SavedData::Set("hat", "red");
    SavedData::SetGlobal("days", Value::NewList({3, 4.5}));
    // What was stored with Set stands before the bar and what was stored with SetGlobal after it.
    // None of the blank values appear.
    EXPECT_EQ(SceneRoad::TrackSavedData(), "hat:red;|days:3,4.5;");
}

} // namespace
