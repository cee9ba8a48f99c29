// The two scenes that celebrate a new level, as scenes and over a running game: the sticker book and the
// rewards screen.

#include "framework/GamePlay/PlayReward.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "templates/PlayedBranch.h"
#include "templates/Template35/Template35Play.h"
#include "templates/Template51/Template51Play.h"

#include "runtime/display/Bitmap.h"
#include "runtime/picture/Picture.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Plays the sticker book and the rewards screen both as scenes of a branch, through Play, and as
// overlays over a running game, through PlayGame. The fixtures build a small branch, act on it
// with taps and drags, and the tests then compare the scene, the window's state and SavedData.
// After PlayGame the running scene is the game or its map, so an overlay test must call
// AwaitOverlay before it uses scene. SavedData is static and shared by the scenes of a test, so
// loops over several cases reset its level, experience and coins themselves.
template <class Kind>
struct LevelScene : PlayedBranch<Kind>
{
    using Base = PlayedBranch<Kind>;
    static constexpr int GAME = 20, BRANCH_MAP = 21;

    // Members of the base need this-> or Base:: here, because the base depends on the template
    // parameter and a plain name would not be looked up in it.
    LevelScene() { this->app_settings = Base::On("level_up_enabled"); }

    /// Opens a branch on a drag game with one card. Its map, which leads to the tested scene, comes next.
    void PlayGame(int kind, const std::string& objects = "", int first = GAME)
    {
        const std::string files = Base::Resources(this->files);
        // The drag from {200, 400} to {700, 400} wins this game; ExpectGameToGoOn and the won-game
        // test rely on these two places.
        const std::string game = Base::Object("target", 25, Base::RED, {700, 400}) +
                                 Base::Object("gameplay_obj", 2, Base::RED, {200, 400});
        // On the map, a tap at {500, 400} leads to the tested scene and one at {700, 400} to
        // OTHER, a second map.
        const std::string link =
            Base::Object("gameplay_obj", 12, Base::RED, {500, 400}, "", Tag("link_scene_id", Base::PLAYED)) +
            Base::Object("gameplay_obj", 12, Base::RED, {700, 400}, "", Tag("link_scene_id", Base::OTHER));
        // The start leads to `first`, so a test can begin on the map instead of in the game. The
        // tested scene has 0 as its next scene and has to find its own way back.
        this->Open(Base::Scene(Base::START, Base::FIRST, first) +
                   Base::Scene(20, GAME, BRANCH_MAP, "", game, files) +
                   Base::Scene(Base::MAP, BRANCH_MAP, 0, "", link, files) +
                   Base::Scene(Base::MAP, Base::OTHER, 0) +
                   Base::Scene(kind, Base::PLAYED, 0, "", objects, files));
    }
    // Points scene at the front overlay, since the window's game is still the drag game. A failed
    // ASSERT leaves only this helper, not the test that called it.
    void AwaitOverlay(int state)
    {
        ASSERT_TRUE(this->Await([&] { return this->window->state == state; }));
        this->scene = this->window->overlays.Front().template As<Kind>();
        this->Wait(0.5);
    }
    // Proves that the game beneath was kept, not restarted or left: it has the same id, is visible
    // and can still be won. This uses the game up, and the test stands on the map afterwards.
    void ExpectGameToGoOn()
    {
        ASSERT_TRUE(this->Await([&] { return this->window->state == GamePlay::STAT_PLAY; }));
        EXPECT_EQ(this->window->game->template_data->scene_id, GAME);
        EXPECT_TRUE(this->window->game->IsVisible() && this->window->gui_coins->IsVisible());
        this->Drag({200, 400}, {700, 400});
        EXPECT_EQ(this->SceneAfter(), BRANCH_MAP);
    }
};

struct LevelScenesStickerBook : LevelScene<Template35Play>
{
    static std::string Sticker(Point at, const std::string& settings = "", int image = RED)
    {
        return Object("gameplay_obj", 2, image, at, settings);
    }
    // With no level set on them, the stickers open by their place on the page: the first at level
    // 1, the second at 2 and the third at 3.
    static std::string Three() { return Sticker({200, 300}) + Sticker({400, 300}) + Sticker({600, 300}); }
    // Reads the picture as it is drawn now, grey or coloured. The index follows the scene's list,
    // whose order changes when stickers open or are picked.
    uint32_t PixelOf(size_t index) const
    {
        return scene->stickers[index]->image_obj.As<Bitmap>()->GetPicture()->Pixel(5, 5);
    }
};

struct LevelScenesRewards : LevelScene<Template51Play>
{
    // Waits until the count of experience is over and the cards can be taken. It looks at scene,
    // so Play or AwaitOverlay has to come first.
    void AwaitCards()
    {
        ASSERT_TRUE(Await(
            [&] { return scene->local_state == Template51Play::LocalState::STAT_COLLECT_REWARDS; }, 12));
    }
    // 100 is exactly the price of the first level, so the badge has a reward to open and no
    // experience is left over.
    void OpenByBadge()
    {
        window->gui_coins->AddExperience(100);
        Tap(window->gui_coins->experience_actions);
        AwaitOverlay(GamePlay::STAT_REWARDS);
    }
};

} // namespace

TEST_F(LevelScenesStickerBook, ClosedStickersAreGreyAndStayPut)
{
    AddFile("5.png", Png(60, 60, 0x801E3C5A));
    AddFile("6.swf",
            ToBytes("<clips><clip name='A'><rect width='60' height='60' fill='#ff0000'/></clip></clips>"));
    const std::string page =
        Sticker({200, 300}, Setting("scene_link", To(OTHER)), 5) + Sticker({400, 300}, "", 6);
    Play(35, On("gray_scale"), page);
    // With gray_scale each channel becomes the mean: 0x1E, 0x3C and 0x5A are 30, 60 and 90, which
    // gives 60 or 0x3C. The alpha of 0x80 stays. Pure red gives 255 / 3 = 85, or 0x55.
    EXPECT_EQ(PixelOf(0), 0x803C3C3C);
    EXPECT_EQ(PixelOf(1), 0xFF555555);
    Play(35, "", page);
    EXPECT_EQ(PixelOf(0), 0x803F3F3F);
    EXPECT_EQ(scene->stickers[1]->sticker_level->Text(), "2");
    // At level 0 even the first sticker is closed, so neither the drag nor its scene_link may have
    // an effect.
    Drag({200, 300}, {200, 500});
    Tap(Point{200, 300});
    EXPECT_EQ(scene->stickers[0]->Y(), 300);
    EXPECT_EQ(SceneAfter(1), PLAYED);

    SavedData::level = 1;
    Play(35, "", page);
    Config::level_screen_pop_up = false; // for the new level
    // Open stickers are listed behind closed ones, so index 1 is now the page's first sticker. Its
    // colours show that the grey was made on a copy.
    EXPECT_EQ(PixelOf(1), 0x801E3C5A) << "the resource's own picture is untouched";
    Tap(Point{200, 300});
    EXPECT_EQ(SceneAfter(), OTHER);

    SavedData::level = 0;
    // This drops level_up_enabled as well, so the sticker is open although the level is 0.
    app_settings.clear();
    Play(35, "", page);
    Tap(Point{200, 300});
    EXPECT_EQ(SceneAfter(), OTHER) << "without levels none could ever open";
}

TEST_F(LevelScenesStickerBook, KeepsPlacesAndOrderOverARestart)
{
    SavedData::level = 2;
    Play(35, On("picked_on_top"), Three());
    Tap(Point{600, 300});
    // The finger takes the sticker 10 off its position and moves by {220, 20}, so it lands on
    // {420, 320}, not under the finger. With picked_on_top it also goes to the end of the list.
    Drag({210, 310}, {430, 330});
    Tap(scene->btn_continue);
    EXPECT_EQ(SceneAfter(), NEXT);
    Leave();
    Restart();
    // The page opens without picked_on_top this time, so the order can only come from what was
    // saved.
    Play(35, "", Three());
    std::vector<int> levels;
    for (const auto& sticker : scene->stickers)
        levels.push_back(sticker->unlock_level);
    EXPECT_EQ(levels, (std::vector{3, 2, 1}));
    EXPECT_EQ(scene->stickers[2]->Position(), (Point{420, 320}));
    // Of the two open stickers only the one that was never moved still plays its idle animation.
    EXPECT_TRUE(scene->stickers[1]->motion.IsPlaying("idle_ani"));
    EXPECT_FALSE(scene->stickers[2]->motion.IsPlaying("idle_ani"));
    ExpectToSurviveRandomFingers(10);
}

TEST_F(LevelScenesStickerBook, AStickerDroppedUnderAButtonOrBeyondTheEdgeCanBeTakenBack)
{
    SavedData::level = 1;
    Play(35, "", Sticker({200, 300}));
    for (const Point place : {scene->btn_continue->BoundsIn(nullptr).Centre(),
                              window->controls.btn_exit->BoundsIn(nullptr).Centre(), Point{1100, 900}}) {
        const Ref<PlayObj> sticker = scene->stickers.at(0);
        Drag(sticker->Position(), place);
        Wait(0.5);
        // The position is read again because the sticker should have slid to a reachable place
        // during the wait. If it still lay under a button, this drag would press the button, which
        // the last check of the scene would notice.
        Drag(sticker->Position(), {400, 300});
        EXPECT_EQ(sticker->Position(), (Point{400, 300}));
    }
    EXPECT_EQ(SceneAfter(1), PLAYED);
}

TEST_F(LevelScenesStickerBook, AStickerThatCanNotBeMovedStaysBeyondTheEdge)
{
    SavedData::level = 1;
    Play(35, Setting("allow_to_move_stickers", "0"), Sticker({-20, 300}));
    Wait(0.5);
    // Only movable stickers are brought back; a fixed one stays where the page puts it, even
    // partly outside.
    EXPECT_EQ(scene->stickers.at(0)->X(), -20);
}

TEST_F(LevelScenesStickerBook, KeepsItsPlacesWhenTheApplicationNeverReturnsFromTheBackground)
{
    SavedData::level = 1;
    Play(35, "", Three());
    Drag({200, 300}, {250, 500});
    window->Deactivate();
    // With both objects gone, Leave can not write the places, so what is found after the restart
    // must have been saved by Deactivate.
    SavedData::shared_object = SavedData::so_global = nullptr; // nothing more is saved
    Leave();
    Restart();
    Play(35, "", Three());
    EXPECT_EQ(scene->stickers.back()->Position(), (Point{250, 500}));
}

TEST_F(LevelScenesStickerBook, ANewLevelOpensItOverTheGameWhichThenGoesOn)
{
    PlayGame(35, Three());
    window->gui_coins->AddExperience(100);
    Wait(2);
    Tap(window->level_up->btn_collect);
    AwaitOverlay(GamePlay::STAT_STICKER_BOOK);
    Drag({200, 300}, {250, 500});
    Tap(scene->btn_continue);
    ExpectGameToGoOn();

    Tap(Point{500, 400}); // from the map it is the same page, and leads back there
    ASSERT_EQ(SceneAfter(), PLAYED);
    EXPECT_EQ(scene->stickers.back()->Position(), (Point{250, 500}));
    Tap(scene->btn_continue);
    EXPECT_EQ(SceneAfter(), BRANCH_MAP);
}

TEST_F(LevelScenesRewards, TurnsExperienceIntoLevels)
{
    const std::string linear = Setting("level_increment_type", "app_data_type_level_linear");
    // A level costs 100 * 1.5^level by default: 100, 150, 225, 337.5. So 400 from level 0 pays 250
    // for two levels and leaves 150, and 340 at level 3 leaves 2.5, cut to 2. The linear price at
    // level 2 is 120, so 125 leaves 5. A price never falls below 1: with a step of -60, 200 pays
    // 100, then 40, then 60 levels at 1 each, which makes 62.
    const struct
    {
        std::string settings;
        int level, experience, new_level, rest;
    } cases[] = {{"", 0, 0, 0, 0},
                 {"", 0, 400, 2, 150},
                 {"", 3, 336, 3, 336},
                 {"", 3, 337, 3, 337}, // the badge cuts 337.5
                 {"", 3, 340, 4, 2},
                 {linear, 2, 125, 3, 5},
                 {Setting("level_up_score", "0"), 0, 50, 50, 0},
                 {linear + Setting("next_level_score_linear", "-60"), 0, 200, 62, 0}};
    for (const auto& each : cases) {
        Leave();
        app_settings = On("level_up_enabled") + each.settings;
        SavedData::level = each.level;
        SavedData::experience = each.experience;
        Play(51, "", "");
        Tap(Point{100, 400}); // skips the count
        // Without experience there is no count to skip, so the tap does not bring the cards at
        // once.
        EXPECT_EQ(scene->local_state == Template51Play::LocalState::STAT_COLLECT_REWARDS,
                  each.experience > 0);
        // The restart makes the comparison use the saved values, not those left in memory.
        Restart();
        EXPECT_EQ(std::pair(SavedData::level, SavedData::experience), std::pair(each.new_level, each.rest));
    }
}

// The ways are the coins card, the next button, the home button and, last, leaving without a
// touch.
TEST_F(LevelScenesRewards, TheBadgeOpensItOverTheGameAndEveryWayOutPaysOnce)
{
    for (int way = 0; way < 4; way++) {
        // Leaving can itself pay, as the last way shows, so it has to come before the reset.
        Leave();
        SavedData::coins = SavedData::level = SavedData::experience = 0;
        PlayGame(51);
        OpenByBadge();
        AwaitCards();
        EXPECT_EQ(scene->reward_coins->Position(), (Point{512, 550}));
        // This way has to continue before the array below, which holds three entries and has none
        // at index 3.
        if (way == 3) {
            Leave();
            EXPECT_EQ(SavedData::coins, 50);
            continue;
        }
        const Ref<DisplayObject> ways[] = {scene->reward_coins, scene->btn_next_custom,
                                           window->controls.btn_home};
        Tap(ways[way]);
        // A second tap on the place of the card must not pay again.
        Tap(Point{512, 550});
        ExpectGameToGoOn();
        // 50 for the level and 10 for the game that ExpectGameToGoOn has just won.
        EXPECT_EQ(SavedData::coins, 50 + 10);
        EXPECT_EQ(SavedData::level, 1);
        EXPECT_FALSE(window->gui_coins->experience_actions->has_reward());
    }
}

TEST_F(LevelScenesRewards, EverySaveHoldsTheNewLevelAndItsCoins)
{
    PlayGame(51);
    window->gui_coins->AddExperience(100);
    Tap(window->gui_coins->experience_actions);
    // Level and coins have to change in the same frame: a save between the two would lose the
    // coins or give them without the level.
    const auto check = [&] { // a save may come after any frame
        EXPECT_EQ(SavedData::coins, 50 * SavedData::level);
        return window->state == GamePlay::STAT_PLAY;
    };
    // The wait has to run out, because the scene stays until a card is taken. By then the level
    // and its 50 coins are already stored, so the card only shows them.
    EXPECT_FALSE(Await(check, 12));
    EXPECT_EQ(SavedData::level, 1);
    Press(Point{512, 550}); // the coins card
    Frames(2);
    Lift(Point{512, 550});
    EXPECT_TRUE(Await(check, 12));
    EXPECT_EQ(window->gui_coins->coin_actions->t_coins->Text(), "50");
}

TEST_F(LevelScenesRewards, ACountWithoutANewLevelPaysNothing)
{
    SavedData::level = 3;
    SavedData::experience = 337; // enough for the badge, but the level needs 337.5
    PlayGame(51);
    // The badge keeps its reward, as no level was gained, and can be opened again. The second
    // visit must pay as little as the first.
    for (int visit = 0; visit < 2; visit++) {
        Tap(window->gui_coins->experience_actions);
        AwaitOverlay(GamePlay::STAT_REWARDS);
        AwaitCards();
        EXPECT_TRUE(scene->rewards_in_stage.empty());
        Tap(scene->btn_next_custom);
        ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_PLAY; }));
        EXPECT_EQ(std::pair(SavedData::level, SavedData::coins), std::pair(3, 0));
    }
}

// The coins were stored with the level during the count, so the tap brings up the coin display and
// leaves the total at 50 instead of 100.
TEST_F(LevelScenesRewards, ATapOnItsCardShowsTheCoinsAlsoAfterTheBackground)
{
    SavedData::experience = 100;
    Play(51, "", "");
    AwaitCards();
    window->Deactivate();
    window->Activate();
    Tap(scene->reward_coins);
    EXPECT_TRUE(window->gui_coins->IsVisible());
    EXPECT_EQ(window->gui_coins->coin_actions->t_coins->Text(), "50");
    EXPECT_EQ(SavedData::coins, 50);
}

// No level was gained and nothing was stored before, so here the tap on the card itself adds the
// coins.
TEST_F(LevelScenesRewards, WithoutAnyExperienceItsCardPays)
{
    Play(51, "", "");
    AwaitCards();
    EXPECT_EQ(SavedData::coins, 0);
    Tap(scene->reward_coins);
    EXPECT_EQ(SavedData::coins, 50);
}

TEST_F(LevelScenesRewards, HidesTheArrowsOfTheSceneBeneath)
{
    app_settings += On("navigation_arrows_enabled");
    PlayGame(51);
    const Ref<Button> arrow = window->controls.btn_nav_forward;
    ASSERT_TRUE(arrow->IsVisible());
    OpenByBadge();
    AwaitCards();
    EXPECT_FALSE(arrow->IsVisible());
    // A hidden arrow must not react either; otherwise the game would be gone when the rewards
    // close.
    Tap(arrow);
    Tap(scene->btn_next_custom);
    ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_PLAY; }));
    EXPECT_TRUE(arrow->IsVisible());
    ExpectGameToGoOn();
}

TEST_F(LevelScenesRewards, TheBadgeWaitsUntilTheSceneHasFadedIn)
{
    PlayGame(51);
    window->gui_coins->AddExperience(100);
    // The state is set by hand to hold the window in the fade. The touch is still answered with
    // true, but the rewards must not open.
    window->state = GamePlay::STAT_FADE_IN;
    const Point badge = window->gui_coins->experience_actions->BoundsIn(nullptr).Centre();
    EXPECT_TRUE(window->controls.CheckTouch(Make<InputPoint>(badge)));
    EXPECT_EQ(window->state, GamePlay::STAT_FADE_IN);
}

TEST_F(LevelScenesRewards, ComesBetweenAWonGameAndTheMap)
{
    PlayGame(51);
    window->gui_coins->AddExperience(100);
    Drag({200, 400}, {700, 400});
    AwaitOverlay(GamePlay::STAT_REWARDS);
    AwaitCards();
    Tap(scene->btn_next_custom);
    EXPECT_EQ(SceneAfter(), BRANCH_MAP);
    EXPECT_EQ(SavedData::coins, 10 + 50);
}

TEST_F(LevelScenesRewards, AnExitLeadsThroughItOnce)
{
    for (const int experience : {337, 400}) {
        SavedData::level = 3;
        SavedData::experience = 0;
        // Starts on the map, so that the second map can be left by its home button.
        PlayGame(51, "", BRANCH_MAP);
        Tap(Point{700, 400});
        ASSERT_EQ(SceneAfter(), OTHER);
        // Given only now, so that the way out of OTHER is the first to meet a badge with a reward.
        SavedData::experience = experience;
        Tap(window->game->Child("btn_home"));
        ASSERT_EQ(SceneAfter(), PLAYED);
        AwaitCards();
        Tap(scene->btn_next_custom);
        EXPECT_EQ(SceneAfter(), BRANCH_MAP);
        EXPECT_EQ(SavedData::level, experience == 400 ? 4 : 3);
        // 337 fills the badge but is no level, so the badge keeps its reward. The exit must still
        // go on to the map instead of opening the rewards again.
        EXPECT_EQ(window->gui_coins->experience_actions->has_reward(), experience == 337);
    }
}

TEST_F(LevelScenesRewards, LaysOutWhatTheLevelUnlocksAndACardOpensItsScene)
{
    // Both layouts are centred on x = 512. Two cards share a row; five make a row of three and a
    // row of two, 234 apart in both directions.
    const std::vector<Point> layouts[] = {{{341.5, 550}, {682.5, 550}},
                                          {{278, 417}, {512, 417}, {746, 417}, {395, 651}, {629, 651}}};
    for (const std::vector<Point>& places : layouts) {
        Leave();
        SavedData::coins = SavedData::level = SavedData::experience = 0;
        SavedData::changes_made = true;
        PlayGame(51);
        app->rewards.emplace();
        // Runs once more than there are places: the first reward needs level 2 and must stay out
        // of the layout at level 1.
        for (size_t i = 0; i <= places.size(); i++) {
            const auto reward =
                app->rewards->emplace_back(Make<PlayReward>(int(OTHER), *Make<SettingDataList>()));
            reward->res_id = RED;
            reward->lock_level = i == 0 ? 2 : 1;
        }
        OpenByBadge();
        AwaitCards();
        std::vector<Point> shown;
        for (const auto& card : scene->rewards_in_stage)
            shown.push_back(card->Position());
        EXPECT_EQ(shown, places);
        Tap(places.back());
        EXPECT_EQ(SceneAfter(), OTHER);
        // Unlocked rewards take the place of the coins card, so this level pays no coins.
        EXPECT_EQ(SavedData::coins, 0);
    }
}

// 5 experience is too little for a level, so coins can come from the video card alone.
TEST_F(LevelScenesRewards, AVideoCardPaysOnlyOnceAVideoIsOver)
{
    SavedData::experience = 5;
    Play(51, "", "");
    scene->show_video_ad = true;
    AwaitCards();
    Tap(scene->reward_video_ad->Position()); // no video starts
    EXPECT_EQ(SavedData::coins, 0);
    IAPList::ads_enabled = false; // then none is needed
    Tap(scene->reward_video_ad->Position());
    EXPECT_EQ(SavedData::coins, 50);
    EXPECT_FALSE(scene->reward_video_ad->IsVisible());
}

} // namespace Velm::Kivoro
