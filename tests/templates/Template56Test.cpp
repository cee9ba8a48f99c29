/*
 * Plays a music game in which notes start ahead of the beats of a song and should reach their pad
 * together with them. The added songs thump at whole seconds, so the right moment is known in
 * advance: a note is in time when the song's position is near a whole number. Lane builds a pad,
 * Play starts the song, and AwaitNote waits until a note has come a given part of its way before a
 * test measures or taps. The last test feeds Template56Detector directly, without a scene.
 */
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "templates/PlayedBranch.h"
#include "templates/Template56/Template56Play.h"

#include "runtime/sound/SoundWriter.h"

#include <cmath>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

constexpr Point LEFT = {300, 600}, RIGHT = {700, 600};
constexpr int SECONDS = 12;
// A note for the beat at second 1 would have to start at -0.33, before the song does.
constexpr int FIRST_BEAT = 2; // a note flies for 1.33 seconds

struct Template56Test : PlayedBranch<Template56Play>
{
    /// A deep thump at each whole second.
    void AddSong(int id, int rate)
    {
        std::vector<float> samples(SECONDS * rate);
        // The remainder i % rate is the place within the current second. At 44100 about the first
        // 3087 samples of a second get half a sine wave, and the rest stay 0.
        for (size_t i = 0; i < samples.size(); i++)
            if (const double time = double(i % rate) / rate; time < 0.07)
                samples[i] = float(0.5 * std::sin(PI * time / 0.07));
        AddFile(std::to_string(id) + ".mp3", EncodeSound(samples, SoundKind::WAV, 1, rate));
    }
    Template56Test() { AddSong(8, 44100); }

    /// A pad with its start point and its note.
    static std::string Lane(int image, Point at, const std::string& note, const std::string& settings = "")
    {
        return Object("gameplay_obj", 51, image, at,
                      Setting("instrument", "3") + Setting("object_link", note) + settings,
                      Tag("area_x", 0) + Tag("area_y", 0) + Tag("area_scale", 1)) +
               Object("target", 25, image, {at.x, 100}) +
               Object("gameplay_obj", 50, GREEN, at, Setting("obj_id", note));
    }
    void Play(const std::string& objects, const std::string& settings = "", const std::string& song = "res8")
    {
        PlayedBranch::Play(56, Setting("music", song, "sound_res") + Setting("speed", "20") + settings,
                           objects, Tag("transition", 0));
    }

    /// Waits until the next note of the first pad has come that far. Returns false if none comes.
    bool AwaitNote(double progress)
    {
        // The window of 0.02 is narrow so that a note already past the wanted place does not
        // count. The limit of 1.5 leaves room for one beat a second.
        const auto& notes = scene->music_buttons.at(0)->notes;
        return Await(
            [&] {
                return std::ranges::any_of(notes, [&](const auto& note) {
                    return note->anim_timeout >= progress && note->anim_timeout < progress + 0.02;
                });
            },
            1.5);
    }
    double SongSeconds() const { return scene->music->channel->Position() / 1000; }
};

TEST_F(Template56Test, EveryBeatGivesANoteThatArrivesWithItAtAnySampleRate)
{
    AddSong(9, 22050);
    AddSong(10, 48000);
    for (const char* song : {"res8", "res9", "res10"}) {
        Play(Lane(RED, LEFT, "a"), "", song);
        Wait(1.2 - SongSeconds());
        // The extra 0.1 seconds keep the same note from being taken for the next beat.
        for (int beat = FIRST_BEAT; beat < SECONDS; beat++, Wait(0.1)) {
            ASSERT_TRUE(AwaitNote(1)) << song;
            EXPECT_NEAR(SongSeconds(), beat + 0.02, 0.08) << song;
        }
    }
}

TEST_F(Template56Test, SongAndNotesStayTogetherThroughTheBackgroundAndAPopUp)
{
    app_settings = On("level_up_enabled") + Setting("level_up_score", "10");
    Play(Lane(RED, LEFT, "a"));
    const auto expect_note_on_beat = [&] {
        ASSERT_TRUE(AwaitNote(1));
        // The remainder is the signed distance to the nearest whole second: 4.97 becomes -0.03 and
        // 5.04 becomes 0.04, so early and late notes are measured alike.
        EXPECT_NEAR(std::remainder(SongSeconds(), 1), 0.02, 0.08);
    };
    Wait(2.3);
    window->Deactivate();
    // If the song or the notes alone went on for these 1.5 seconds, they would be half a beat
    // apart afterwards.
    Wait(1.5);
    window->Activate();
    expect_note_on_beat();

    scene->gui_coins->AddExperience(10);
    ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_LEVEL_UP; }));
    Wait(1.4);
    window->Deactivate();
    window->Activate();
    Frames();
    // Coming back from the background must not start the music while the pop-up is still open.
    EXPECT_EQ(scene->music->state, VelmSound::STAT_PAUSED);
    Tap(window->level_up->btn_collect);
    ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_PLAY; }));
    expect_note_on_beat();
}

TEST_F(Template56Test, TapsAreScoredByTheirTiming)
{
    Play(Lane(RED, LEFT, "a", Setting("overlap_image", "res2")),
         Setting("give_coins", "40") + Setting("on_fire_after", "2"));
    const Ref<Template56PlayButton> pad = scene->music_buttons[0];
    const auto earned = [&](double progress) {
        // The money of a pad adds up over the game, so a tap is worth the difference.
        const double before = pad->money;
        EXPECT_TRUE(AwaitNote(progress));
        EXPECT_EQ(pad->image_overlap->IsVisible(), progress > 0.9);
        Tap(LEFT);
        return pad->money - before;
    };
    EXPECT_EQ(earned(0.5), -5) << "too early";
    EXPECT_EQ(earned(0.87), 8);
    EXPECT_EQ(earned(0.99), 20) << "perfect";
    // The same timing paid 8 two taps ago. Two hits have now been made, the number set by
    // on_fire_after.
    EXPECT_EQ(earned(0.87), 40) << "on fire";

    Hold({500, 600});
    AwaitNote(0.9);
    Slide(LEFT);
    EXPECT_EQ(scene->scoring.streak, 4) << "a finger that slides onto the pad counts, once";
    Wait(1.5);
    EXPECT_EQ(scene->scoring.streak, 0) << "the next note went past";
    Wait(3);
    EXPECT_LE(scene->notes.size(), 3u) << "missed notes are deleted";
}

TEST_F(Template56Test, TheGateLimitsAChord)
{
    const struct
    {
        const char* limit;
        const char* second_note;
        size_t notes;
    } CASES[] = {{"2", "b", 2}, {"1", "b", 1}, {"0", "b", 0}, {"2", "a", 1}};
    // In the last row both pads name the note a, which gives one note although the limit is 2.
    for (const auto& [limit, second_note, notes] : CASES) {
        Play(Lane(RED, LEFT, "a") + Lane(BLUE, RIGHT, second_note), Setting("max_notes_at_same_time", limit));
        // At 1.2 the notes for beat 2 are in the air (2 - 1.33 = 0.67) and those for beat 3 have
        // not started (1.67).
        Wait(1.2 - SongSeconds());
        EXPECT_EQ(scene->notes.size(), notes) << limit << second_note;
    }
}

TEST_F(Template56Test, EveryPadPaysAfterTheSongEvenWithoutATransition)
{
    Play(Lane(RED, LEFT, "a") + Lane(BLUE, RIGHT, "b") + Lane(GREEN, {500, 600}, "c"));
    scene->music_buttons[0]->money = 7.6;
    scene->music_buttons[1]->money = -3;
    scene->music_buttons[2]->money = 20;
    EXPECT_EQ(SceneAfter(SECONDS + 1), NEXT);
    // 7.6 + 20 makes 27 whole coins. The -3 of the second pad is not taken off.
    EXPECT_EQ(SavedData::coins, 27);
}

TEST_F(Template56Test, LeavingInTheMiddleIsNotWinning)
{
    app_settings = On("navigation_arrows_enabled");
    Play(Lane(RED, LEFT, "a"));
    // Keeps the scene that is left, whose state is read after the next one has opened.
    const auto left = scene;
    Wait(1);
    Tap(window->controls.btn_nav_forward);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(left->state, TemplatePlay::STAT_ENABLED);
}

TEST_F(Template56Test, WithoutASongItIsSkipped)
{
    Play(Lane(RED, LEFT, "a"), "", "none");
    EXPECT_EQ(SceneAfter(1), NEXT);
}

TEST_F(Template56Test, SurvivesRoughPlay)
{
    Play(Lane(RED, LEFT, "a",
              Setting("overlap_image", "res2") + Markup::Items("wrong_effect", {{"keyword", "wrong"}})),
         Setting("space_between_notes", "5"));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

TEST(Template56Detector, EachInstrumentHasItsOwnSumAndRange)
{
    const struct
    {
        int instrument;
        size_t index; // of the only sample that is not 0
        double value;
        bool due;
    } CASES[] = {{0, 64, 7, true},   {0, 63, 7, false},  {0, 64, 8, false},  {1, 256, 60, true},
                 {1, 0, 0.25, true}, {1, 1, -60, true},  {1, 1, 60, false},  {2, 0, 8, true},
                 {3, 0, 71, false},  {3, 0, 5000, true}, {4, 0, 15, true},   {4, 0, 71, false},
                 {5, 64, 15, true},  {5, 0, 15, false},  {6, 0, 100, false}, {-1, 0, 100, false}};
    for (const auto& [instrument, index, value, due] : CASES) {
        // With a single sample set, a row shows which index counts and where the limits lie: for
        // instrument 0 a 7 counts at index 64 but not at 63, and an 8 is too much.
        std::vector<double> samples(300);
        samples[index] = value;
        EXPECT_EQ(Template56Detector(instrument).IsNoteDue(samples), due) << instrument << ": " << value;
    }
    EXPECT_FALSE(Template56Detector(3).IsNoteDue(std::vector<double>(255, 1)));
}

} // namespace
} // namespace Velm::Kivoro
