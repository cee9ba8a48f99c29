#pragma once

#include "runtime/sound/Sound.h"

namespace Velm
{

/// Plays one sound, once or in a loop, with pause, volume and fade-out.
class VelmSound : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY, // no sound yet
        STAT_STOPPED,
        STAT_PLAYING,
        STAT_PAUSED,
        STAT_FADE_OUT
    };

    explicit VelmSound(const Runtime::Ref<Runtime::Sound>& sound = nullptr, double volume = 1);
    void Init(const Runtime::Ref<Runtime::Sound>& sound);

    void Play(bool loop = false); // restarts the sound if it is already playing
    void Pause();
    void Resume(); // a looping sound finishes the current pass and then loops from the start
    void Stop();
    /// Starts a fade-out. The owner must call `FadeOutUpdate` every frame until the state changes. A fade
    /// from full volume takes half a second; afterwards the volume is full again.
    void FadeOut();
    void FadeOutUpdate(double dt);

    double Volume() const { return volume; }
    void SetVolume(double value); // 0 to 1; takes effect at once

    int state = STAT_EMPTY;
    Runtime::Ref<Runtime::Sound> sound;
    Runtime::Ref<Runtime::Channel> channel;
    bool loop = false;
    int position = 0; // milliseconds, where it was paused

    static constexpr double sound_fade_speed = 2; // volume per second

protected:
    ~VelmSound() override;

private:
    bool Start(double from, int count);
    void LeaveChannel();
    void OnComplete();

    double volume = 1;
    double trans = 1; // the audible volume; it lags one frame behind during a fade
};

} // namespace Velm
