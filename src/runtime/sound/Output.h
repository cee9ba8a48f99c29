#pragma once

#include "runtime/sound/Mixer.h"

#include <chrono>
#include <condition_variable>
#include <thread>

namespace Runtime
{

/// A mixer and what drives it: the sound device's thread or, without a device, the program's clock.
class SoundOutput
{
public:
    explicit SoundOutput(bool silent);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    bool IsSilent() const { return !feeder.joinable(); }
    /// Returns the mixer. Without a device, it first advances it to the current time.
    Mixer& Now();
    void Started(); // call it after starting a voice, to wake the feeder thread

private:
    bool OpenDevice();
    void KeepDevice();
    void Feed();

    Mixer mixer;
    uint32_t device = 0;          // the feeder thread's, once that runs
    const char* driver = nullptr; // SDL's name of what the device was opened with
    std::chrono::steady_clock::time_point next_try;
    double clock_frames = 0; // how far the clock has advanced the mixer

    std::thread feeder;
    std::mutex waiting;
    std::condition_variable wake;
    bool started = false;
    bool closing = false;
};

} // namespace Runtime
