/*
 * Plays a silent sound through a test application and checks its state, its channel and the number
 * of sounds playing. Time passes in beats of a sixtieth of a second. Fading is the exception: the
 * tests have to call FadeOutUpdate themselves before each beat.
 */
#include "core/VelmSound.h"

#include "runtime/TestApplication.h"
#include "runtime/sound/SoundWriter.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

/// A sound of one second.
class VelmSoundTest : public testing::Test
{
protected:
    void Wait(double seconds) { test.Beat(int(seconds * 60)); }

    TestApplication test;
    // 44100 samples make up the one second, which the waits below are measured against.
    const Ref<VelmSound> sound =
        Make<VelmSound>(Sound::Read(EncodeSound(std::vector<float>(44100), SoundKind::WAV, 1)));
};

} // namespace

TEST_F(VelmSoundTest, PlaysOnceOrInALoop)
{
    sound->Play();
    Wait(0.5);
    sound->Play();
    EXPECT_EQ(Audio::Playing(), 1);
    // 1.3 seconds after the first start but 0.8 after the second, so a sound that hadn't begun
    // again would be over by now.
    Wait(0.8);
    EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING) << "from the beginning";
    Wait(0.4);
    EXPECT_EQ(sound->state, VelmSound::STAT_STOPPED);
    EXPECT_FALSE(sound->channel);

    sound->Play(true);
    Wait(5);
    EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING);
    sound->Stop();
    EXPECT_EQ(Audio::Playing(), 0);
}

TEST_F(VelmSoundTest, GoesOnWhereItWasPaused)
{
    sound->Play(true);
    Wait(0.25);
    sound->Pause();
    // Positions are in milliseconds, and 17 allows for one beat of 16.7.
    EXPECT_NEAR(sound->position, 250, 17);
    Wait(3);
    EXPECT_EQ(Audio::Playing(), 0);
    sound->Resume();
    EXPECT_NEAR(sound->channel->Position(), 250, 17);
    const Ref<Channel> channel = sound->channel;
    Wait(2);
    EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING) << "it is a loop still";
    EXPECT_EQ(sound->channel, channel) << "starting another one leaves a gap between the loops";

    sound->Pause();
    sound->Stop();
    // Stop also ends a pause, so there is nothing left to resume.
    sound->Resume();
    EXPECT_EQ(sound->state, VelmSound::STAT_STOPPED);
}

TEST_F(VelmSoundTest, FadesOutInHalfASecondAndIsLoudAgain)
{
    // Ends early once the sound has left the fading state, so a caller may ask for more time than
    // the fade takes.
    const auto fade = [this](double seconds) {
        for (int i = 0; i < seconds * 60 && sound->state == VelmSound::STAT_FADE_OUT; i++) {
            sound->FadeOutUpdate(1.0 / 60);
            test.Beat();
        }
    };
    sound->Play(true);
    sound->FadeOut();
    fade(0.25);
    EXPECT_NEAR(sound->channel->Volume(), 0.5, 0.05);
    sound->Play(true);
    EXPECT_EQ(Audio::Playing(), 1) << "in place of the one that faded";
    EXPECT_EQ(sound->channel->Volume(), 1);
    sound->FadeOut();
    fade(0.6);
    EXPECT_EQ(sound->state, VelmSound::STAT_STOPPED);
    // The faded volume must not stick to the sound, or the next Play would be silent.
    EXPECT_EQ(sound->Volume(), 1);
    sound->FadeOut(); // of nothing
    fade(0.6);
    EXPECT_EQ(sound->state, VelmSound::STAT_STOPPED);
}

TEST_F(VelmSoundTest, LeavesNoEndlessSoundBehind)
{
    auto loop = Make<VelmSound>(sound->sound), once = Make<VelmSound>(sound->sound);
    loop->Play(true);
    once->Play();
    // Drops the last references: the loop is stopped with its owner, since nobody could stop it
    // later, while the other one keeps its channel.
    loop = once = nullptr;
    EXPECT_EQ(Audio::Playing(), 1) << "what plays once plays to its end";
}
