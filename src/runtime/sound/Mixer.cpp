#include "runtime/sound/Mixer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <limits>

namespace Runtime
{

namespace
{

constexpr int64_t AHEAD = 16384;        // frames decoded ahead of the device, 0.37 s
constexpr int64_t AT_START = 4096;      // frames decoded before a voice is heard
constexpr float GAIN_STEP = 1 / 256.0f; // the most that a volume changes per frame, to avoid clicks
constexpr float LOUD = 0.8f;

// A crowd of loud sounds
constexpr int FEW = 3;              // up to so many sounds may be as loud as they are
constexpr float CROWD_LOUD = 0.25f; // the mean amplitude to which more are turned down
constexpr float CROWD_COMES = 1 / 2205.0f, CROWD_GOES = 1 / 8820.0f; // a frame's share: 50 and 200 ms
constexpr float SILENCE = 1e-9f; // a power that can't be heard; without it, the mean would become denormal

double SteadyFrames()
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration<double>(now).count() * SOUND_RATE;
}

float Approach(float value, float target)
{
    return value + std::clamp(target - value, -GAIN_STEP, GAIN_STEP);
}

/// A soft limiter, so that many sounds at once don't clip.
float Soften(float sample)
{
    const float size = std::fabs(sample);
    if (size <= LOUD)
        return sample;
    return std::copysign(LOUD + (1 - LOUD) * std::tanh((size - LOUD) / (1 - LOUD)), sample);
}

} // namespace

int Mixer::Start(std::unique_ptr<SoundSource> reader, const Part& part, double volume)
{
    Voice* voice = FreeVoice();
    if (!voice)
        return -1;
    voice->volume = float(volume);
    // Starting in the middle of a sound fades in, within some milliseconds.
    voice->gain = part.start > 0 ? 0 : float(volume);
    voice->frames = part.frames;
    voice->decoded = 0;
    voice->played = 0;
    voice->began = std::numeric_limits<double>::infinity();
    voice->reader = std::move(reader);
    if (voice->reader) {
        voice->ahead.resize(2 * AHEAD);
        voice->reader->Seek(part.start);
        voice->Decode(AT_START);
    }
    voice->state = PLAYING;
    return int(voice - voices.data());
}

Mixer::Voice* Mixer::FreeVoice()
{
    for (Voice& voice : voices) {
        if (voice.state == STOPPED) {
            std::lock_guard lock(voice.reading);
            voice.reader.reset();
            voice.state = FREE;
        }
        if (voice.state == FREE)
            return &voice;
    }
    return nullptr;
}

void Mixer::Stop(int voice)
{
    // The device's thread may end the voice in the same moment.
    State playing = PLAYING;
    if (!voices[voice].state.compare_exchange_strong(playing, STOPPING))
        voices[voice].state = STOPPED;
}

double Mixer::Played(int voice) const
{
    const Voice& v = voices[voice];
    const double since = v.state == ENDED ? double(v.frames) : SteadyFrames() - v.began;
    return std::clamp(since, 0.0, double(v.played));
}

bool Mixer::Feed()
{
    bool busy = false;
    for (Voice& voice : voices) {
        std::lock_guard lock(voice.reading);
        if (voice.state != PLAYING || !voice.reader)
            continue;
        voice.Decode(voice.played + AHEAD);
        busy = true;
    }
    return busy;
}

void Mixer::Voice::Decode(int64_t until)
{
    until = std::min(until, frames);
    while (decoded < until) {
        const int64_t place = decoded % AHEAD;
        const int got = reader->Read(&ahead[2 * place], int(std::min(until - decoded, AHEAD - place)));
        if (got == 0)
            reader->Seek(0); // the next loop
        decoded += got;
    }
}

void Mixer::Mix(float* out, int frames)
{
    std::fill_n(out, 2 * frames, 0.0f);
    const bool frozen = paused && master_gain == 0;
    const double now = SteadyFrames();
    int heard = 0;
    for (Voice& voice : voices) {
        const State state = voice.state;
        if (state == STOPPING && frozen)
            voice.state = STOPPED;
        if ((state != PLAYING && state != STOPPING) || frozen)
            continue;
        voice.began = now - double(voice.played);
        voice.Mix(out, frames);
        heard++;
    }
    const float target = paused ? 0 : float(master);
    for (int i = 0; i < frames; i++) {
        master_gain = Approach(master_gain, target);
        const float left = out[2 * i] * master_gain, right = out[2 * i + 1] * master_gain;
        const float power = heard > FEW ? (left * left + right * right) / 2 : 0;
        crowd += (power + SILENCE - crowd) * (power > crowd ? CROWD_COMES : CROWD_GOES);
        const float room = crowd > CROWD_LOUD * CROWD_LOUD ? CROWD_LOUD / std::sqrt(crowd) : 1;
        out[2 * i] = Soften(left * room);
        out[2 * i + 1] = Soften(right * room);
    }
}

void Mixer::Voice::Mix(float* out, int count)
{
    const int64_t first = played;
    if (first == frames) {
        // The last frames went to the device in the previous call, so they have been played by now.
        State playing = PLAYING;
        if (!state.compare_exchange_strong(playing, ENDED))
            state = STOPPED;
        return;
    }
    count = int(std::min<int64_t>(count, decoded - first));
    const bool stopping = state == STOPPING;
    const float target = stopping ? 0 : float(volume);
    for (int done = 0; done < count;) {
        const int64_t place = (first + done) % AHEAD;
        const int piece = int(std::min<int64_t>(count - done, AHEAD - place));
        AddPiece(out + 2 * done, &ahead[2 * place], piece, target);
        done += piece;
    }
    played = first + count;
    if (stopping && (gain == 0 || count == 0))
        state = STOPPED;
}

void Mixer::Voice::AddPiece(float* out, const float* samples, int count, float target)
{
    int i = 0;
    for (; i < count && gain != target; i++) {
        gain = Approach(gain, target);
        out[2 * i] += samples[2 * i] * gain;
        out[2 * i + 1] += samples[2 * i + 1] * gain;
    }
    const float steady = gain;
    for (i *= 2; i < 2 * count; i++)
        out[i] += samples[i] * steady;
}

void Mixer::Skip(int64_t frames)
{
    for (Voice& voice : voices) {
        if (voice.state == STOPPING)
            voice.state = STOPPED;
        if (voice.state != PLAYING || paused)
            continue;
        voice.began = -std::numeric_limits<double>::infinity();
        voice.played = std::min(voice.played + frames, voice.frames);
        if (voice.played == voice.frames)
            voice.state = ENDED;
    }
}

} // namespace Runtime
