#pragma once

#include "runtime/sound/Sound.h"

namespace Velm
{

/// One sound and its playing: once or in a loop, with pause, volume and fade.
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

    void Play(bool loop = false); // from the beginning, also when it plays already
    void Pause();
    void Resume(); // a loop plays its rest once and goes on from the beginning
    void Stop();
    /// The owner calls `FadeOutUpdate` in every frame from now on, until the state is another. A fade from
    /// full volume takes half a second; afterwards the volume is full again.
    void FadeOut();
    void FadeOutUpdate(double dt);

    double Volume() const { return volume; }
    void SetVolume(double value); // 0 to 1, at once

    int state = STAT_EMPTY;
    Runtime::Ref<Runtime::Sound> sound;
    Runtime::Ref<Runtime::Channel> channel;
    bool loop = false;
    int position = 0; // milliseconds, where it was paused

    static constexpr double sound_fade_speed = 2; // volume a second

protected:
    ~VelmSound() override;

private:
    bool Start(double from, int count);
    void LeaveChannel();
    void OnComplete();

    double volume = 1;
    double trans = 1; // the volume that is heard: a frame behind in a fade
};

} // namespace Velm
