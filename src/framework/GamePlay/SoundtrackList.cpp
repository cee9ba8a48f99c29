/*
 * Carries background music from scene to scene in one list of tracks. `Merge` adds what a new
 * scene brings, then `PlaySoundtrack` matches the list with the scene by `sound` and resumes,
 * starts, adjusts or stops the tracks. `Stop` empties the list, so the next scene has to merge
 * again.
 */
#include "framework/GamePlay/SoundtrackList.h"

#include "data/Resources/Resource.h"
#include "framework/Scene/TemplatePlay.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

void SoundtrackList::Merge(const TemplatePlay& scene)
{
    for (const Ref<PlaySound>& track : scene.soundtrackList) {
        const auto is_same = [&](const Ref<VelmSound>& known) { return known->sound == track->sound; };
        // `track` is tested first because the lambda dereferences it.
        if (track && std::ranges::none_of(soundtrackList, is_same))
            soundtrackList.push_back(track);
    }
}

void SoundtrackList::PlaySoundtrack(const TemplatePlay& scene)
{
    for (const Ref<VelmSound>& track : soundtrackList) {
        bool named = false;
        for (const Ref<PlaySound>& wanted : scene.soundtrackList) {
            if (!wanted || wanted->sound != track->sound)
                continue;
            named = true;
            if (track->state == VelmSound::STAT_PAUSED) {
                track->Resume();
                continue;
            }
            track->SetVolume(wanted->Volume());
            // A track that is already playing is not started again, which keeps the music
            // continuous.
            if (track->state != VelmSound::STAT_PLAYING)
                track->Play(true);
        }
        if (!named)
            track->Stop();
    }
}

void SoundtrackList::Pause()
{
    for (const Ref<VelmSound>& track : soundtrackList)
        track->Pause();
}

void SoundtrackList::Resume()
{
    for (const Ref<VelmSound>& track : soundtrackList)
        track->Resume();
}

void SoundtrackList::Stop()
{
    for (const Ref<VelmSound>& track : soundtrackList)
        track->Stop();
    soundtrackList.clear();
}

} // namespace Velm::Kivoro
