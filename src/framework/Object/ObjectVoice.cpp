/*
 * Loads an object's sounds from its settings, plays them, and replaces them when the object moves
 * to another scene. Each sound read here has its own slot in the object and an entry in
 * `object.sounds`, the list that stop, pause and resume walk through, so slot and list are changed
 * together when sounds are loaded or transferred. Sounds triggered by the skeleton are kept in the
 * skeleton, one entry per event, and are handled separately.
 */
#include "framework/Object/ObjectVoice.h"

#include "data/Resources/ResourceUtils.h"
#include "framework/Locks/LockController.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/PlayObj.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

Ref<PlaySound> SoundOf(const SettingDataList& settings, std::string_view keyword, bool end_check)
{
    return ResourceUtils::GetSoundFromSetting(settings.Get(keyword), "", end_check);
}

/// The sounds that every object may have, in the order in which their random picks are made.
struct Voices
{
    Voices(const SettingDataList& settings, bool end_check)
        : idle(SoundOf(settings, "idle_sound", false))
        , appear(SoundOf(settings, "appear_sound", end_check))
        , end(SoundOf(settings, "end_sound", end_check))
        , click(SoundOf(settings, "click_sound", end_check))
        , touch_start(SoundOf(settings, "touch_start_sound", end_check))
        , touch_end(SoundOf(settings, "touch_end_sound", end_check))
    {
    }

    // Members are initialised in the order declared here, whatever the constructor's list says, so
    // reordering them changes the order of the random picks.
    Ref<PlaySound> idle, appear, end, click, touch_start, touch_end;
};

} // namespace

ObjectVoice::ObjectVoice(PlayObj& object)
    : object(object)
{
}

void ObjectVoice::InitSounds()
{
    // The window's buttons are rebuilt many times. A looping sound stops when its last reference is released.
    for (const auto& sound : {object.click_sound, object.idle_sound, object.end_sound, object.appear_sound,
                              object.touch_start_sound, object.touch_end_sound})
        if (sound)
            std::erase(object.sounds, sound);

    // The old sounds have left the list above and lose their slots below, so this object no longer
    // holds a reference that would keep a loop going.
    const Voices read(*object.settings, true);
    object.idle_sound = read.idle;
    object.appear_sound = read.appear;
    object.end_sound = read.end;
    object.click_sound = read.click;
    object.touch_start_sound = read.touch_start;
    object.touch_end_sound = read.touch_end;
    for (const auto& sound : {read.click, read.idle, read.end, read.appear, read.touch_start, read.touch_end})
        if (sound)
            object.sounds.push_back(sound);
}

void ObjectVoice::InitDragonBonesSounds()
{
    if (object.dragon_bones_obj)
        BindEvents(*object.settings);
}

void ObjectVoice::BindEvents(const SettingDataList& settings)
{
    DragonBonesObject& skeleton = *object.dragon_bones_obj;
    // Every event gets an entry, even if the settings give it no sound, so readers of this list
    // must expect null.
    skeleton.sounds.clear();
    for (const std::string& event : skeleton.sound_events)
        skeleton.sounds.emplace_back(event, SoundOf(settings, event, true));
}

void ObjectVoice::TransferSounds(const SettingDataList& settings)
{
    const Voices read(settings, false);
    // True also means that the new sound isn't null, so it can be played without a further check.
    // An unchanged sound is not started again.
    if (TransferSound(object.appear_sound, read.appear))
        object.appear_sound->Play();
    if (TransferSound(object.idle_sound, read.idle))
        object.idle_sound->Play(true);
    TransferSound(object.click_sound, read.click);
    TransferSound(object.end_sound, read.end);
    TransferSound(object.touch_start_sound, read.touch_start);
    TransferSound(object.touch_end_sound, read.touch_end);
    if (object.dragon_bones_obj) {
        // Must come before `BindEvents`, which clears the old bindings that are compared here.
        StopDragonBonesSounds(settings);
        BindEvents(settings);
    }
}

/// Returns true if a new sound has replaced the old one.
bool ObjectVoice::TransferSound(Ref<PlaySound>& sound, const Ref<PlaySound>& next)
{
    // The same recording keeps its current player and takes over only the new volume, so it goes
    // on without a break.
    if (sound && next && sound->sound == next->sound) {
        sound->SetVolume(next->Volume());
        return false;
    }
    // The old sound stops even if the next scene has none for this slot. The slot is then null and
    // the result false.
    if (sound) {
        sound->Stop();
        std::erase(object.sounds, sound);
    }
    sound = next;
    if (next)
        object.sounds.push_back(next);
    return bool(next);
}

void ObjectVoice::StopDragonBonesSounds(const SettingDataList& settings)
{
    DragonBonesObject& skeleton = *object.dragon_bones_obj;
    // Looks for an event that had a sound until now but has none in the new settings.
    for (const auto& [event, sound] : skeleton.sounds)
        if (!SoundOf(settings, event, true) && sound)
            skeleton.StopSounds(false);
}

void ObjectVoice::PlayStartAndIdleSound()
{
    if (object.appear_sound)
        object.appear_sound->Play();
    if (object.idle_sound)
        object.idle_sound->Play(true);
}

void ObjectVoice::PlayClickSound()
{
    if (!object.click_sound)
        return;
    // A newly loaded sound takes the slot, so the earlier one isn't restarted and both can be
    // heard. The check below then looks at the new sound's state.
    if (object.sound_mode == SOUND_MODE_PLAY_ON_TOP) {
        const Ref<PlaySound> another = SoundOf(*object.settings, "click_sound", false);
        if (!another)
            return;
        object.click_sound = another;
    }
    // In override mode a second click restarts the sound. Otherwise a click while the slot's sound
    // is playing adds nothing.
    if (object.sound_mode == SOUND_MODE_OVERRIDE || object.click_sound->state != VelmSound::STAT_PLAYING)
        object.click_sound->Play();
}

void ObjectVoice::StopSounds()
{
    if (object.lock_controller)
        object.lock_controller->StopSounds();
    // The list doesn't include the sounds of the lock or the skeleton, so those are told
    // separately, here and in pause and resume.
    ForSounds(&VelmSound::Stop);
    if (object.dragon_bones_obj)
        object.dragon_bones_obj->StopSounds();
}

void ObjectVoice::PauseSounds()
{
    if (object.lock_controller)
        object.lock_controller->voice.PauseSounds();
    ForSounds(&VelmSound::Pause);
    if (object.dragon_bones_obj)
        object.dragon_bones_obj->PauseSounds();
}

void ObjectVoice::ResumeSounds()
{
    if (object.lock_controller)
        object.lock_controller->voice.ResumeSounds();
    ForSounds(&VelmSound::Resume);
    if (object.dragon_bones_obj)
        object.dragon_bones_obj->ResumeSounds();
}

/// Also stops the animation that a vector clip plays along with a sound.
void ObjectVoice::ForSounds(void (VelmSound::*action)())
{
    if (!object.look.last_click_label.empty())
        object.look.StopFrameByLabel(object.look.last_click_label);
    for (const Ref<PlaySound>& sound : object.sounds)
        if (sound)
            (*sound.*action)();
}

} // namespace Velm::Kivoro
