/*
 * Turns requests to play sounds into voices of the mixer and keeps a channel for each voice in
 * use. Playing a sound builds a reader, unless the output is silent, and StartChannel hands it to
 * a free voice and lists the new channel in the shared state. Audio::Update later finds the voices
 * that have ended, releases them and tells the listeners. The shared state has no lock, so these
 * calls belong on one thread. They reach the mixer through Now, which first moves it forward by
 * the clock if no device does.
 */
#include "runtime/sound/Sound.h"

#include "runtime/loop/Clock.h"
#include "runtime/sound/Output.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Runtime
{

namespace
{

struct State
{
    std::unique_ptr<SoundOutput> output;
    std::vector<Ref<Channel>> playing;
    std::map<std::string, Ref<Sound>> named; // by path
    double volume = 1;
    bool paused = false;
} state;

/// Sounds played before `Audio::Open` use a silent output.
SoundOutput& Output()
{
    // Open calls Close first, but that doesn't lead back here: without an output no channel is
    // listed, so Close has none to stop.
    if (!state.output)
        Audio::Open(true);
    return *state.output;
}

double Share(double volume)
{
    // NaN fails the comparison and so becomes 0, like a negative volume.
    return volume > 0 ? std::min(volume, 1.0) : 0;
}

/// `pass` is the length of the whole sound in frames. Returns null when all voices are taken.
Ref<Channel> StartChannel(std::unique_ptr<SoundSource> source, const Mixer::Part& part, int64_t pass,
                          double volume)
{
    const int voice = Output().Now().Start(std::move(source), part, volume);
    if (voice < 0)
        return nullptr;
    // The feeder may be asleep because no voice was active, so it is woken once the voice is set
    // up.
    Output().Started();
    return state.playing.emplace_back(Make<Channel>(voice, part.start, pass, part.frames, volume));
}

} // namespace

Channel::Channel(int voice, int64_t start, int64_t pass, int64_t frames, double volume)
    : voice(voice)
    , start(start)
    , pass(pass)
    , frames(frames)
    , volume(volume)
{
}

double Channel::Position() const
{
    if (voice >= 0)
        played = std::max(played, Output().Now().Played(voice));
    // Example: with a pass of 44100, a start of 22050 and 33075 frames played, 55125 wraps to
    // 11025, which is 250 ms into the second loop. At the very end the remainder would be 0, so
    // the full length is returned instead.
    const double frame = played >= double(frames) ? double(pass) : std::fmod(start + played, double(pass));
    return frame / FRAMES_PER_MILLISECOND;
}

void Channel::SetVolume(double new_volume)
{
    volume = Share(new_volume);
    if (voice >= 0)
        Output().Now().SetVolume(voice, volume);
}

void Channel::Stop()
{
    if (voice < 0)
        return;
    Leave();
    // This may drop the last reference to the channel, so no member may be touched after it.
    std::erase(state.playing, this);
}

void Channel::Leave()
{
    Position(); // stores the final position, so that it stays readable
    Output().Now().Stop(std::exchange(voice, -1));
}

Sound::Sound(std::shared_ptr<const SoundFile> file)
    : file(std::move(file))
{
}

Sound::~Sound() = default;

Ref<Sound> Sound::Read(const Bytes& bytes)
{
    return Make<Sound>(std::make_shared<SoundFile>(bytes));
}

Ref<Sound> Sound::Named(const std::string& name)
{
    const std::string folder = Files::Join(Files::ApplicationFolder(), "sounds");
    for (const char* ending : {".mp3", ".wav"}) {
        const std::string path = Files::Join(folder, name + ending);
        const auto known = state.named.find(path);
        if (known != state.named.end())
            return known->second;
        if (!Files::IsInside(name) || !Files::Exists(path))
            continue;
        try {
            // A sound that fails to load leaves no entry, so the next call reads the file again.
            // The error also ends the search: a broken .mp3 doesn't fall back to a .wav.
            return state.named[path] = Read(Files::Read(path));
        } catch (const Error& error) {
            state.named.erase(path);
            throw Error(path + ": " + error.Message());
        }
    }
    return nullptr;
}

double Sound::Length() const
{
    return double(file->frames) / FRAMES_PER_MILLISECOND;
}

Ref<Channel> Sound::Play(double position, int count, double volume)
{
    const int64_t pass = file->frames;
    const double first = position > 0 ? std::min(position, Length()) * FRAMES_PER_MILLISECOND : 0;
    const int64_t start = std::min(std::llround(first), (long long)pass);
    // Example: three loops of 44100 frames from 500 ms give 132300 - 22050 = 110250 frames. Even
    // ENDLESS loops of the longest sound a SoundFile accepts, about 10^18 frames, fit in 64 bits.
    const int64_t frames = pass * std::max(count, 1) - start;

    auto reader = Output().IsSilent() ? nullptr : std::make_unique<SoundReader>(file);
    return StartChannel(std::move(reader), {start, frames}, pass, Share(volume));
}

Ref<Channel> PlaySource(std::unique_ptr<SoundSource> source, int64_t start, int64_t length)
{
    return StartChannel(Output().IsSilent() ? nullptr : std::move(source), {start, length - start}, length,
                        1);
}

int Sound::Samples(int64_t first_frame, int count, float* out)
{
    if (first_frame < 0 || first_frame >= file->frames)
        return 0;
    if (!samples)
        samples = std::make_unique<SoundReader>(file);
    // This reader is separate from those of playing channels, so they aren't disturbed. It is kept
    // because a call that continues where the last one ended needs no real seek.
    samples->Seek(first_frame);
    return samples->Read(out, count);
}

void Audio::Open(bool silent)
{
    Close();
    state.output = std::make_unique<SoundOutput>(silent || Clock::IsSimulated());
    state.output->Now().SetVolume(state.volume);
    state.output->Now().Pause(state.paused);
}

void Audio::Close()
{
    // The list is emptied first and Leave is used, since Stop would erase from the list. This has
    // to happen before the output is reset, because Leave still needs the mixer.
    for (const Ref<Channel>& channel : std::exchange(state.playing, {}))
        channel->Leave();
    state.named.clear();
    state.output.reset();
}

void Audio::Update()
{
    const Mixer& mixer = Output().Now();
    // Listeners may start or stop channels and so change the playing list; the ended ones are
    // therefore collected first. These references also keep each channel alive for its signal
    // after Stop has unlisted it.
    std::vector<Ref<Channel>> ended;
    for (const Ref<Channel>& channel : state.playing)
        if (mixer.HasEnded(channel->voice))
            ended.push_back(channel);
    for (const Ref<Channel>& channel : ended) {
        if (!channel->IsPlaying())
            continue; // stopped by another channel's listener
        channel->Stop();
        channel->on_complete();
    }
}

void Audio::SetVolume(double volume)
{
    state.volume = Share(volume);
    Output().Now().SetVolume(state.volume);
}

double Audio::Volume()
{
    return state.volume;
}

void Audio::Pause(bool paused)
{
    state.paused = paused;
    Output().Now().Pause(paused);
}

int Audio::Playing()
{
    return int(state.playing.size());
}

} // namespace Runtime
