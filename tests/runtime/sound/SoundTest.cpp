/*
 * Checks sound from encoded bytes up to an audio device. Test tones are encoded in memory, decoded
 * by Sound::Read and compared with the formula they came from, or played through channels whose
 * position and completion are watched. The fixture runs on a simulated clock, so there time passes
 * in Wait alone. The mixer test drives a Mixer by hand, block by block, while the two device tests
 * run in real time and choose SDL's driver through the environment, which has to be set before
 * Audio::Open.
 */
#include "runtime/sound/Sound.h"

#include "TemporaryFolder.h"

#include "runtime/loop/Clock.h"
#include "runtime/sound/Mixer.h"
#include "runtime/sound/SoundWriter.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using namespace Runtime;

namespace
{

constexpr double PI = 3.14159265358979;

struct Format
{
    SoundKind kind = SoundKind::WAV;
    int rate = 44100;
    int channels = 2;
};

/// Left 440 Hz, right 660 Hz, half as loud as can be.
float Tone(double seconds, int channel)
{
    return float(0.5 * std::sin(2 * PI * (channel ? 660 : 440) * seconds));
}

// Samples are interleaved, one per channel for each frame. With the default format, 100 ms become
// 4410 frames and 8820 floats. A mono format holds the 440 Hz tone alone.
Bytes Encode(double milliseconds, const Format& format = {})
{
    std::vector<float> samples;
    for (int i = 0; i < std::lround(milliseconds * format.rate / 1000); i++)
        for (int c = 0; c < format.channels; c++)
            samples.push_back(Tone(double(i) / format.rate, c));
    return EncodeSound(samples, format.kind, format.channels, format.rate);
}

// The fixture is itself the listener that tests add to on_complete, and it counts the calls.
class SoundTest : public testing::Test, public Object
{
public:
    void SetUp() override
    {
        // The clock is simulated before the audio opens and released after it has closed, so the
        // audio never runs across a change of clocks.
        Clock::Simulate();
        Audio::Open(true);
    }
    void TearDown() override
    {
        Audio::Close();
        Clock::Reset();
    }

    // The whole span passes in one jump with a single update after it, so even an hour costs one
    // step and passes that ended in between must be worked out.
    void Wait(double milliseconds)
    {
        Clock::Advance(milliseconds);
        Audio::Update();
    }
    void Completed() { completed++; }

    int completed = 0;
};

} // namespace

TEST_F(SoundTest, GivesTheSameSamplesWhateverTheFileHas)
{
    constexpr auto WAV = SoundKind::WAV, MP3 = SoundKind::MP3;
    for (const Format& format : {Format{WAV, 44100, 2}, Format{WAV, 44100, 1}, Format{WAV, 22050, 2},
                                 Format{WAV, 96000, 1}, Format{MP3, 44100, 2}, Format{MP3, 22050, 1}}) {
        SCOPED_TRACE(testing::Message() << (format.kind == MP3 ? "MP3 " : "WAV ") << format.rate << " Hz, "
                                        << format.channels << " channels");
        const Ref<Sound> sound = Sound::Read(Encode(1500, format));
        // Positions count frames at 44100 Hz whatever rate the file has: 1500 ms are 66150 frames,
        // though a file at 22050 Hz stores 33075.
        EXPECT_NEAR(sound->Length(), 1500, 0.05);
        // Forwards, far ahead and back again: where a read begins makes no difference.
        for (int first : {0, 1000, 1500, 44100, 40000, 441}) {
            std::vector<float> samples(2 * 500);
            ASSERT_EQ(sound->Samples(first, 500, samples.data()), 500);
            double error = 0;
            // Only the read from frame 0 leaves out its first 200 frames; the others compare all
            // 500. For a mono file both output channels must carry the 440 Hz tone, so the
            // expected channel falls back to 0.
            for (int i = first < 441 ? 200 : 0; i < 500; i++)
                for (int c = 0; c < 2; c++)
                    error = std::max<double>(error,
                                             std::fabs(samples[2 * i + c] - Tone((first + i) / 44100.0,
                                                                                 c && format.channels > 1)));
            EXPECT_LT(error, 0.04) << "from frame " << first;
        }
        std::vector<float> rest(2 * 500);
        // A read across the end returns the count of frames that were left, here 100 of 500, and a
        // read at the end returns 0.
        EXPECT_EQ(sound->Samples(66150 - 100, 500, rest.data()), 100);
        EXPECT_EQ(sound->Samples(66150, 500, rest.data()), 0);
    }
}

TEST_F(SoundTest, ReadsAllOfAnMp3FromOtherTools)
{
    // A second of silence and a second of a tone: the first frames say nothing about the bit rate.
    std::vector<float> samples(2 * 44100);
    // The vector already holds 88200 zeros, the silent second, and the tone is appended to them.
    // Halving i gives the frame and its remainder the channel.
    for (int i = 0; i < 2 * 44100; i++)
        samples.push_back(Tone(i / 2 / 44100.0, i % 2));
    const Bytes mp3 = EncodeSound(samples, SoundKind::MP3);
    Bytes no_length = mp3;
    const std::string_view mark = "Xing";
    std::fill_n(std::search(no_length.begin(), no_length.end(), mark.begin(), mark.end()), mark.size(), 0);
    // An ID3v2 header takes ten bytes and ends with the size of what follows. A size of 20 makes
    // the tag 30 bytes long.
    Bytes tag = {'I', 'D', '3', 3, 0, 0, 0, 0, 0, 20};
    tag.resize(30);
    const auto joined = [](std::initializer_list<Bytes> parts) {
        Bytes all;
        for (const Bytes& part : parts)
            all.insert(all.end(), part.begin(), part.end());
        return all;
    };
    const std::pair<const char*, Bytes> cases[] = {
        {"no length header", no_length},
        {"zeros after the tag", joined({tag, Bytes(3000), mp3})},
        {"two tags", joined({tag, tag, mp3})},
        {"a start in mid-frame", Bytes(mp3.begin() + 100, mp3.end())},
    };
    for (const auto& [what, bytes] : cases) {
        SCOPED_TRACE(what);
        Ref<Sound> sound;
        // If reading throws, the reference stays null and the loop goes on, so one failing case
        // doesn't keep the others from running.
        EXPECT_NO_THROW(sound = Sound::Read(bytes));
        if (!sound)
            continue;
        EXPECT_NEAR(sound->Length(), 2000, 100); // without the header, the encoder's padding is heard
        std::vector<float> late(2 * 500);
        // Frame 85000 lies 1.93 s in, well inside the tone. The 500 frames span about five waves
        // at 440 Hz, so their peak must come near the full 0.5.
        EXPECT_EQ(sound->Samples(85000, 500, late.data()), 500);
        EXPECT_NEAR(*std::max_element(late.begin(), late.end()), 0.5, 0.05);
    }
}

TEST_F(SoundTest, PlaysEveryPassToItsEnd)
{
    const Ref<Sound> sound = Sound::Read(Encode(100));
    // Starting at 40 ms, the three passes last 60 + 100 + 100 = 260 ms. The waits add up to 50,
    // 70, 250 and 261 ms, so the last one ends the sound by a margin of 1 ms. The tolerance of
    // 0.03 ms is a little more than one frame.
    const Ref<Channel> channel = sound->Play(40, 3);
    channel->on_complete.Add(this, &SoundTest::Completed);
    EXPECT_NEAR(channel->Position(), 40, 0.03);
    Wait(50);
    EXPECT_NEAR(channel->Position(), 90, 0.03);
    Wait(20);
    EXPECT_NEAR(channel->Position(), 10, 0.03); // later passes start at 0
    Wait(180);
    EXPECT_NEAR(channel->Position(), 90, 0.03);
    EXPECT_EQ(completed, 0);
    Wait(11);
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(channel->IsPlaying());
    EXPECT_EQ(channel->Position(), sound->Length());
    // Completion is reported once; later updates must not repeat it.
    Wait(500);
    EXPECT_EQ(completed, 1);
}

TEST_F(SoundTest, StopsAndPausesWhereItStands)
{
    const Ref<Sound> sound = Sound::Read(Encode(100));
    const Ref<Channel> stopped = sound->Play();
    const Ref<Channel> endless = sound->Play(0, Sound::ENDLESS, 0.5);
    stopped->on_complete.Add(this, &SoundTest::Completed);
    endless->on_complete.Add(this, &SoundTest::Completed);
    Wait(30);
    stopped->Stop();
    Audio::Pause(true);
    Wait(1000);
    EXPECT_NEAR(stopped->Position(), 30, 0.03);
    EXPECT_NEAR(endless->Position(), 30, 0.03);
    Audio::Pause(false);
    // The hour is 36000 whole passes of 100 ms, which leave the position as it was, and the other
    // 20 ms take it from 30 to 50.
    Wait(3600 * 1000 + 20);
    EXPECT_NEAR(endless->Position(), 50, 0.05);
    // Neither a stopped channel nor an endless one reports completion, and the stopped one no
    // longer counts as playing.
    EXPECT_EQ(completed, 0);
    EXPECT_EQ(Audio::Playing(), 1);
}

TEST_F(SoundTest, GivesNoChannelWhenAllAreTaken)
{
    const Ref<Sound> sound = Sound::Read(Encode(100));
    // The returned references are dropped at once, yet the sounds go on and hold their voices. The
    // assertion also ends the loop should Play never run out of channels.
    while (sound->Play())
        ASSERT_LE(Audio::Playing(), Mixer::VOICES);
    EXPECT_EQ(Audio::Playing(), Mixer::VOICES);
    Wait(101);
    EXPECT_EQ(Audio::Playing(), 0);
    EXPECT_TRUE(sound->Play());
}

TEST_F(SoundTest, NamesWhatIsWrong)
{
    const Bytes wav = Encode(100);
    const Bytes mp3 = Encode(1000, {SoundKind::MP3});
    Bytes no_rate = wav, no_data = wav;
    // Bytes 24 to 27 of a plain WAV header hold the sample rate. The 44 bytes kept in the other
    // copy are the header without a sample.
    std::fill_n(no_rate.begin() + 24, 4, 0);
    no_data.resize(44);
    const std::string text = "<html><body>404</body></html>";
    for (const Bytes& broken : {Bytes(), Bytes(5000, 0), Bytes(5000, 0xFF), Bytes(text.begin(), text.end()),
                                no_rate, no_data, Bytes(wav.begin(), wav.begin() + 20)}) {
        try {
            Sound::Read(broken);
            ADD_FAILURE() << "opened " << broken.size() << " bytes that are no sound";
        } catch (const Error& error) {
            // Broken input has to end in an Error whose message speaks of a sound; a return
            // without a throw is a failure.
            EXPECT_NE(error.Message().find("sound"), std::string::npos) << error.Message();
        }
    }
    // A length that the bytes can't hold is not believed: a scene may wait for the sound's end.
    Bytes boastful = mp3;
    // The frame count starts eight bytes after the mark, highest byte first, so a 2 at offset 10
    // adds 512 frames. At 1152 samples each that claims over 13 seconds for a sound of one.
    const std::string_view mark = "Xing";
    *(std::search(boastful.begin(), boastful.end(), mark.begin(), mark.end()) + 10) = 2;
    EXPECT_LT(Sound::Read(boastful)->Length(), 10000);

    // What is cut off or damaged further in plays as far as it can.
    Bytes damaged = mp3;
    std::fill_n(damaged.begin() + damaged.size() / 2, 1000, 0x55);
    for (const Bytes& bytes : {Bytes(mp3.begin(), mp3.begin() + mp3.size() / 2), damaged}) {
        const Ref<Sound> sound = Sound::Read(bytes);
        std::vector<float> samples(2 * 44100);
        // Half of the second is 22050 frames. The limit of 19000 allows for a few MP3 frames lost
        // around the cut or the damage.
        EXPECT_GT(sound->Samples(0, 44100, samples.data()), 19000);
    }
}

TEST_F(SoundTest, FindsTheApplicationsOwnByName)
{
    const TemporaryFolder folder;
    Files::SetFolders(folder.path, folder.path);
    Files::Write(folder.path + "/sounds/Pop.mp3", Encode(100, {SoundKind::MP3}));
    Files::Write(folder.path + "/sounds/Bad.mp3", Bytes(100));
    const Ref<Sound> pop = Sound::Named("Pop");
    ASSERT_TRUE(pop);
    // A second lookup gives the same object, not another copy.
    EXPECT_EQ(Sound::Named("Pop"), pop);
    EXPECT_FALSE(Sound::Named("Gone"));
    // The path would lead to a file that exists, but a name may not step out of the folder.
    EXPECT_FALSE(Sound::Named("../sounds/Pop"));
    try {
        // A missing file gives null, whereas one that is there but can't be read throws an error
        // naming it.
        Sound::Named("Bad");
        ADD_FAILURE() << "opened a broken file";
    } catch (const Error& error) {
        EXPECT_NE(error.Message().find("Bad.mp3"), std::string::npos) << error.Message();
    }
}

TEST(MixerTest, AddsVoicesWithoutClicks)
{
    const auto file = std::make_shared<SoundFile>(Encode(1000));
    // Each voice gets a reader of its own over the one shared file.
    const auto Play = [&](Mixer& mixer, int64_t start, int64_t frames, double volume) {
        return mixer.Start(std::make_unique<SoundReader>(file), {start, frames}, volume);
    };
    std::vector<float> out(2 * 512);
    double largest_step = 0;
    float last = 0;
    // Each block is fed before it is mixed. The last left sample is kept from block to block, so a
    // jump at a border between two blocks counts as well.
    const auto Mix = [&](Mixer& mixer, int times) {
        for (int t = 0; t < times; t++) {
            mixer.Feed();
            mixer.Mix(out.data(), 512);
            for (int i = 0; i < 512; i++)
                largest_step = std::max<double>(largest_step, std::fabs(out[2 * i] - last)),
                last = out[2 * i];
        }
    };

    Mixer mixer;
    const int voice = Play(mixer, 0, file->frames * 3, 1);
    Mix(mixer, 1);
    for (int i = 0; i < 512; i++)
        ASSERT_NEAR(out[2 * i + 1], Tone(i / 44100.0, 1), 0.001);
    // An undisturbed 440 Hz tone of height 0.5 moves by at most 0.031 per frame. With 30 percent
    // added, the limit is about 0.041, while a hard cut at a peak would jump by 0.5.
    const double plain_step = largest_step * 1.3;

    // These 86 blocks follow the first, so the last begins at frame 44032 and passes the file's
    // end at 44100. Both tones make whole waves in a second, hence the formula holds across the
    // seam.
    Mix(mixer, 44100 / 512); // into the second pass, where the tone goes on as it began
    const int64_t frame = 44100 / 512 * 512;
    for (int i = 0; i < 512; i++)
        ASSERT_NEAR(out[2 * i + 1], Tone((frame + i) / 44100.0, 1), 0.001);

    // From here each change of volume, pause, stop and start must be spread over many frames, or
    // it would exceed the step measured above.
    mixer.SetVolume(voice, 0.1);
    Mix(mixer, 3);
    mixer.SetVolume(voice, 1);
    Mix(mixer, 3);
    mixer.Pause(true);
    Mix(mixer, 3);
    EXPECT_EQ(last, 0);
    mixer.Pause(false);
    Mix(mixer, 3);
    mixer.Stop(voice);
    Mix(mixer, 3);
    EXPECT_EQ(last, 0);
    // A 440 Hz wave takes about 100 frames, so frame 25 is its peak, the worst place to begin
    // without a fade.
    Play(mixer, 25, 20000, 1); // from the middle of a wave
    Mix(mixer, 3);
    EXPECT_LT(largest_step, plain_step);

    // However many play at once, the sum stays within bounds.
    for (int i = 0; i < 20; i++)
        Play(mixer, 0, 44100, 1);
    Mix(mixer, 1);
    EXPECT_LE(*std::max_element(out.begin(), out.end()), 1);
    EXPECT_GT(*std::max_element(out.begin(), out.end()), 0.9);
    Mix(mixer, 30);
    EXPECT_LT(*std::max_element(out.begin(), out.end()), 0.5) << "a loud crowd is soon turned down";
}

TEST(AudioTest, EndsOnTimeWithADevice)
{
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio::Open(false);
    const Ref<Sound> sound = Sound::Read(Encode(200));
    const auto begin = std::chrono::steady_clock::now();
    const auto elapsed = [&] {
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
    };
    const Ref<Channel> channel = sound->Play(0, 2);
    double last = 0;
    int passes = 1;
    // The limit of five seconds keeps a stalled device from hanging the test.
    while (channel->IsPlaying() && elapsed() < 5000) {
        const double position = channel->Position();
        // Position runs within one pass, so a fall marks the start of the next.
        if (position < last)
            passes++;
        last = position;
        Audio::Update();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(passes, 2);
    EXPECT_EQ(channel->Position(), sound->Length());
    // Two passes of 200 ms must take about 400 ms of real time; 10 ms are allowed for inexact
    // timing.
    EXPECT_GE(elapsed(), 390);
    Audio::Close();
    unsetenv("SDL_AUDIODRIVER");
}

/// SDL writes what is heard to a file here. A pipe without a reader stands for a sound server that has ended,
/// and a missing folder for one that is away.
TEST(AudioTest, IsHeardAgainWhenTheSoundServerReturns)
{
    const TemporaryFolder folder;
    const std::string server = folder / "server", heard = server + "/heard";
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    // Writing to a pipe without a reader raises SIGPIPE, which would end the whole test program.
    // Ignored, it leaves the writer with an ordinary error.
    std::signal(SIGPIPE, SIG_IGN);
    std::filesystem::create_directory(server);
    ASSERT_EQ(mkfifo(heard.c_str(), 0600), 0);
    // The reader must be there before the audio opens, since opening a pipe for writing blocks
    // until it has one. O_NONBLOCK lets this open return without a writer.
    const int reader = open(heard.c_str(), O_RDONLY | O_NONBLOCK);
    Audio::Open(false);
    const Ref<Sound> sound = Sound::Read(Encode(500));
    const double begin = Clock::Milliseconds();
    const Ref<Channel> unheard = sound->Play();

    const auto Sleep = [](int milliseconds) {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    };
    Sleep(200); // a late beat, in which the server ends
    std::filesystem::remove_all(server);
    close(reader);
    Sleep(100);
    const double position = unheard->Position();
    EXPECT_LT(position, Clock::Milliseconds() - begin + 50) << "the clock goes on where the device stopped";

    // Polls for about ten seconds at most and updates the audio each time, so that a lost device
    // can be noticed and reopened.
    const auto Happens = [&](const auto& is_so) {
        for (int i = 0; i < 1000 && !is_so(); i++) {
            Sleep(10);
            Audio::Update();
        }
        return is_so();
    };
    EXPECT_TRUE(Happens([&] { return !unheard->IsPlaying(); })) << "without a server, a sound still ends";

    // An endless sound is sure to be still playing whenever the device comes back.
    sound->Play(0, Sound::ENDLESS);
    std::filesystem::create_directory(server);
    // A quarter of a second in stereo floats.
    const size_t enough = SOUND_RATE / 4 * 2 * sizeof(float);
    ASSERT_TRUE(Happens([&] { return Files::Exists(heard) && Files::Read(heard).size() >= enough; }));
    // Closing first stops the writing, so the file is complete when it is read.
    Audio::Close();
    const Bytes bytes = Files::Read(heard);
    std::vector<float> samples(bytes.size() / sizeof(float));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    EXPECT_NEAR(*std::max_element(samples.begin(), samples.end()), 0.5, 0.01);
}
