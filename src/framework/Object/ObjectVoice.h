#pragma once

#include "framework/Object/PlaySound.h"

namespace Velm::Kivoro
{

class PlayObj;
class SettingDataList;

/// What a scene object sounds like: the sounds of its settings, and those that its skeleton starts.
class ObjectVoice
{
public:
    enum // what a click does while the last one still sounds
    {
        SOUND_MODE_OVERRIDE,
        SOUND_MODE_DONT_OVERRIDE,
        SOUND_MODE_PLAY_ON_TOP
    };

    explicit ObjectVoice(PlayObj& object);

    void InitSounds();
    void InitDragonBonesSounds();
    void TransferSounds(const SettingDataList& settings); // in the next scene: the same sound plays on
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
