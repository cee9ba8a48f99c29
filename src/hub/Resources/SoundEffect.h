#pragma once

#include "runtime/sound/Sound.h"

#include <string>

namespace Velm::Bumbleglen
{

/// One playback of a sound of the world map, with its fades.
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

    /// Takes over a channel that has just started. `length` is the sound's length in milliseconds.
    void AddSoundChannel(const Runtime::Ref<Runtime::Channel>& channel, int loop, double length);
    void AddFadeIn(); // from silence
    void Stop();
    void StopWithFade();
    void Pause();
    void Resume(); // resumes at full volume; does nothing unless it is paused
    void Destroy();

    void Update(double dt); // fades take 20 frames
    bool IsCompleted();

    int state = STATE_DISABLED;
    std::string name;                   // the resource's name
    Runtime::Ref<Runtime::Sound> sound; // keeps music in memory, also through a pause
    Runtime::Ref<Runtime::Channel> sound_channel;
    double volume = 1;
    double length = 0; // the position at which it counts as finished, in milliseconds
    int loop = 0;
    double position = 0; // where it was paused
    int end_counter = 0; // consecutive checks that found it at `length`

private:
    void SetVolume(double value);

    bool is_paused = false;
};

} // namespace Velm::Bumbleglen
