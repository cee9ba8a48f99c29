#include "runtime/sound/Output.h"

#include "runtime/loop/Clock.h"

#include <SDL.h>
#include <cmath>
#include <cstring>
#include <system_error>
#include <utility>

namespace Runtime
{

namespace
{

constexpr int DEVICE_FRAMES = 1024; // asked for at a time, 23 ms
constexpr auto FEED_EVERY = std::chrono::milliseconds(50);
constexpr auto TRY_EVERY = std::chrono::seconds(1);

double ClockFrames()
{
    return std::floor(Clock::Milliseconds() * FRAMES_PER_MILLISECOND);
}

void FillDevice(void* mixer, Uint8* out, int size)
{
    static_cast<Mixer*>(mixer)->Mix(reinterpret_cast<float*>(out), size / int(2 * sizeof(float)));
}

/// Returns 0 if there is no device.
SDL_AudioDeviceID StartDevice(Mixer& mixer)
{
    SDL_AudioSpec wanted = {};
    wanted.freq = SOUND_RATE;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = DEVICE_FRAMES;
    wanted.callback = FillDevice;
    wanted.userdata = &mixer;
    const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device)
        SDL_PauseAudioDevice(device, 0);
    return device;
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
    if (IsSilent())
        return;
    {
        std::lock_guard lock(waiting);
        closing = true;
    }
    wake.notify_one();
    feeder.join();
    SDL_CloseAudioDevice(device);
}

bool SoundOutput::OpenDevice()
{
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        device = StartDevice(mixer);
    if (!device) {
        Log(std::string("no sound device, sounds run out in silence: ") + SDL_GetError());
        return false;
    }
    driver = SDL_GetCurrentAudioDriver();
    return true;
}

/// Opens the device again after the sound server has gone, as in an update. Until the server is back, SDL's
/// dummy driver lets the sounds run out in silence.
void SoundOutput::KeepDevice()
{
    const char* current = SDL_GetCurrentAudioDriver();
    const bool is_heard = current && std::strcmp(current, driver) == 0;
    const auto now = std::chrono::steady_clock::now();
    if ((is_heard && SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED) || now < next_try)
        return;
    next_try = now + TRY_EVERY;
    // This closes the lost device. Another driver could take the sound card from the returning server.
    device = SDL_AudioInit(driver) == 0 ? StartDevice(mixer) : 0;
    if (!device && SDL_AudioInit("dummy") == 0)
        device = StartDevice(mixer);
}

Mixer& SoundOutput::Now()
{
    if (IsSilent()) {
        const double now = ClockFrames();
        if (now > clock_frames)
            mixer.Skip(int64_t(now - clock_frames));
        clock_frames = now;
    }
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
        KeepDevice();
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
