/*
 * Plays a sound through one channel at a time and records what it is doing in a state. Start opens
 * a channel and listens for its end; pausing, stopping and completion all give it up through
 * LeaveChannel. A fade only changes the state, and the owner's repeated updates lower the volume
 * until Stop restores it.
 */
#include "core/VelmSound.h"

#include "core/Debugging/ErrorLog.h"

namespace Velm
{

using namespace Runtime;

VelmSound::VelmSound(const Ref<Sound>& sound, double volume)
    : volume(volume)
    , trans(volume)
{
    if (sound)
        Init(sound);
}

VelmSound::~VelmSound()
{
    // Otherwise nothing could ever stop the loop.
    if (loop && channel)
        channel->Stop();
}

void VelmSound::Init(const Ref<Sound>& value)
{
    state = STAT_STOPPED;
    sound = value;
}

void VelmSound::Play(bool looping)
{
    if (state == STAT_EMPTY)
        return;
    if (state == STAT_PLAYING || state == STAT_FADE_OUT)
        Stop();
    loop = looping;
    if (!sound)
        ErrorLog::Trace("VelmSound.Play: sound not created");
    else if (Start(0, loop ? Sound::ENDLESS : 0))
        state = STAT_PLAYING;
}

bool VelmSound::Start(double from, int count)
{
    try {
        channel = sound->Play(from, count, trans);
    } catch (const std::exception& error) {
        ErrorLog::Report(std::string("VelmSound.Play error: ") + error.what());
        return false;
    }
    if (!channel) {
        ErrorLog::Trace("VelmSound.Play: channel not created");
        return false;
    }
    channel->on_complete.Add(this, &VelmSound::OnComplete);
    return true;
}

void VelmSound::LeaveChannel()
{
    if (!channel)
        return;
    // Detached before the stop, so this channel can no longer report completion to the object.
    channel->on_complete.Remove(this, &VelmSound::OnComplete);
    channel->Stop();
    channel = nullptr;
}

void VelmSound::Pause()
{
    if (state != STAT_PLAYING)
        return;
    state = STAT_PAUSED;
    // Read before LeaveChannel drops the channel; Resume starts from here.
    if (channel)
        position = int(channel->Position());
    LeaveChannel();
}

void VelmSound::Resume()
{
    if (state == STAT_PAUSED && sound && Start(position, loop ? Sound::ENDLESS : 0))
        state = STAT_PLAYING;
}

void VelmSound::Stop()
{
    if (state == STAT_EMPTY || state == STAT_STOPPED)
        return;
    LeaveChannel();
    // The channel is already gone, so the restored volume is not heard until the next start.
    if (state == STAT_FADE_OUT)
        SetVolume(1);
    position = 0;
    state = sound ? STAT_STOPPED : STAT_EMPTY;
}

void VelmSound::OnComplete()
{
    // Taken before Stop changes the state.
    const bool again = state == STAT_PLAYING && loop;
    Stop();
    if (again && Start(0, Sound::ENDLESS))
        state = STAT_PLAYING;
}

void VelmSound::SetVolume(double value)
{
    volume = trans = value;
    if (channel)
        channel->SetVolume(value);
}

void VelmSound::FadeOut()
{
    state = STAT_FADE_OUT;
}

void VelmSound::FadeOutUpdate(double dt)
{
    // Applies the previous value, then lowers it. With dt at 0.1, a volume of 1 becomes 0.8, then
    // 0.6.
    SetVolume(volume);
    volume -= sound_fade_speed * dt;
    if (volume <= 0 || !channel)
        Stop();
}

} // namespace Velm
