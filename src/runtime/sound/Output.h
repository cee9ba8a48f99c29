#pragma once

#include "runtime/sound/Mixer.h"

#include <condition_variable>
#include <thread>

namespace Runtime
{

/// A mixer with what drives it: the sound device's own thread, or the program's clock where there is none.
class SoundOutput
{
public:
    explicit SoundOutput(bool silent);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    bool IsSilent() const { return device == 0; }
    /// The mixer as it stands at this moment.
    Mixer& Now();
    void Started(); // a voice was started: decode ahead for it

private:
    bool OpenDevice();
    void Feed();

    Mixer mixer;
    uint32_t device = 0;
    double clock_frames = 0; // how far the clock has driven the mixer

    std::thread feeder;
    std::mutex waiting;
    std::condition_variable wake;
    bool started = false;
    bool closing = false;
};

} // namespace Runtime
