#pragma once

#include "runtime/sound/Sound.h"

#include <string>

namespace Velm::Bumbleglen
{

/// One playing of a sound of the world map, with its fades.
class SoundEffect : public Runtime::Object
{
public:
    enum
    {
        STATE_DISABLED,
        STATE_PLAYING,
        STATE_COMPLETED,
        STATE_FADE_OUT,
        STATE_FADE_IN
    };

    explicit SoundEffect(std::string name);

    /// Takes over a new playing; the length is the sound's, in milliseconds.
    void AddSoundChannel(const Runtime::Ref<Runtime::Channel>& channel, int loop, double length);
    void AddFadeIn(); // from silence
    void Stop();
    void StopWithFade();
    void Pause();
    void Resume(); // at full volume; nothing unless it is paused
    void Destroy();

    void Update(double dt); // fades take 20 frames
    bool IsCompleted();

    int state = STATE_DISABLED;
    std::string name;                   // of its resource
    Runtime::Ref<Runtime::Sound> sound; // keeps music in memory, also through a pause
    Runtime::Ref<Runtime::Channel> sound_channel;
    double volume = 1;
    double length = 0; // the end mark
    int loop = 0;
    double position = 0; // where it was paused
    int end_counter = 0; // tests in a row that have found it at the end mark

private:
    void SetVolume(double value);

    bool is_paused = false;
};

} // namespace Velm::Bumbleglen
