#pragma once

#include "runtime/sound/SoundReader.h"

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace Runtime
{

/// Mixes the sounds that are playing. Three threads share it without waiting for each other: the main thread
/// starts and stops voices, the feeder thread decodes ahead, and the device's thread consumes what is
/// decoded. Without a device, the main thread advances the voices by the clock.
class Mixer
{
public:
    static constexpr int VOICES = 64;

    /// What a voice plays: `frames` frames in total over all loops, beginning at frame `start`.
    struct Part
    {
        int64_t start = 0;
        int64_t frames = 0;
    };

    /// Called on the main thread. Returns the index of the voice, or -1 if all are in use.
    int Start(std::unique_ptr<SoundSource> reader, const Part& part, double volume);
    void Stop(int voice); // fades out within some milliseconds and frees the voice
    void SetVolume(int voice, double volume) { voices[voice].volume = float(volume); }
    double Played(int voice) const; // in frames, interpolated between the device's callbacks
    bool HasEnded(int voice) const { return voices[voice].state == ENDED; }
    void SetVolume(double volume) { master = float(volume); }
    void Pause(bool pause) { paused = pause; }

    /// Called on the feeder thread. Decodes ahead for every voice, and returns false if no voice is active.
    bool Feed();
    /// Called on the device's thread. Writes the next frames of the mix. It never blocks or allocates.
    void Mix(float* out, int frames);
    /// Called on the main thread if there is no device. Advances the voices without producing sound.
    void Skip(int64_t frames);

private:
    enum State
    {
        FREE,
        PLAYING,
        STOPPING,
        ENDED,  // played to its end; waits for `Stop`
        STOPPED // waits for the main thread to free the voice
    };

    struct Voice
    {
        std::atomic<State> state = FREE;
        std::atomic<float> volume = 1;
        std::atomic<int64_t> decoded = 0;
        std::atomic<int64_t> played = 0;
        std::atomic<double> began = 0; // the time of its first frame on the steady clock, in frames
        int64_t frames = 0;
        float gain = 0; // the applied volume, which ramps toward `volume`

        std::mutex reading; // locked by the main and feeder threads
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
    float crowd = 0; // the power of the mix in the last moment, while many sounds play
};

} // namespace Runtime
