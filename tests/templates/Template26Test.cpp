/*
 * Plays a scene in which a player jumps over, flies past or runs into objects that come along,
 * until the time is up or the lives are gone. The tests drive it with taps, held fingers and keys,
 * place objects on the player through Bring and Crash, and shorten the game by setting the time
 * left. They follow the player's height and jump count, the hearts and the scene that comes next.
 * A jump in progress matters throughout: pause, win and continue all have to deal with a player
 * who is still in the air.
 */
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "templates/PlayedRunner.h"
#include "templates/Template26/Template26Play.h"

#include "runtime/sound/SoundWriter.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

constexpr Point GROUND = {200, 600}, ANYWHERE = {700, 400};

struct Template26Test : PlayedRunner<Template26Play>
{
    // Needs a scene that was built with a player, and refers to the player of the current scene,
    // so a restart makes an older reference stale.
    Template26Player& Who() const { return *scene->player; }
    /// Waits for the landing, and returns how high the player has been.
    double Peak()
    {
        double top = Who().Y();
        // Y grows downwards, so the smallest Y is the highest point. The comma notes it before
        // looking for the landing, when jump_count is 0 again. The player must already have left
        // the ground, or the wait ends at once.
        EXPECT_TRUE(Await([&] { return top = std::min(top, Who().Y()), Who().jump_count == 0; }, 20));
        return GROUND.y - top;
    }
    static std::string Quick() { return Setting("speed", "50"); }
};

TEST_F(Template26Test, JumpsTwiceAtMostAndAgainAfterLanding)
{
    // The second part stands 40 to the right and 50 higher, and has to keep that height above the
    // first during a jump.
    Play(26, "", Player(GROUND) + Player(GROUND + Point{40, -50}));
    Tap(ANYWHERE);
    EXPECT_EQ(Who().jump_count, 1);
    EXPECT_NEAR(Peak(), 274, 5);

    Tap(ANYWHERE);
    Wait(0.8);
    EXPECT_NEAR(scene->player_parts[1]->Y(), Who().Y() - 50, 3);
    // The second jump starts near the top of the first, so the heights add up to about 2 * 274 =
    // 548.
    Tap(ANYWHERE);
    Wait(0.8);
    Tap(ANYWHERE); // is used up
    EXPECT_NEAR(Peak(), 2 * 274, 12);
    // The third tap must not be saved up either: after the landing the player stays down.
    Wait(0.5);
    EXPECT_EQ(Who().Y(), GROUND.y);

    PressKey(Key::SPACE); // all steps of the frame see it
    EXPECT_EQ(Who().jump_count, 2);
}

TEST_F(Template26Test, EveryJumpEndsWhateverItsSettings)
{
    // Odd heights and speeds could leave the player in the air for good. The win waits for the
    // landing, so reaching NEXT shows that the jump has ended.
    for (const std::string& setting : {Setting("jump_height", "6"), Setting("jump_height", "0"),
                                       Setting("jump_speed", "0"), Setting("jump_height", "-5")}) {
        Play(26, Setting("game_time", "1"), Player(GROUND, setting));
        Tap(ANYWHERE);
        EXPECT_EQ(SceneAfter(20), NEXT) << setting;
    }
}

TEST_F(Template26Test, TheWinWaitsForTheLandingAndThenTheNextButtonWorks)
{
    Play(26, On("next_button"), Player(GROUND));
    Tap(ANYWHERE);
    // Lets the time run out in mid-jump. The tap that follows comes too late to count as a second
    // jump, yet the scene stays enabled until the player is down.
    scene->time_limit.game_time = 0.01;
    Wait(0.5);
    Tap(ANYWHERE);
    EXPECT_EQ(Who().jump_count, 1);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_WAITING_NEXT; }));
    Wait(0.5);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template26Test, FliesUpToTheCeilingAndFallsToTheGround)
{
    AddFile("6.mp3", EncodeSound(std::vector<float>(4410, 0.1f), SoundKind::MP3));
    Play(26, On("control") + On("show_popup_to_continue"),
         Player({200, 300}, Setting("jump_sound", "res6", "sound_res")) + Hearts(1, Fades()) +
             Object("foreground", 23, GREEN, {0, 738}));
    // The lowest place of the flyer is the ground's 738, less 30 up to its top edge and 30 for the
    // player's own lower half: 678.
    EXPECT_EQ(Who().max_y, 738 - 30 - 30);
    Wait(1);
    // A flyer hovers at its start until the first touch, so the child loses nothing by waiting.
    EXPECT_EQ(Who().Y(), 300);
    Hold(ANYWHERE);
    Wait(1);
    EXPECT_EQ(Who().Y(), 0);
    EXPECT_NEAR(Who().Rotation(), -30, 0.5);
    EXPECT_EQ(Who().jump_sound->state, VelmSound::STAT_PLAYING);

    // The release happens while the window is inactive. If the hold outlasted that, the player
    // would go on rising and its sound would start again on return.
    window->Deactivate(); // the finger is lifted in the background
    EXPECT_NE(Who().jump_sound->state, VelmSound::STAT_PLAYING);
    LetGo(ANYWHERE);
    window->Activate();
    Wait(0.5);
    EXPECT_GT(Who().Y(), 200);
    EXPECT_EQ(Who().jump_sound->state, VelmSound::STAT_STOPPED);

    ASSERT_TRUE(Await([&] { return scene->lives.AreUsedUp(); }));
    Frames(2);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_PURCHASE_LIVE);
    Continue();
    Wait(2);
    // After the continue the flyer is back at its starting height and hovers there, with its one
    // heart restored.
    EXPECT_EQ(Who().Y(), 300);
    EXPECT_EQ(HeartsShown(), 1);
    PressKey(Key::UP, 10);
    EXPECT_LT(Who().Y(), 250);
}

TEST_F(Template26Test, ATapLiftsAFlyerWhateverItsGravityAndAFallCostsOneLife)
{
    // The same short touch must lift the flyer by about 75 under either gravity.
    for (const char* gravity : {"50", "8"}) {
        Play(26, On("control"), Player({200, 300}, Setting("jump_height", gravity)));
        Press(ANYWHERE);
        Frames(4);
        Lift(ANYWHERE);
        double top = 300;
        for (int frame = 0; frame < 60; frame++, Frames())
            top = std::min(top, Who().Y());
        EXPECT_NEAR(top, 300 - 75, 10) << gravity;
    }

    Play(26, On("control") + Setting("game_time", "60"),
         Player({200, 300}, Setting("jump_height", "8")) + Hearts(3));
    // Eighteen seconds of regular taps keep the flyer off the ground, so no heart may be lost
    // before the tapping stops.
    for (int taps = 0; taps < 20; taps++) {
        Tap(ANYWHERE);
        Wait(0.9);
    }
    EXPECT_EQ(HeartsShown(), 3);
    ASSERT_TRUE(Await([&] { return scene->lives.lives_left < 3; }, 10));
    // Long enough for more falls if the flyer did not go back to its start and hover there; one
    // fall may cost one life only.
    Wait(3);
    EXPECT_EQ(HeartsShown(), 2);
    EXPECT_EQ(Who().Y(), 300);
}

TEST_F(Template26Test, WithoutGroundEveryTapLiftsAndAFallRestartsOrLeaves)
{
    Play(26, Setting("ground", "0") + Setting("scene_link_on_failure", To(OTHER)), Player(GROUND));
    // Eight taps in quick succession, well beyond the two jumps allowed on the ground, and each
    // has to lift for the player to get this high.
    for (int i = 0; i < 8; i++) {
        Tap(ANYWHERE);
        Wait(0.1);
    }
    EXPECT_LT(Who().Y(), 30);
    EXPECT_EQ(SceneAfter(10), OTHER);

    Play(26, "", Player(GROUND) + Bad(Quick())); // without lives the first hit loses
    // Holding on to the old scene keeps its memory from being reused, so the comparison of the two
    // pointers below cannot be fooled by an equal address.
    const Ref<Template26Play> lost = scene;
    Crash();
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_NE(scene, lost);
}

TEST_F(Template26Test, AContinueInMidJumpRestoresTheJumpsTheTimeAndAnEmptyScreen)
{
    Play(26, On("show_popup_to_continue"),
         Player(GROUND) + Hearts(1) + Bad(Quick()) + Object("timer", 62, 0, {20, 200}));
    // One object stays clear of the player and the other is moved onto it. The continue has to
    // sweep both away.
    Bring({1000, 100});
    const auto hit = Bring({900, 100});
    PressKey(Key::W);
    // Time and the last life run out together while the player is in the air. The continue then
    // has to give 10 seconds, clear the timer's ended flag and put the player back on the ground
    // with its jumps restored.
    scene->time_limit.game_time = 0.01;
    Frames(5);
    hit->transf->SetPos(Who().X(), Who().Y());
    Frames(3);
    Continue();
    EXPECT_NEAR(scene->time_limit.game_time, 10, 0.1);
    EXPECT_FALSE(scene->time_limit.timer_bar->time_ended);
    Wait(0.5);
    EXPECT_TRUE(scene->road_objects.empty());
    EXPECT_EQ(Who().Y(), GROUND.y);
    EXPECT_EQ(HeartsShown(), 1);
    Tap(ANYWHERE);
    EXPECT_GT(Peak(), 200);

    Crash();
    Refuse();
    EXPECT_EQ(SceneAfter(), PLAYED);
    // Refusing starts the scene afresh, with its full time and not the 10 seconds of the continue.
    EXPECT_GT(scene->time_limit.game_time, 55);
}

TEST_F(Template26Test, GoodObjectsPayOnceAndMayGiveALife)
{
    Play(26, "",
         Player(GROUND) + Hearts(2, Fades()) +
             Good(Quick() + Fades() + On("add_live") + Setting("give_coins", "4")));
    // Takes one of the two hearts first, so that there is room for the life that the object gives.
    scene->lives.Lose(Lives::STOP_AND_ANIMATE);
    Wait(0.9);
    const int coins = SavedData::coins;
    const auto object = Crash();
    // The object goes on fading for a while where it touched the player; four coins and one heart
    // show that the contact counted once.
    Wait(2);
    EXPECT_EQ(SavedData::coins, coins + 4);
    EXPECT_EQ(HeartsShown(), 2);
    EXPECT_FALSE(object->Parent());
}

TEST_F(Template26Test, ALongSoundOfACatchDoesNotHoldUpTheEnd)
{
    // Twenty seconds of sound, far more than the end of the game may wait for.
    AddFile("6.mp3", EncodeSound(std::vector<float>(44100 * 20, 0.1f), SoundKind::WAV));
    Play(26, "", Player(GROUND) + Good(Setting("sound", "res6", "sound_res")));
    EXPECT_EQ(Crash()->sound->state, VelmSound::STAT_PLAYING);
    scene->time_limit.game_time = 0;
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template26Test, ABumpShakesTheSceneWithItsBackground)
{
    Play(26, "", Player(GROUND) + Hearts(3, Fades()) + Bad(Quick() + Fades()));
    Crash();
    // The background is measured on the stage, so a shake applied to the scene around it shows
    // here. Afterwards the scene must be back at exactly 0, or repeated bumps would add up.
    EXPECT_TRUE(Await([&] { return scene->bg_cont->ToStage({}).y != 0; }, 0.2));
    Wait(0.25);
    EXPECT_EQ(scene->Y(), 0);
}

TEST_F(Template26Test, ObjectsEnterByTheirAngleAndLeaveOnTheOtherSide)
{
    // Objects start just outside the 1024 by 768 screen: 1024 + 70 = 1094 on the right, 768 + 40 =
    // 808 at the bottom. 45 enters from below like 270, and 360 from the right like 180.
    for (const auto& [angle, entry] : {std::pair{"180", Point{1094, 100}},
                                       {"0", {-70, 100}},
                                       {"90", {500, -40}},
                                       {"270", {500, 808}},
                                       {"45", {500, 808}},
                                       {"360", {1094, 100}}}) {
        Play(26, "", Player(GROUND) + Good(Quick() + Setting("angle", angle)));
        ASSERT_TRUE(Await([&] { return !scene->road_objects.empty(); }));
        EXPECT_NEAR(scene->time_limit.game_time, 59, 0.02);
        // The object has already moved a little when it is first seen, hence the allowance of 9.
        EXPECT_LT((scene->road_objects[0]->Position() - entry).Length(), 9) << angle;
        EXPECT_TRUE(Await([&] { return scene->road_objects.empty(); }, 3)) << angle;
    }
}

TEST_F(Template26Test, RunLimitsAndTheTimeLeftHoldObjectsBack)
{
    const std::string often = Setting("add_interval", "0.1");
    // At this interval about thirty would fit into three seconds. With no bad object to break the
    // run, the fourth good one is held back.
    Play(26, often + Setting("max_correct_objects", "3"), Player(GROUND) + Good());
    Wait(3);
    EXPECT_EQ(scene->road_objects.size(), 3u);

    // Both limits are switched on, so a run is one object long and good and bad must take turns.
    Play(26, often + On("max_correct_objects") + On("max_wrong_objects"), Player(GROUND) + Good() + Bad());
    Wait(3);
    // Without enough objects the loop below would pass with nothing to compare.
    ASSERT_GT(scene->road_objects.size(), 8u);
    for (size_t i = 1; i < scene->road_objects.size(); i++)
        EXPECT_NE(scene->road_objects[i]->correct, scene->road_objects[i - 1]->correct);

    Play(26, often + Setting("game_time", "9"), Player(GROUND) + Good()); // it would need 8.9 seconds
    Wait(3);
    EXPECT_TRUE(scene->road_objects.empty());
}

TEST_F(Template26Test, PauseHoldsAJumpAndLinksDontStartOne)
{
    Play(26, "", Player(GROUND) + Object("image", 0, GREEN, {800, 600}, Setting("scene_link", To(OTHER))));
    Tap(ANYWHERE);
    Pause();
    const double y = Who().Y();
    Wait(1);
    EXPECT_EQ(Who().Y(), y);
    Resume();
    // The jump goes on after the pause with the speed it had, so it reaches the usual height.
    EXPECT_NEAR(Peak(), 274, 5);
    // The tap falls on the linked image, and the link must take it before the player does.
    Tap(Point{800, 600});
    EXPECT_EQ(Who().jump_count, 0);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template26Test, TheIdleAnimationChangesWithTime)
{
    PackageFiles dog = DogFiles();
    const std::string json(dog[0].second.begin(), dog[0].second.end());
    // The two added entries end in a comma and rely on the skeleton's own animations to follow
    // them.
    dog[0].second = ToBytes(Text::Replace(
        json, "\"animation\": [",
        R"("animation": [{"name": "fresh", "duration": 5}, {"name": "tired", "duration": 5},)"));
    AddFile("6.zip", MakeArchive(dog));
    Play(26, "",
         Object("player", 9, 6, GROUND,
                Setting("play_anim_from_swf", "idle_ani", "value", Item("second_value", "fresh")) +
                    Setting("change_idle_after_time", "tired", "value", Item("amount", "2"))));
    // The change is due after 2 seconds, so one look is taken at 1 second and the other at 4.
    Wait(1);
    EXPECT_TRUE(Who().dragon_bones_obj->AnimationIsPlaying("fresh"));
    Wait(3);
    EXPECT_TRUE(Who().dragon_bones_obj->AnimationIsPlaying("tired"));
}

TEST_F(Template26Test, SurvivesRoughPlay)
{
    // Combines short intervals, run limits, random places, a crossing angle, lives, a timer and a
    // raised jump, so that random touches meet many states at once.
    Play(26,
         Setting("add_interval", "0.5") + Setting("ground", "1") + Setting("game_time", "10") +
             On("max_wrong_objects"),
         Player(GROUND, Setting("jump_height", "60") + Setting("jump_speed", "12")) + Hearts(2) +
             Good(Quick() + On("random_pos") + Setting("angle", "90")) + Bad(Quick() + On("random_pos")) +
             Good("", HEART) + Object("foreground", 23, GREEN, {0, 738}) + Object("timer", 62, 0, {20, 200}));
    ExpectToSurviveRandomFingers(20);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
