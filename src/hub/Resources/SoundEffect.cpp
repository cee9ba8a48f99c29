/*
 * Follows one playing channel through its states: playing, fading in or out, and completed. Update
 * moves the state on by one step per call, and the owner calls Destroy once it finds
 * STATE_COMPLETED. Pausing stops the channel and remembers its position; resuming starts a new
 * channel from there.
 */
#include "hub/Resources/SoundEffect.h"

#include "hub/Resources/ResourceList.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr double FADE_STEP = 0.05; // per frame
constexpr double END_MARGIN = 0.1; // milliseconds
/// A looped sound passes its end mark repeatedly, so it counts as ended only after this many checks in a row
/// find it there.
constexpr int TESTS_AT_END = 100;

} // namespace

SoundEffect::SoundEffect(std::string name)
    : name(std::move(name))
{
}

void SoundEffect::AddSoundChannel(const Ref<Channel>& channel, int loop_count, double sound_length)
{
    sound_channel = channel;
    loop = loop_count;
    // A sound of 1000 ms counts as finished from 999.9 ms, so a position that stops just short of
    // the end still ends it.
    length = sound_length - END_MARGIN;
    state = STATE_PLAYING;
}

void SoundEffect::SetVolume(double value)
{
    volume = value;
    if (sound_channel)
        sound_channel->SetVolume(volume);
}

// Must follow AddSoundChannel, which sets STATE_PLAYING and would cancel the fade.
void SoundEffect::AddFadeIn()
{
    SetVolume(0);
    state = STATE_FADE_IN;
}

void SoundEffect::Stop()
{
    if (sound_channel)
        sound_channel->Stop();
    state = STATE_COMPLETED;
}

void SoundEffect::StopWithFade()
{
    state = STATE_FADE_OUT;
}

void SoundEffect::Pause()
{
    if (!sound_channel)
        return;
    position = sound_channel->Position();
    sound_channel->Stop();
    is_paused = true;
}

void SoundEffect::Resume()
{
    // Clearing the flag here keeps a second call from starting another channel.
    if (!std::exchange(is_paused, false))
        return;
    volume = 1;
    // The old reference is held until the new one is assigned, so music still in memory is found
    // there and not read again.
    sound = ResourceList::GetSound(name);
    if (sound)
        AddSoundChannel(sound->Play(position, loop), loop, sound->Length());
    else
        state = STATE_COMPLETED;
}

void SoundEffect::Destroy()
{
    if (sound_channel)
        sound_channel->Stop();
    sound_channel = nullptr;
}

void SoundEffect::Update(double)
{
    switch (state) {
    case STATE_PLAYING:
        if (IsCompleted())
            state = STATE_COMPLETED;
        break;
    case STATE_FADE_OUT:
        SetVolume(volume - FADE_STEP);
        if (volume <= 0)
            state = STATE_COMPLETED;
        break;
    case STATE_FADE_IN:
        SetVolume(volume + FADE_STEP);
        if (volume >= 1)
            state = STATE_PLAYING;
        break;
    }
}

// Counts as it tests, so call it once per frame. Without a loop the first check at the end mark is
// enough. With one, any position before the mark resets the counter, so only a sound that stays at
// its end gets past the limit.
bool SoundEffect::IsCompleted()
{
    if (!sound_channel)
        return true;
    if (sound_channel->Position() < length) {
        end_counter = 0;
        return false;
    }
    return loop <= 0 || end_counter++ > TESTS_AT_END;
}

} // namespace Velm::Bumbleglen
