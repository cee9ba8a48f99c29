/*
 * Plays a scene that runs by itself and checks what ends it: its timer, its sounds or the skip
 * button. The narration lasts two seconds, which lets the tests tell an end by sound from one by
 * timer.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template22/Template22Play.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

struct Template22Test : PlayedBranch<Template22Play>
{
    Template22Test()
    {
        // 88200 samples are two seconds at 44100 a second, the length that the cases below expect.
        AddFile("5.mp3", EncodeSound(std::vector<float>(2 * 44100, 0.1f), SoundKind::WAV, 1));
    }

    // With an `end_check` of "1" the end of this sound ends the scene. With "0" it does so only if
    // `complete_when_sound_ends` is on.
    static std::string Voice(const std::string& end_check, const std::string& file = "res5")
    {
        return Setting("sound", file, "sound_res", Item("end_check", end_check));
    }
};

} // namespace

TEST_F(Template22Test, EndsByItsTimerOrWithItsSounds)
{
    // Five seconds is the default, also when the scene should wait for sounds but has none. The
    // voice beats a timer of 9.
    const std::pair<std::string, double> cases[] = {{"", 5},
                                                    {Setting("timer", "1") + Voice("0"), 1},
                                                    {On("complete_when_sound_ends"), 5},
                                                    {On("complete_when_sound_ends") + Voice("0"), 2},
                                                    {Setting("timer", "9") + Voice("1"), 2},
                                                    {Setting("completed_sound", "res5", "sound_res"), 0}};
    for (const auto& [settings, seconds] : cases) {
        Play(22, settings, "");
        int frames = 0;
        // Counts the frames while it waits. The comparison relies on the order of the states.
        Await([&] { return frames++, scene->state < Template22Play::STAT_WAIT_FOR_TIMER_END; }, 10);
        EXPECT_NEAR(frames / 60.0, seconds, 0.6) << settings; // the timer also runs during the fade
        EXPECT_EQ(SceneAfter(), NEXT);
    }
}

TEST_F(Template22Test, TheSkipButtonCutsTheNarrationShort)
{
    Play(22, Voice("1"), "");
    EXPECT_FALSE(scene->btn_skip->IsVisible());
    Play(22, Voice("1") + On("skip_button"), "");
    Tap(scene->btn_skip);
    // Shorter than the voice, so only the button can have led on.
    EXPECT_EQ(SceneAfter(1.5), NEXT);
}

TEST_F(Template22Test, TheSkipButtonStillLeadsOnBesideTheNextButton)
{
    Play(22, On("next_button") + On("skip_button") + Setting("timer", "0.5"), "");
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_WAITING_NEXT; }));
    Tap(scene->btn_skip);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template22Test, ShowsTheNextButtonAfterItsTimerAndSurvivesRoughPlay)
{
    Play(22,
         Voice("1") + On("next_button") + On("skip_button") + Setting("timer", "1") +
             Markup::Items("set_status_amount_on_end", {{"value", "joy"}, {"amount", "40"}}),
         "");
    // The timer is over after one second while the voice still plays, so the button shows before
    // the sound has ended.
    Wait(1);
    EXPECT_TRUE(scene->btn_next->IsVisible());
    EXPECT_EQ(scene->state, Template22Play::STAT_WAIT_FOR_SOUND_END);
    ExpectToSurviveRandomFingers(5);
    ExpectToSurviveHostileDocuments();
}

} // namespace Velm::Kivoro
