/*
 * Plays short generated films through Video and checks its time, picture, sound and events. The
 * films show a known colour in each second, so the colour drawn tells which second is on screen. A
 * Viewer owns the video and gathers its ends and errors, while the fixture moves the application
 * on in beats of a sixtieth of a second. Errors arrive on a later beat, not inside the call that
 * causes them, so tests wait before they look. Two tests also use VideoCodec directly, to examine
 * decoded sound apart from playback.
 */
#include "runtime/video/Video.h"

#include "runtime/TestApplication.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/Sound.h"
#include "runtime/sound/SoundWriter.h"
#include "runtime/video/TestFilm.h"

#include <gtest/gtest.h>
#include <random>

using namespace Runtime;

namespace
{

struct Viewer : Object
{
    Viewer()
    {
        video->on_end.Add(this, &Viewer::Ended);
        video->on_error.Add(this, &Viewer::Failed);
    }
    void Ended() { ends++; }
    void Failed(const std::string& reason) { errors.push_back(reason); }

    /// "r", "g" or "b" for the colour in the box's middle, "-" for nothing.
    std::string Colour(int y = 50) const
    {
        // A fresh picture for each look keeps an earlier colour from being taken for the present
        // one.
        const auto picture = Make<Picture>(100, 100);
        picture->Draw(*video);
        // Only the top bit of each colour part counts, which forgives the small errors of lossy
        // coding: 0xFE0103 becomes 0x800000 and reads as red. A mixture such as white matches none
        // and gives "-".
        const uint32_t bright = picture->Pixel(50, y) & 0x808080;
        return bright == 0x800000 ? "r" : bright == 0x8000 ? "g" : bright == 0x80 ? "b" : "-";
    }

    Ref<Video> video = Make<Video>(100, 100);
    int ends = 0;
    std::vector<std::string> errors;
};

struct VideoTest : testing::Test
{
    // Half a second is 30 beats. Time advances by these steps and not by the real clock.
    void Wait(double seconds)
    {
        for (int i = 0; i < std::lround(seconds * 60); i++)
            test.application->Beat(1.0 / 60, false);
    }

    // Members are built in this order and destroyed in reverse, so the application exists before
    // the viewer and outlives it.
    TestApplication test;
    const Ref<Viewer> viewer = Make<Viewer>();
    // Refers to the object the viewer holds at the start and doesn't follow later changes of
    // viewer->video.
    Video& video = *viewer->video;
};

std::shared_ptr<const Bytes> Shared(Bytes bytes)
{
    return std::make_shared<Bytes>(std::move(bytes));
}

} // namespace

TEST_F(VideoTest, PlaysBothContainersFromBytesAndFilesToTheirEnd)
{
    for (const TestFilm& film : {TestFilm{}, TestFilm{.is_mp4 = true}, TestFilm{.sound_rate = 0}})
        for (const bool from_file : {false, true}) {
            SCOPED_TRACE(testing::Message() << "mp4 " << film.is_mp4 << ", file " << from_file);
            const auto bytes = film.Encode();
            Files::Write(test.folder + "/video", *bytes);
            from_file ? video.PlayFile(test.folder + "/video") : video.Play(bytes);
            // No beat has run since the call, so this is what a caller sees while the film is
            // being opened.
            EXPECT_GT(video.BufferedLength(), 1) << "opening must not look like the end";
            Wait(0.5);
            EXPECT_NEAR(video.Info().duration, 3, 0.1);
            EXPECT_NEAR(video.Info().frame_rate, 30, 0.5);
            EXPECT_NEAR(video.BufferedLength(), 2.5, 0.1);
            // A film of 64 by 36 fills a box 100 wide to a height of about 56, which leaves row 5
            // empty.
            EXPECT_EQ(viewer->Colour(5), "-") << "a wide picture keeps its shape";
            std::string seen;
            // The looks fall at 0.5, 1.5, 2.5 and 3.5 seconds. The last comes after the end, where
            // the final blue picture stays.
            for (int second = 0; second < 3; second++, Wait(1))
                seen += viewer->Colour();
            EXPECT_EQ(seen + viewer->Colour(), "rgbb");
            // Reading and resetting in one step lets the next film start its count at 0.
            EXPECT_EQ(std::exchange(viewer->ends, 0), 1);
            EXPECT_EQ(video.BufferedLength(), 0);
            EXPECT_EQ(Audio::Playing(), 0);
        }
    // The message is built only on failure, when there is a first error to show.
    EXPECT_TRUE(viewer->errors.empty()) << viewer->errors[0];
}

TEST_F(VideoTest, PausesAndSeeksWithThePictureAtTheSoundsTime)
{
    for (const bool is_mp4 : {false, true}) {
        SCOPED_TRACE(is_mp4);
        video.Play(TestFilm{.seconds = 6, .is_mp4 = is_mp4}.Encode());
        Wait(0.8);
        video.Pause();
        const double paused_at = video.Time();
        Wait(2);
        EXPECT_EQ(video.Time(), paused_at);
        EXPECT_EQ(Audio::Playing(), 0);
        video.Resume();
        Wait(0.5);
        EXPECT_NEAR(video.Time(), paused_at + 0.5, 0.02);
        // At 30 pictures a second each lasts 0.033 s, so the picture may trail the time by about
        // one of them.
        EXPECT_NEAR(video.PictureTime(), video.Time(), 0.04);

        video.Pause();
        // The second modulo 3 gives the colour: 5 is blue, 0 red and 4 green. The targets jump
        // ahead, back and ahead again, all while paused, when the picture must still change.
        for (const auto& [target, colour] : {std::pair(5.5, "b"), {0.0, "r"}, {4.5, "g"}}) {
            video.Seek(2);
            video.Seek(target); // the later one wins
            Wait(0.2);
            EXPECT_EQ(video.Time(), target);
            EXPECT_EQ(viewer->Colour(), colour);
        }
        video.Resume();
        Wait(1);
        // The last target was 4.5, and one second has played since.
        EXPECT_NEAR(video.PictureTime(), 5.5, 0.05);
        video.Seek(1e9);
        Wait(0.2);
        EXPECT_EQ(std::exchange(viewer->ends, 0), 1);
    }
    EXPECT_TRUE(viewer->errors.empty()) << viewer->errors[0];
}

TEST_F(VideoTest, ASeekToTheEndIsNoTruncatedFile)
{
    for (const bool is_mp4 : {false, true}) {
        const auto film = TestFilm{.is_mp4 = is_mp4}.Encode();
        // The last picture of three seconds begins at 2.967, so the targets fall before it, within
        // it and past the end. Each must give one end and no error.
        for (const double target : {2.9, 2.97, 2.99, 3.0, 3.02, 9.0}) {
            video.Play(film);
            video.Seek(target);
            Wait(0.4);
            EXPECT_EQ(std::exchange(viewer->ends, 0), 1) << target;
        }
    }
    EXPECT_TRUE(viewer->errors.empty()) << viewer->errors[0];
}

TEST_F(VideoTest, WaitsInSilenceWhileTheApplicationIsInTheBackground)
{
    video.Play(TestFilm().Encode());
    Wait(0.5);
    test.application->SetForeground(false);
    // The sound has to stop within the call, without waiting for a beat.
    EXPECT_EQ(Audio::Playing(), 0);
    const double left_at = video.Time();
    // Longer than the 2.5 seconds left, so the film would have ended had its time gone on.
    Wait(5);
    test.application->SetForeground(true);
    Wait(0.5);
    EXPECT_NEAR(video.Time(), left_at + 0.5, 0.02);
    EXPECT_EQ(Audio::Playing(), 1);
}

TEST_F(VideoTest, TheToneBeginsWithItsPictureAtAnyRateAndAfterASeek)
{
    for (const TestFilm& film : {TestFilm{}, TestFilm{.is_mp4 = true}, TestFilm{.sound_rate = 22050}}) {
        const VideoInput input = {film.Encode(), ""};
        const auto pictures = VideoCodec::Load()->OpenPictures(input);
        // Steps to the first picture whose green part is bright, which is where the tone should
        // begin.
        while (pictures->Next() && !(pictures->GetFrame().pixels[0] & 0x8000)) {
        }
        const auto sound = VideoCodec::Load()->OpenSound(input, SOUND_RATE);
        // Reading from 0 once more after half a second checks that going back gives the same
        // timing.
        for (const int first : {0, SOUND_RATE / 2, 0}) {
            std::vector<float> samples(4 * SOUND_RATE);
            sound->Read(first, samples.data(), 2 * SOUND_RATE);
            // The tone passes 0.25 six samples after it begins, far less than the tolerance of
            // 0.01 s. The index counts floats, two to a frame, so it is halved before the start is
            // added.
            const auto loud = std::ranges::find_if(samples, [](float sample) { return sample > 0.25; });
            EXPECT_NEAR(double(first + (loud - samples.begin()) / 2) / SOUND_RATE, pictures->Time(), 0.01)
                << "mp4 " << film.is_mp4 << " at " << film.sound_rate << " from " << first;
        }
    }
}

TEST_F(VideoTest, WhatCannotBePlayedGivesOneErrorAndNoEnd)
{
    const Bytes flv = *TestFilm{.seconds = 4}.Encode(), mp4 = *TestFilm{.is_mp4 = true}.Encode();
    const std::string playlist = "ffconcat version 1.0\nfile /etc/passwd\n";
    // The oversized film lasts 0.03 seconds, which rounds up to a single picture. The list must be
    // refused as a video and not followed to the file it names.
    const std::pair<const char*, Bytes> cases[] = {
        {"empty", {}},
        {"only the header", {flv.begin(), flv.begin() + 13}},
        {"cut FLV", {flv.begin(), flv.begin() + long(flv.size()) / 2}},
        {"cut MP4", {mp4.begin(), mp4.begin() + long(mp4.size()) / 2}},
        {"oversized", *TestFilm{.seconds = 0.03, .width = 2000, .height = 1200}.Encode()},
        {"a sound", EncodeSound(std::vector<float>(8000), SoundKind::WAV)},
        {"a list of other files", {playlist.begin(), playlist.end()}},
    };
    for (const auto& [name, bytes] : cases) {
        video.Play(Shared(bytes));
        EXPECT_TRUE(viewer->errors.empty()) << "reported from inside the call";
        // Outlasts the four-second film, so a cut one can play up to its cut and fail there.
        Wait(5);
        EXPECT_EQ(std::exchange(viewer->errors, {}).size(), 1u) << name;
        EXPECT_EQ(Audio::Playing(), 0) << name;
    }
    for (const std::string& path : {test.folder + "/missing", test.folder}) {
        video.PlayFile(path);
        Wait(0.1);
        EXPECT_EQ(std::exchange(viewer->errors, {}).size(), 1u) << path;
    }
    // An error takes the place of the end: no case above may report both.
    EXPECT_EQ(viewer->ends, 0);
}

TEST_F(VideoTest, DamagedBytesEndOrFailButNeverHang)
{
    // The fixed seed damages the same bytes on each run, so a failing round can be repeated.
    std::mt19937 random(1);
    for (const bool is_mp4 : {false, true}) {
        const Bytes sound = *TestFilm{.seconds = 1.5, .is_mp4 = is_mp4}.Encode();
        for (int round = 0; round < 40; round++) {
            Bytes bytes = sound;
            // Round 0 changes one byte and round 39 up to forty, as a place may be hit twice.
            for (int i = 0; i <= round; i++)
                bytes[random() % bytes.size()] = uint8_t(random());
            std::vector<float> samples(4 * SOUND_RATE);
            // The damage may leave no sound to open; the samples then stay zero. Odd rounds begin
            // at frame 9999 to cover a seek as well.
            if (const auto track = VideoCodec::Load()->OpenSound({Shared(bytes), ""}, SOUND_RATE))
                track->Read(round % 2 * 9999, samples.data(), 2 * SOUND_RATE);
            // NaN fails this comparison too, so it can't slip through.
            EXPECT_TRUE(std::ranges::all_of(samples, [](float sample) { return std::fabs(sample) <= 1; }));

            video.Play(Shared(bytes));
            Wait(2);
            video.Seek(1e9); // the damage may have lengthened it
            Wait(0.2);
            EXPECT_FALSE(video.IsPlaying()) << "mp4 " << is_mp4 << ", round " << round;
        }
    }
}

TEST_F(VideoTest, OneThatIsClosedOrDroppedFallsSilentAndReportsNothing)
{
    const auto bytes = TestFilm().Encode();
    // Empty bytes would report an error on a later beat, but closing before that beat must discard
    // it.
    video.Play(Shared({}));
    video.Close();
    Wait(0.1);
    EXPECT_TRUE(viewer->errors.empty());

    video.Play(bytes);
    Wait(0.5);
    EXPECT_EQ(Audio::Playing(), 1);
    // Drops the viewer's reference while the film plays. The fixture's video must not be used
    // after this.
    viewer->video = nullptr;
    Wait(0.1);
    EXPECT_EQ(Audio::Playing(), 0);
}
