/*
 * Plays sounds by resource name: a list of effects, and one soundtrack with at most one successor
 * waiting. The stop methods with a fade only change the state of a playback; Update then advances
 * each one, discards those that have ended and starts the waiting soundtrack. It therefore has to
 * run every frame.
 */
#include "hub/Resources/SoundManager.h"

#include "hub/Resources/ResourceList.h"

#include <algorithm>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

// If the sound can't be read, the effect gets no channel and a length below 0. It then counts as
// completed once it is in STATE_PLAYING, and Update removes it like any other.
Ref<SoundEffect> Play(Resource& resource, int loop, bool fade_in)
{
    auto effect = Make<SoundEffect>(resource.name);
    effect->sound = resource.GetSound();
    const Ref<Sound>& sound = effect->sound;
    // Starting at volume 0 avoids a burst of full volume before AddFadeIn takes effect.
    effect->AddSoundChannel(sound ? sound->Play(0, loop, fade_in ? 0 : 1) : nullptr, loop,
                            sound ? sound->Length() : 0);
    if (fade_in)
        effect->AddFadeIn();
    return effect;
}

/// Returns true if the effect has ended.
bool Advance(SoundEffect& effect, double dt)
{
    effect.Update(dt);
    if (effect.state != SoundEffect::STATE_COMPLETED)
        return false;
    effect.Destroy();
    return true;
}

} // namespace

void SoundManager::PlayEffect(const std::string& name, int loop)
{
    const Ref<Resource> resource = ResourceList::GetResourceByName(name);
    if (resource && resource->HasSound())
        effects.push_back(Play(*resource, loop, false));
}

void SoundManager::StopEffect(const std::string& name)
{
    // The stopped effects stay in the list until the next Update removes them.
    for (const Ref<SoundEffect>& effect : effects)
        if (effect->name == name)
            effect->Stop();
}

void SoundManager::StopEffectWithFade(const std::string& name)
{
    for (const Ref<SoundEffect>& effect : effects)
        if (effect->name == name)
            effect->StopWithFade();
}

void SoundManager::StopAllEffectsWithFade()
{
    for (const Ref<SoundEffect>& effect : effects)
        effect->StopWithFade();
}

void SoundManager::PlaySoundtrack(const std::string& name, bool fade)
{
    const Ref<Resource> resource = ResourceList::GetResourceByName(name);
    if (!resource || !resource->HasSound())
        return;
    // The new resource only waits here. Another call during the fade replaces it, so the last one
    // requested is played.
    if (current_soundtrack && fade) {
        current_soundtrack->StopWithFade();
        next_soundtrack_res = resource;
        return;
    }
    if (current_soundtrack)
        current_soundtrack->Destroy();
    current_soundtrack = Play(*resource, Sound::ENDLESS, fade);
}

void SoundManager::PauseSoundtrack()
{
    if (current_soundtrack)
        current_soundtrack->Pause();
}

void SoundManager::ResumeSoundtrack()
{
    if (current_soundtrack)
        current_soundtrack->Resume();
}

void SoundManager::Update(double dt)
{
    const auto has_ended = [dt](const Ref<SoundEffect>& effect) { return Advance(*effect, dt); };
    // The test has a side effect: it advances the effect by a frame. erase_if applies it exactly
    // once to each element, so no fade runs at double speed.
    std::erase_if(effects, has_ended);
    if (current_soundtrack && has_ended(current_soundtrack))
        current_soundtrack = nullptr;
    // Runs in the same frame in which the old soundtrack ended. The exchange empties the waiting
    // place, so the resource starts only once, and its temporary reference keeps it alive during
    // the call.
    if (!current_soundtrack && next_soundtrack_res)
        current_soundtrack = Play(*std::exchange(next_soundtrack_res, nullptr), Sound::ENDLESS, true);
}

void SoundManager::Destroy()
{
    for (const Ref<SoundEffect>& effect : effects)
        effect->Destroy();
    effects.clear();
    if (current_soundtrack)
        current_soundtrack->Destroy();
    current_soundtrack = nullptr;
    next_soundtrack_res = nullptr;
}

} // namespace Velm::Bumbleglen
