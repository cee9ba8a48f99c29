// A scene that has ended goes on, whatever the child does meanwhile.

#include "templates/PlayedBranch.h"
#include "templates/Template22/Template22Play.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Markup::Items;

namespace
{

constexpr Point PICTURE = {500, 400};

// Plays scenes that end by a timer of half a second and measures how long the window then stays
// with them. The three sounds last 1, 3 and 61 seconds, so the length of a wait tells which of
// them was waited for.
struct WonScene : PlayedBranch<Template22Play>
{
    WonScene()
    {
        AddFile("5.mp3", Silence(1));
        AddFile("6.mp3", Silence(3));
        AddFile("7.mp3", Silence(61));
    }
    static Bytes Silence(int seconds)
    {
        // One channel at 44100 samples a second, so 61 seconds are 2,690,100 samples. The data is
        // WAV although the files are named as MP3.
        return EncodeSound(std::vector<float>(size_t(44100 * seconds), 0.01f), SoundKind::WAV, 1);
    }
    static std::string Sound(const std::string& keyword, int resource)
    {
        return Items(keyword, {{"sound_res", "res" + std::to_string(resource)}, {"end_check", "1"}});
    }
    static std::string Move(const std::string& keyword, const std::string& kind, const std::string& repeat)
    {
        // A repeat of "1" is a single pass, which takes a second for the fade below, and "0" goes
        // on without end.
        return Items(keyword, {{"keyword", kind}, {"speed", "1"}, {"repeat", repeat}});
    }

    /// Plays a scene that is won after half a second, and returns the seconds from then until the next scene
    /// plays.
    double Farewell(const std::string& settings, const std::string& picture, bool is_restless)
    {
        Play(22, Setting("timer", "0.5") + settings, Object("image", 0, RED, PICTURE, picture));
        EXPECT_TRUE(Await([&] { return scene->HasEnded(); }));
        // Holding the scene keeps its address from being reused, so the comparison below can't
        // mistake a new scene for it.
        const Ref<TemplatePlay> won = scene;
        int frames = 0;
        // A new scene in the window is not enough, it must also be playing. The limit of 6000
        // frames is 100 seconds, well above the longest farewell of 61.
        for (; frames < 6000 && (window->game == won || window->state != GamePlay::STAT_PLAY); frames++) {
            // Presses on every sixth frame and lifts three frames later, which makes ten taps a
            // second.
            if (is_restless && frames % 6 == 0)
                Press(PICTURE, 1);
            else if (is_restless && frames % 6 == 3)
                Lift(PICTURE, 1);
            Frames();
        }
        // The loop can end between a press and its lift, and the finger must not stay down into
        // the next case.
        if (is_restless)
            Lift(PICTURE, 1);
        return frames / 60.0;
    }
};

} // namespace

TEST_F(WonScene, WaitsOnlyForWhatWasPlayingWhenItEnded)
{
    struct Case
    {
        const char* name;
        std::string settings, picture;
        double seconds; // of the farewell, without the change of scenes
    };
    // What the child starts with a tap must not prolong the farewell, nor must anything endless.
    // In the case of the cheer, the click sound lasts three seconds, yet only the one second of
    // the cheer is added.
    const Case CASES[] = {
        {"nothing", "", "", 0},
        {"a click sound that the child starts", "", Sound("click_sound", 6), 0},
        {"a click animation that the child starts", "", Move("click_ani", "rotate_clockwise", "3"), 0},
        {"a cheer", Sound("completed_sound", 5), Sound("click_sound", 6), 1},
        {"a last sound that a tap starts again", "", Sound("end_sound", 5) + Sound("click_sound", 5), 1},
        {"a soundtrack, which loops", Sound("sound_track", 6), "", 0},
        {"a song of more than a minute", "", Sound("end_sound", 7), 61},
        {"a disappearance", "", Move("disappear_ani", "fade", "1"), 1},
        {"an endless disappearance", "", Move("disappear_ani", "fade", "0"), 0},
        {"hiding, which can't bounce", "",
         Items("disappear_ani", {{"keyword", "hide"}, {"bounce", "1"}, {"speed", "100"}}), 0},
    };
    // The change of scenes takes time of its own. It is measured once with nothing to wait for and
    // added to what each case expects.
    const double change = Farewell("", "", false);
    for (const Case& example : CASES) {
        SCOPED_TRACE(example.name);
        // The same length is expected both ways, so tapping neither shortens nor prolongs the
        // wait. The tolerance of 0.3 is well below the shortest wait of one second.
        for (const bool is_restless : {false, true})
            EXPECT_NEAR(Farewell(example.settings, example.picture, is_restless), change + example.seconds,
                        0.3)
                << (is_restless ? "with taps" : "untouched");
    }
}

TEST_F(WonScene, WaitsForASoundThatIsPausedWhenItEnds)
{
    Play(22, Setting("timer", "0.5"), Object("image", 0, RED, PICTURE, Sound("appear_sound", 6)));
    const Ref<PlaySound> story = scene->objects.at(0)->appear_sound;
    // The timer runs out while the sound is paused. A paused sound still counts as playing, so the
    // scene stays until the sound is resumed and has ended.
    story->Pause();
    EXPECT_EQ(SceneAfter(6), PLAYED);
    story->Resume();
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(WonScene, CanBeLeftWhileItsLastSongPlays)
{
    // The song of 61 seconds keeps the scene in its disappearing state long enough for the exit
    // button to be tapped.
    Play(22, Setting("timer", "0.5") + Sound("completed_sound", 7), "");
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_DISAPPEARING; }));
    Tap(window->controls.btn_exit);
    EXPECT_TRUE(Await([&] { return window->state == GamePlay::STAT_DISABLED; }));
}

TEST_F(WonScene, ALinkLeadsOnWhileTheNextButtonIsAwaited)
{
    // With the next button on, the scene does not move on by itself when its time is up. The link
    // leads to OTHER and not to NEXT, so the result tells the link from the button.
    Play(22, Setting("timer", "0.5") + On("next_button"),
         Object("image", 0, RED, PICTURE, Setting("scene_link", To(OTHER))));
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_WAITING_NEXT; }));
    Tap(PICTURE);
    EXPECT_EQ(SceneAfter(), OTHER);
}

} // namespace Velm::Kivoro
