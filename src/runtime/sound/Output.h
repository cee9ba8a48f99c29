#pragma once

#include "runtime/sound/Mixer.h"

#include <condition_variable>
#include <thread>

namespace Runtime
{

/// A mixer and what drives it: the sound device's thread or, while there is no device, the program's clock.
class SoundOutput
{
public:
    explicit SoundOutput(bool silent);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    /// Returns true if nothing will ever be heard, so that no sound needs to be decoded.
    bool IsSilent() const { return !feeder.joinable(); }
    /// Returns the mixer. While there is no device, it first advances it to the current time.
    Mixer& Now();
    void Started(); // call it after starting a voice, to wake the feeder thread

private:
    bool OpenDevice();
    void CloseDevice();
    void Feed();

    Mixer mixer;
    uint32_t device = 0;          // the feeder thread's, once that runs
    const char* driver = nullptr; // SDL's name for what the device was opened with

    std::thread feeder;
    std::mutex waiting; // guards what follows
    std::condition_variable wake;
    bool has_device = false; // otherwise the clock drives the mixer
    double clock_frames = 0; // the time up to which the mixer has been driven
    bool started = false;
    bool closing = false;
};

} // namespace Runtime
