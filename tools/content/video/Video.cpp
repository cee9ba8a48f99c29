/*
 * Renders a video from an element. MakeScene builds the clip to be shown, MakeSoundtrack the
 * sound, and MakeVideo hands both to the codec as a Film. The codec gets its pictures through
 * `film.draw`, which moves the clips on by counted beats and not by the clock, so the time that
 * drawing takes doesn't show in the video.
 */
#include "content/Workshop.h"
#include "content/sound/Studio.h"

#include "runtime/base/Text.h"
#include "runtime/display/Clip.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/video/VideoCodec.h"

#include <cmath>

namespace Content
{

namespace
{

using namespace Runtime;

constexpr int BEATS_A_SECOND = 60;
constexpr double FADE_OUT = 0.4; // seconds
constexpr uint32_t WHITE = 0xFFFFFFFF;

/// Builds a clip from the element's content, with the video's top-left corner at (0, 0).
Ref<Clip> MakeScene(const Content::Element& element, Workshop& workshop)
{
    std::vector<ClipSource> clips = {workshop.Palette()};
    for (const std::string& art : Text::Split(element.Text("art"), " "))
        if (!art.empty())
            clips.push_back(workshop.Clips(workshop.Find(element, art)));
    // This has to be the last entry, because clips.back() below means this one.
    clips.push_back({element.File(), "<clips><clip name=\"video\">" + element.Inner() + "</clip></clips>"});
    workshop.UsesPictures(clips.back());
    return ClipLibrary::Read(PackClips(clips, Icon))->Root().New();
}

/// The element's song, repeated or cut to the video's length and faded out.
std::vector<float> MakeSoundtrack(const Content::Element& element, Workshop& workshop, double seconds)
{
    if (!element.Has("score"))
        return {};
    const std::string path = workshop.Find(element, element.Text("score"));
    const std::vector<float> song = Perform(ReadScore(Content::Element::Read(path, Files::ReadText(path))));
    // Left and right samples alternate, hence the 2. An empty song gives no samples, which keeps
    // the modulo below from dividing by 0.
    std::vector<float> samples(song.empty() ? 0 : 2 * size_t(seconds * SOUND_RATE));
    for (size_t i = 0; i < samples.size(); i++) {
        const double seconds_left = double(samples.size() - i) / (2 * SOUND_RATE);
        // With 0.2 s left, the song is at 0.2 / 0.4 = half its volume.
        samples[i] = song[i % song.size()] * float(std::min(seconds_left / FADE_OUT, 1.0));
    }
    return samples;
}

Bytes MakeVideo(const Content::Element& element, Workshop& workshop)
{
    element.Expect({"name", "width", "height", "seconds", "score", "art"});
    const double width = element.Number("width", 0), height = element.Number("height", 0);
    const double seconds = element.Number("seconds", 0);
    // Numbers that are left out are 0 and fail here, and so does a fraction such as 2.5, whose
    // remainder is 0.5.
    if (!(width > 0 && height > 0 && seconds > 0) || std::fmod(width, 2) != 0 || std::fmod(height, 2) != 0)
        element.Fail("a video needs seconds, and an even width and height");
    const VideoCodec* codec = VideoCodec::Load();
    if (!codec) {
        workshop.Uses(VideoCodec::LibraryPath()); // so that the video is made once the library is there
        return {};
    }

    const Ref<Clip> scene = MakeScene(element, workshop);
    const Ref<Picture> picture = Make<Picture>(width, height);
    Film film;
    film.is_mp4 = element.Text("name").ends_with(".mp4");
    film.width = picture->Width();
    film.height = picture->Height();
    // Rounded up, so that a started frame is shown: 24.2 frames become 25.
    film.frames = int(std::ceil(seconds * film.frame_rate));
    film.samples = MakeSoundtrack(element, workshop, seconds);
    film.sound_rate = SOUND_RATE;
    // It refers to local variables, so it can be called only while this function runs. Each call
    // moves the clips on from where the last one left them, so the frames must be drawn once each
    // and in order. Frame 0 shows the scene before any beat; at 30 frames a second, each later one
    // takes 2 beats.
    film.draw = [&](int frame) {
        for (int beat = 0; frame > 0 && beat < BEATS_A_SECOND / film.frame_rate; beat++)
            Clip::AdvanceAll();
        // All frames share one picture, so the previous one has to be painted over.
        picture->Fill(picture->Bounds(), WHITE);
        picture->Draw(*scene);
        return picture->Data();
    };
    return codec->Encode(film);
}

const Kind VIDEO("video", ".flv", MakeVideo);

} // namespace

} // namespace Content
