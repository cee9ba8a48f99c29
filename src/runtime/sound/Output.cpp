#include "runtime/sound/Output.h"

#include "runtime/loop/Clock.h"

#include <SDL.h>
#include <cmath>
#include <system_error>
#include <utility>

namespace Runtime
{

namespace
{

constexpr int DEVICE_FRAMES = 1024; // asked for at a time, 23 ms
constexpr auto FEED_EVERY = std::chrono::milliseconds(50);

double ClockFrames()
{
    return std::floor(Clock::Milliseconds() * FRAMES_PER_MILLISECOND);
}

void FillDevice(void* mixer, Uint8* out, int size)
{
    static_cast<Mixer*>(mixer)->Mix(reinterpret_cast<float*>(out), size / int(2 * sizeof(float)));
}

} // namespace

SoundOutput::SoundOutput(bool silent)
{
    if (!silent && OpenDevice()) {
        try {
            feeder = std::thread(&SoundOutput::Feed, this);
        } catch (const std::system_error& error) {
            Log(std::string("no thread for the sound device, sounds run out in silence: ") + error.what());
            SDL_CloseAudioDevice(std::exchange(device, 0));
        }
    }
    clock_frames = ClockFrames();
}

SoundOutput::~SoundOutput()
{
    if (!device)
        return;
    SDL_CloseAudioDevice(device);
    {
        std::lock_guard lock(waiting);
        closing = true;
    }
    wake.notify_one();
    feeder.join();
}

bool SoundOutput::OpenDevice()
{
    SDL_AudioSpec wanted = {};
    wanted.freq = SOUND_RATE;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = DEVICE_FRAMES;
    wanted.callback = FillDevice;
    wanted.userdata = &mixer;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!device) {
        Log(std::string("no sound device, sounds run out in silence: ") + SDL_GetError());
        return false;
    }
    SDL_PauseAudioDevice(device, 0);
    return true;
}

Mixer& SoundOutput::Now()
{
    if (!device) {
        const double now = ClockFrames();
        if (now > clock_frames)
            mixer.Skip(int64_t(now - clock_frames));
        clock_frames = now;
    }
    return mixer;
}

void SoundOutput::Started()
{
    if (!device)
        return;
    {
        std::lock_guard lock(waiting);
        started = true;
    }
    wake.notify_one();
}

void SoundOutput::Feed()
{
    std::unique_lock lock(waiting);
    while (!closing) {
        started = false;
        lock.unlock();
        const bool busy = mixer.Feed();
        lock.lock();
        const auto needed = [this] { return started || closing; };
        if (busy)
            wake.wait_for(lock, FEED_EVERY, needed);
        else
            wake.wait(lock, needed);
    }
}

} // namespace Runtime
