#pragma once

#include "runtime/sound/SoundReader.h"

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace Runtime
{

/// The sounds that play now. Three threads share it without waiting for each other: the main thread starts
/// and stops voices, the feeding thread decodes ahead, and the device's thread takes what is decoded. Without
/// a device the main thread lets the voices run out by the clock.
class Mixer
{
public:
    static constexpr int VOICES = 64;

    /// What a voice plays: `frames` in all, from `start` of the first pass on.
    struct Part
    {
        int64_t start = 0;
        int64_t frames = 0;
    };

    /// Main thread. The number of the voice, or -1 when all are taken.
    int Start(std::unique_ptr<SoundSource> reader, const Part& part, double volume);
    void Stop(int voice); // fades out within some milliseconds and frees the voice
    void SetVolume(int voice, double volume) { voices[voice].volume = float(volume); }
    double Played(int voice) const; // frames, smooth also between two calls of the device
    bool HasEnded(int voice) const { return voices[voice].state == ENDED; }
    void SetVolume(double volume) { master = float(volume); }
    void Pause(bool pause) { paused = pause; }

    /// Feeding thread: decodes ahead for every voice. False when there was none.
    bool Feed();
    /// Device's thread: the next frames of all voices together. Never waits and never allocates.
    void Mix(float* out, int frames);
    /// Main thread, where there is no device: time passes without a sound.
    void Skip(int64_t frames);

private:
    enum State
    {
        FREE,
        PLAYING,
        STOPPING,
        ENDED,  // by itself; waits for `Stop`
        STOPPED // waits for the main thread to take the voice back
    };

    struct Voice
    {
        std::atomic<State> state = FREE;
        std::atomic<float> volume = 1;
        std::atomic<int64_t> decoded = 0;
        std::atomic<int64_t> played = 0;
        std::atomic<double> began = 0; // frame of the steady clock at which the voice would have begun
        int64_t frames = 0;
        float gain = 0; // what `volume` is approached with

        std::mutex reading; // main and feeding thread
        std::unique_ptr<SoundSource> reader;
        std::vector<float> ahead;

        void Decode(int64_t until);
        void Mix(float* out, int count);
        void AddPiece(float* out, const float* samples, int count, float target);
    };

    Voice* FreeVoice();

    std::array<Voice, VOICES> voices;
    std::atomic<float> master = 1;
    std::atomic<bool> paused = false;
    float master_gain = 1;
};

} // namespace Runtime
