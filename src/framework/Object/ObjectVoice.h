#pragma once

#include "framework/Object/PlaySound.h"

namespace Velm::Kivoro
{

class PlayObj;
class SettingDataList;

/// The part of a `PlayObj` that plays its sounds: those in its settings, and those that its skeleton
/// triggers.
class ObjectVoice
{
public:
    enum // what a click does while the previous click sound is still playing
    {
        SOUND_MODE_OVERRIDE,
        SOUND_MODE_DONT_OVERRIDE,
        SOUND_MODE_PLAY_ON_TOP
    };

    explicit ObjectVoice(PlayObj& object);

    void InitSounds();
    void InitDragonBonesSounds();
    /// Switches to the next scene's sounds when the object is carried over. An unchanged sound keeps playing.
    void TransferSounds(const SettingDataList& settings);
    void PlayStartAndIdleSound();
    void PlayClickSound();

    void StopSounds();
    void PauseSounds();
    void ResumeSounds();

private:
    bool TransferSound(Runtime::Ref<PlaySound>& sound, const Runtime::Ref<PlaySound>& next);
    void BindEvents(const SettingDataList& settings);
    void StopDragonBonesSounds(const SettingDataList& settings);
    void ForSounds(void (VelmSound::*action)());

    PlayObj& object;
};

} // namespace Velm::Kivoro
