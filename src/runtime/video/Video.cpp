/*
 * Plays a video by decoding a few pictures ahead on a background thread and showing each when the
 * sound's clock reaches its time. `DecodeAhead` hands a `Job` to the `Decoder`, `TakeDecoded` puts
 * its pictures into `ahead`, and `Update` shows them frame by frame. Opening and seeking set
 * `target`, which holds the clock until the first wanted picture arrives. `is_decoding` keeps the
 * jobs of one decoder from overlapping; the sound track, which the mixer also reads, has its own
 * lock.
 */
#include "runtime/video/Video.h"

#include "runtime/loop/Application.h"
#include "runtime/loop/Background.h"
#include "runtime/picture/Painter.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/Sound.h"
#include "runtime/sound/SoundSource.h"

#include <cmath>
#include <limits>
#include <mutex>

namespace Runtime
{

namespace
{

// Also limits memory: at the largest size allowed, 1920 x 1088 pixels of 4 bytes, three pictures
// take about 25 MB.
constexpr size_t FRAMES_AHEAD = 3;
constexpr int MOST_FRAMES_A_JOB = 60; // so that catching up never holds a background thread for long
constexpr double TOO_LATE = 0.05;     // seconds; an older picture is skipped without being converted

int64_t SoundFrames(double seconds)
{
    return std::llround(seconds * SOUND_RATE);
}

/// A video's sound track. It has a lock because the voice from before a pause may still be reading when the
/// next one starts.
struct SharedSound
{
    void Read(int64_t first, float* out, int count)
    {
        const std::lock_guard lock(mutex);
        // Null for a video without playable sound. Each frame has a left and a right sample, hence
        // twice `count` below.
        if (track)
            track->Read(first, out, count);
        else
            std::fill_n(out, 2 * count, 0.0f);
    }

    std::mutex mutex;
    std::unique_ptr<SoundTrack> track;
};

class VideoSound : public SoundSource
{
public:
    explicit VideoSound(std::shared_ptr<SharedSound> sound)
        : sound(std::move(sound))
    {
    }
    int Read(float* out, int count) override
    {
        sound->Read(position, out, count);
        position += count;
        // Never short of `count`, so the voice's end comes from the length given to `PlaySource`.
        return count;
    }
    // Moves only this voice; the shared track is told its position at each read, so an old voice
    // can't shift a new one.
    void Seek(int64_t frame) override { position = frame; }

private:
    std::shared_ptr<SharedSound> sound;
    int64_t position = 0;
};

} // namespace

/// One piece of work for a background thread, and its result.
struct Video::Job
{
    double time = 0; // pictures from here on are wanted
    size_t count = 0;
    bool seeks = false;
    // The video's `seeks` when the job was made; a different value on return marks the pictures as
    // outdated.
    int seeks_before = 0;

    VideoInfo info;
    std::vector<VideoFrame> frames;
    bool reached_end = false;
    std::string failure;
};

/// The open tracks. Only one job at a time works on them.
class Video::Decoder
{
public:
    explicit Decoder(const VideoInput& input)
        : input(input)
    {
    }

    void Run(Job& job)
    {
        try {
            // Opened by the first job rather than the constructor, to keep the file work off the
            // main thread.
            if (!pictures)
                Open();
            job.info = pictures->Info();
            if (job.seeks) {
                pictures->Seek(job.time);
                // Seeks now, so that the main thread doesn't have to.
                sound->Read(SoundFrames(job.time), nullptr, 0);
            }
            Decode(job);
        } catch (const std::exception& error) {
            // Pictures decoded before the error stay in the job, so they are still shown before it
            // is reported.
            job.failure = error.what();
        }
    }

    const std::shared_ptr<SharedSound> sound = std::make_shared<SharedSound>();

private:
    void Open()
    {
        const VideoCodec* codec = VideoCodec::Load();
        if (!codec)
            throw Error("the video library is not installed");
        pictures = codec->OpenPictures(input);
        sound->track = codec->OpenSound(input, SOUND_RATE);
    }

    void Decode(Job& job)
    {
        // At 30 pictures a second, a seek that lands 5 seconds early needs 150 steps to reach a
        // wanted picture, so the third job finds it.
        for (int i = 0; i < MOST_FRAMES_A_JOB && job.frames.size() < job.count; i++) {
            job.reached_end = !pictures->Next();
            if (job.reached_end)
                return;
            if (pictures->Time() >= job.time - TOO_LATE)
                job.frames.push_back(pictures->GetFrame());
        }
    }

    const VideoInput input;
    std::unique_ptr<PictureTrack> pictures;
};

Video::Video(double box_width, double box_height)
    : box{0, 0, box_width, box_height}
{
}

Video::~Video()
{
    StopSound();
}

void Video::Play(std::shared_ptr<const Bytes> bytes)
{
    Open({std::move(bytes), ""});
}

void Video::PlayFile(const std::string& path)
{
    Open({nullptr, path});
}

void Video::Open(const VideoInput& input)
{
    // Comes first because it also clears `target` and `paused`, which would otherwise undo the new
    // start.
    Close();
    decoder = std::make_shared<Decoder>(input);
    target = 0;
    Application::Current()->on_frame.Add(this, &Video::Update);
    Application::Current()->on_deactivate.Add(this, &Video::StopSound);
    Application::Current()->on_activate.Add(this, &Video::StartSound);
    DecodeAhead();
}

void Video::Pause()
{
    paused = true;
    StopSound();
}

void Video::Resume()
{
    if (!std::exchange(paused, false))
        return;
    StartSound();
}

void Video::Seek(double seconds)
{
    if (!decoder || std::isnan(seconds))
        return;
    StopSound();
    // The duration is unknown until the first picture arrives; `TakeDecoded` limits the time again
    // then.
    target = std::clamp(seconds, 0.0, picture ? info.duration : VideoCodec::MAX_DURATION);
    seeks++;
    must_seek = true;
    // Decoding may have finished or failed at the old place, which must not stop it at the new
    // one.
    is_decoded = false;
    ahead.clear();
    failure.clear();
    // Does nothing while an older job runs; `TakeDecoded` then sees the changed `seeks` and starts
    // the new one.
    DecodeAhead();
}

void Video::Close()
{
    StopSound();
    decoder = nullptr;
    picture = nullptr;
    info = {};
    ahead.clear();
    target.reset();
    failure.clear();
    time = picture_time = 0;
    must_seek = paused = is_decoding = is_decoded = false;
    LookChanged();
}

double Video::BufferedLength() const
{
    return decoder && !picture ? std::numeric_limits<double>::infinity() : info.duration - time;
}

bool Video::StandsStill() const
{
    // A pending seek counts as standing still, so the time can't run on before its picture is
    // there.
    return !decoder || target || paused || !Application::Current()->IsInForeground();
}

void Video::Update(double dt)
{
    if (StandsStill())
        return;
    // The sound is the clock. Only when all channels are taken does the video count the time itself.
    time = std::min(channel && channel->IsPlaying() ? channel->Position() / 1000 : time + dt, info.duration);
    if (channel && !channel->IsPlaying())
        StopSound();
    ShowDueFrame();
    // An error found ahead waits until the pictures before it have been shown.
    if (ahead.empty() && !failure.empty())
        return Fail(failure);
    if (time < info.duration)
        return DecodeAhead();
    // Pauses before the signal, so that a handler can seek, resume or play another video without
    // its change being overwritten.
    Pause();
    on_end();
}

/// A video without sound plays silence, so that it also pauses while all sound is paused.
void Video::StartSound()
{
    if (channel || StandsStill() || time >= info.duration)
        return;
    channel = PlaySource(std::make_unique<VideoSound>(decoder->sound), SoundFrames(time),
                         SoundFrames(info.duration));
}

void Video::StopSound()
{
    if (!channel)
        return;
    // The lower limit keeps the time from running backwards: if `time` is 5 and the channel
    // reports 4980 ms, it stays 5.
    time = std::clamp(channel->Position() / 1000, time, info.duration);
    std::exchange(channel, nullptr)->Stop();
}

void Video::DecodeAhead()
{
    if (is_decoding || is_decoded || ahead.size() >= FRAMES_AHEAD)
        return;
    is_decoding = true;
    const auto job = std::make_shared<Job>();
    job->time = target.value_or(time);
    job->count = FRAMES_AHEAD - ahead.size();
    // Cleared once handed over, so that the following jobs read on from where the decoder stands.
    job->seeks = std::exchange(must_seek, false);
    job->seeks_before = seeks;
    // The job shares the decoder, which may thus outlive `Close`, but holds the video only weakly.
    // The second function changes the video without a lock, so it must run on the main thread.
    Background::Run([job, worker = decoder] { worker->Run(*job); },
                    [job, worker = decoder, self = Weak<Video>(this)] {
                        const Ref<Video> video = self.Lock();
                        // After `Close` or a new `Open` the decoder differs, and the late result
                        // is dropped.
                        if (video && video->decoder == worker)
                            video->TakeDecoded(*job);
                    });
}

void Video::TakeDecoded(Job& job)
{
    is_decoding = false;
    if (job.seeks_before != seeks)
        return DecodeAhead();
    std::move(job.frames.begin(), job.frames.end(), std::back_inserter(ahead));
    failure = job.failure;
    is_decoded = job.reached_end || !failure.empty();
    if (!target)
        return;
    if (ahead.empty() && !failure.empty())
        return Fail(failure);
    // The job used up its steps before the wanted time; `target` is still set, so the next one
    // continues towards it.
    if (ahead.empty() && !is_decoded)
        return DecodeAhead();

    const bool is_new = !picture;
    if (is_new) {
        info = job.info;
        picture = Make<Picture>(info.width, info.height);
    }
    // Must be cleared before `StartSound`, which does nothing while a seek is pending.
    time = std::min(*std::exchange(target, std::nullopt), info.duration);
    if (!ahead.empty()) {
        Show(ahead.front());
        ahead.pop_front();
    }
    StartSound();
    if (is_new)
        on_ready();
}

void Video::ShowDueFrame()
{
    // At time 1.00, pictures for 0.93, 0.97 and 1.00 leave only the last. A single picture stays,
    // and waits below if it isn't due.
    while (ahead.size() > 1 && ahead[1].time <= time)
        ahead.pop_front();
    if (ahead.empty() || ahead.front().time > time)
        return;
    Show(ahead.front());
    ahead.pop_front();
}

void Video::Show(const VideoFrame& frame)
{
    // Copies without a size check, so it relies on every picture having the size in `info`.
    std::copy(frame.pixels.begin(), frame.pixels.end(), picture->Change(picture->Bounds()));
    picture_time = frame.time;
    LookChanged();
}

// NOLINTNEXTLINE(performance-unnecessary-value-param): the caller's text may be freed here
void Video::Fail(std::string reason)
{
    Close();
    on_error(reason);
}

void Video::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    if (!picture)
        return;
    // The smaller ratio fits both sides: 1920 x 1080 in a box of 480 x 360 gives 0.25, so 480 x
    // 270 with 45 free above and below.
    const double scale = std::min(box.width / info.width, box.height / info.height);
    const Point corner = {(box.width - info.width * scale) / 2, (box.height - info.height * scale) / 2};
    const Matrix fitted = {scale, 0, 0, scale, corner.x, corner.y};
    painter.DrawPicture(*picture, picture->Bounds(), fitted * matrix, colour, true);
}

} // namespace Runtime
