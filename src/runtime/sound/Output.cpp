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
constexpr auto TRY_EVERY = std::chrono::milliseconds(1000); // while the sound server is away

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
    if (silent)
        return;
    if (!OpenDevice()) {
        Log(std::string("no sound device, sounds run out in silence: ") + SDL_GetError());
        return;
    }
    try {
        feeder = std::thread(&SoundOutput::Feed, this);
    } catch (const std::system_error& error) {
        Log(std::string("no thread for the sound device, sounds run out in silence: ") + error.what());
        CloseDevice();
    }
}

SoundOutput::~SoundOutput()
{
    if (IsSilent())
        return;
    {
        std::lock_guard lock(waiting);
        closing = true;
    }
    wake.notify_one();
    feeder.join();
    CloseDevice();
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
    device = SDL_AudioInit(driver) == 0 ? SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0) : 0;
    if (!device)
        return false;
    // Only this driver is tried again: another one could take the sound card from the returning server.
    driver = SDL_GetCurrentAudioDriver();
    std::lock_guard lock(waiting);
    mixer.Feed(); // the clock may have passed all that was decoded
    has_device = true;
    SDL_PauseAudioDevice(device, 0);
    return true;
}

void SoundOutput::CloseDevice()
{
    SDL_AudioQuit();
    std::lock_guard lock(waiting);
    if (std::exchange(has_device, false))
        clock_frames = ClockFrames(); // the clock goes on from here
}

Mixer& SoundOutput::Now()
{
    std::lock_guard lock(waiting);
    const double now = ClockFrames();
    if (!has_device && now > clock_frames)
        mixer.Skip(int64_t(now - clock_frames));
    clock_frames = now;
    return mixer;
}

void SoundOutput::Started()
{
    if (IsSilent())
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
        // The device is lost when the sound server is restarted, as by an update.
        if (SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED) {
            CloseDevice();
            OpenDevice();
        }
        const bool busy = mixer.Feed();
        lock.lock();
        const auto needed = [this] { return started || closing; };
        if (busy)
            wake.wait_for(lock, has_device ? FEED_EVERY : TRY_EVERY, needed);
        else
            wake.wait(lock, needed);
    }
    SDL_TLSCleanup(); // SDL frees the memory of its own threads only
}

} // namespace Runtime
